#include "Ivra.BasePlugin/Simulators/SimulatorViewModel.h"

#include "Ivra.Core/Items/Item.h"

namespace Ivra::BasePlugin {

void SimulatorViewModel::OnInitialize() {
  SetName(Instance().Item()->Name());
  SetIsStill(Instance().RenderOnly());
}

void SimulatorViewModel::Store(const char* key, const Json& value) {
  Instance().Data().ChangeValue(key, value);
  Q_EMIT figuresChanged();
}

}  // namespace Ivra::BasePlugin
