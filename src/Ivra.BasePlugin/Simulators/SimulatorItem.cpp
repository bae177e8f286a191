#include "Ivra.BasePlugin/Simulators/SimulatorItem.h"

#include "Ivra.Core/Items/Item.h"

namespace Ivra::BasePlugin {

void SetUpSimulator(Item& item) {
  item.CanAnnotate = false;
  item.CanCapture = true;
  item.CanExportAsFile = true;
  item.CanDuplicate = true;
  item.InitialAspectRatio = 1100.0 / 600;
  item.DesiredSize = QSizeF(1100, 600);
}

}  // namespace Ivra::BasePlugin
