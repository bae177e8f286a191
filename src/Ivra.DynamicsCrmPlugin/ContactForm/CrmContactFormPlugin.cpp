#include "Ivra.DynamicsCrmPlugin/ContactForm/CrmContactFormPlugin.h"

#include "Ivra.DynamicsCrmPlugin/ContactForm/CrmContactFormExtension.h"
#include "Ivra.DynamicsCrmPlugin/ContactForm/CrmContactFormViewModel.h"

namespace Ivra::DynamicsCrmPlugin {

void CrmContactFormPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "MSDynamics";
  kind.Icon = CrmContactFormExtension::Icon;
  kind.Preview = "qrc:/Ivra/DynamicsCrmPlugin/Assets/img/CrmContactPreview.svg";
  kind.AddIdentifier(ResourceStoreType::Directory, {"dynamicscrm"});
  kind.SetExtension<CrmContactFormExtension, CrmContactFormViewModel>(
      "qrc:/Ivra/DynamicsCrmPlugin/ContactForm/CrmContactFormView.qml");
}

}  // namespace Ivra::DynamicsCrmPlugin
