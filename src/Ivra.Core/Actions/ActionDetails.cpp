#include "Ivra.Core/Actions/ActionDetails.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::Core {

UIActionDetails DetailsOf(const Item& item) {
  Framework::UIActionItem told{.TypeName = item.TypeName(), .Id = item.Id(), .Name = item.Name()};
  if (const auto& resource = item.Resource()) {
    told.Extension = resource->StoreExtension;
    told.StoreId = resource->StoreItem->FolderRelativeId();
  }
  return {.Item = std::move(told)};
}

UIActionDetails DetailsOf(const Sdk::IWorkspaceItemInstance& instance) {
  UIActionDetails details = DetailsOf(*instance.Item());
  details.Instance = instance.Id();
  return details;
}

}  // namespace Ivra::Core
