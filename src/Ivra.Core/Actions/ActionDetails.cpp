#include "Ivra.Core/Actions/ActionDetails.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::Core {

namespace {

/// A page's new window has its address as its id, which may hold a password or a key.
QString withoutSecrets(const QString& id) {
  const QUrl address(id);
  return IsWebAddress(address) ? address.toString(QUrl::RemoveUserInfo | QUrl::RemoveQuery | QUrl::RemoveFragment) : id;
}

}  // namespace

UIActionDetails DetailsOf(const Item& item) {
  Framework::UIActionItem told{.TypeName = item.TypeName(), .Id = withoutSecrets(item.Id()), .Name = item.Name()};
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
