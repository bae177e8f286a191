#include "Ivra.Framework/Storage/Items/IvraVirtualFolder.h"

namespace Ivra::Framework {

std::shared_ptr<IvraVirtualFolder> IvraVirtualFolder::Create(std::shared_ptr<IIvraFolder> parent, QString name) {
  const auto tree = std::make_shared<ItemTree>();
  auto& top = tree->Add<IvraVirtualFolder>(nullptr, std::move(name));
  top.SetParent(std::move(parent));
  return SharedFrom(&top);
}

std::shared_ptr<IvraVirtualFolder> IvraVirtualFolder::AddFolder(QString name) {
  auto& folder = ItemTree::Of(*this)->Add<IvraVirtualFolder>(this, std::move(name));
  _children.Add(folder);
  return SharedFrom(&folder);
}

void IvraVirtualFolder::Add(std::shared_ptr<IIvraStoreItem> item) {
  _children.Add(*item);
  if (ItemTree::Of(*item) != ItemTree::Of(*this)) _guests.push_back(std::move(item));
}

FilePath IvraVirtualFolder::Path() const { return (Parent() ? Parent()->Path() : FilePath()).Child(Name()); }

Task<IvraBasicProperties> IvraVirtualFolder::GetBasicPropertiesAsync() {
  const auto parent = Parent();
  IvraBasicProperties properties = parent ? co_await parent->GetBasicPropertiesAsync() : IvraBasicProperties();
  properties.Size = 0;
  co_return properties;
}

Task<std::vector<std::shared_ptr<IIvraStoreItem>>> IvraVirtualFolder::GetItemsAsync() {
  return TaskFromResult(_children.All());
}

Task<std::vector<std::shared_ptr<IIvraStoreItem>>> IvraVirtualFolder::GetCandidatesAsync(QString name) {
  return TaskFromResult(_children.Named(name, *ItemTree::Of(*this)));
}

Task<std::shared_ptr<IIvraFolder>> IvraVirtualFolder::CopyAsync(std::shared_ptr<IIvraFolder>, CreationCollisionOption,
                                                                std::shared_ptr<IIOProgressInfo>, std::stop_token) {
  return NotSupported<std::shared_ptr<IIvraFolder>>("copy");
}

}  // namespace Ivra::Framework
