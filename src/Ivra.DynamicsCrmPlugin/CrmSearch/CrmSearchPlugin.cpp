#include "Ivra.DynamicsCrmPlugin/CrmSearch/CrmSearchPlugin.h"

#include "Ivra.DynamicsCrmPlugin/CrmSearch/CrmSearchExtension.h"
#include "Ivra.DynamicsCrmPlugin/CrmSearch/CrmSearchViewModel.h"

namespace Ivra::DynamicsCrmPlugin {

void CrmSearchPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "CrmSearch";
  kind.Preview = "qrc:/Ivra/DynamicsCrmPlugin/Assets/img/CrmSearchPreview.svg";
  kind.SetExtension<CrmSearchExtension, CrmSearchViewModel>("qrc:/Ivra/DynamicsCrmPlugin/CrmSearch/CrmSearchView.qml");
  kind.AddIdentifier(ResourceStoreType::Directory, {"crmsearch"});
}

}  // namespace Ivra::DynamicsCrmPlugin
