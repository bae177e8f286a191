#include "Ivra.BasePlugin/Simulators/Loan/LoanSimulatorPlugin.h"

#include "Ivra.BasePlugin/Simulators/Loan/LoanSimulatorViewModel.h"
#include "Ivra.BasePlugin/Simulators/SimulatorItem.h"

namespace Ivra::BasePlugin {

void LoanSimulatorPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "LoanSimulator";
  kind.Icon =  // Three columns of a chart.
      "m 35 37 0 2 0 53 16 0 0 -55 -16 0 z m 4 4 8 0 0 47 -8 0 0 -47 z m 38 2 0 2 0 47 16 0 0 -49 -16 0 z "
      "m 4 4 8 0 0 41 -8 0 0 -41 z m -25 6 0 2 0 37 16 0 0 -39 -16 0 z m 4 4 8 0 0 31 -8 0 0 -31 z";
  kind.Preview = "qrc:/Ivra/BasePlugin/Assets/img/LoanSimulatorPreview.svg";
  kind.SetExtension<LoanSimulatorExtension, LoanSimulatorViewModel>(
      "qrc:/Ivra/BasePlugin/Simulators/Loan/LoanSimulatorView.qml");
  kind.AddIdentifier(ResourceStoreType::Directory, {"simupret"});
}

void LoanSimulatorExtension::Setup(Core::Item& item) { SetUpSimulator(item); }

}  // namespace Ivra::BasePlugin
