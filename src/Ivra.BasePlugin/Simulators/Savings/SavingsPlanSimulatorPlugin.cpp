#include "Ivra.BasePlugin/Simulators/Savings/SavingsPlanSimulatorPlugin.h"

#include "Ivra.BasePlugin/Simulators/Savings/SavingsPlanSimulatorViewModel.h"
#include "Ivra.BasePlugin/Simulators/SimulatorItem.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"

namespace Ivra::BasePlugin {

void SavingsPlanSimulatorPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "SavingsSimulator";
  kind.Icon = Glyphs::SavingsSimulator;
  kind.Preview = "qrc:/Ivra/BasePlugin/Assets/img/SavingSimulatorPreview.svg";
  kind.SetExtension<SavingsPlanSimulatorExtension, SavingsPlanSimulatorViewModel>(
      "qrc:/Ivra/BasePlugin/Simulators/Savings/SavingsPlanSimulatorView.qml");
  kind.AddIdentifier(ResourceStoreType::Directory, {"simuinvest"});
}

void SavingsPlanSimulatorExtension::Setup(Core::Item& item) { SetUpSimulator(item); }

}  // namespace Ivra::BasePlugin
