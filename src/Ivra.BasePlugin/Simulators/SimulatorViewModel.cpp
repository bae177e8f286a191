#include "Ivra.BasePlugin/Simulators/SimulatorViewModel.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"

namespace Ivra::BasePlugin {

void SimulatorViewModel::OnInitialize() {
  SetName(Instance().Item()->Name());
  SetIsStill(Instance().RenderOnly());
}

void SimulatorViewModel::Store(const char* key, const Json& value) {
  Instance().Data().ChangeValue(key, value);
  Instance().Data().ChangeValue(Core::ItemDataKeys::HoldsWork, true);
  Q_EMIT figuresChanged();
}

}  // namespace Ivra::BasePlugin
