#include "Ivra.BasePlugin/Simulators/Savings/SavingsPlanSimulatorPlugin.h"

#include "Ivra.BasePlugin/Simulators/Savings/SavingsPlanSimulatorViewModel.h"
#include "Ivra.BasePlugin/Simulators/SimulatorItem.h"
#include "Ivra.Core/Images/PackagedImage.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"

namespace Ivra::BasePlugin {

void SavingsPlanSimulatorPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "SavingsSimulator";
  kind.SetExtension<SavingsPlanSimulatorExtension, SavingsPlanSimulatorViewModel>(
      "qrc:/Ivra/BasePlugin/Simulators/Savings/SavingsPlanSimulatorView.qml");
  kind.AddIdentifier(ResourceStoreType::Directory, {"simuinvest"});
}

void SavingsPlanSimulatorExtension::Setup(Core::Item& item) { SetUpSimulator(item); }

QString SavingsPlanSimulatorExtension::ExtensionIcon() const { return Glyphs::SavingsSimulator; }

Task<std::shared_ptr<ImageInfo>> SavingsPlanSimulatorExtension::GetPreviewAsync() {
  co_return Core::PackagedImage("ms-appx:///Ivra.BasePlugin/Assets/img/SavingSimulatorPreview.jpg");
}

}  // namespace Ivra::BasePlugin
