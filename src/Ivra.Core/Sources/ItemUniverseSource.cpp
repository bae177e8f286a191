#include "Ivra.Core/Sources/ItemUniverseSource.h"

#include "Ivra.Core/Metadata/RootItemMetadataContainer.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"

namespace Ivra::Core {

ItemToolboxSource::ItemToolboxSource(const QString& universeName, std::shared_ptr<IIvraFolder> universeFolder)
    : ItemStoreSourceBase(ItemRelativeOriginType::LocalToolbox, universeName + "/toolbox"),
      _universeFolder(std::move(universeFolder)) {}

Task<std::shared_ptr<IIvraFolder>> ItemToolboxSource::GetRootFolderAsync() {
  if (!_universeFolder) co_return nullptr;
  co_return co_await _universeFolder->TryGetFolderAsync(Resource::ToolboxFolderName.toString());
}

ItemUniverseSource::ItemUniverseSource(const QString& universeName, std::shared_ptr<IIvraFolder> folder,
                                       std::shared_ptr<const MetadataContainer> sharedMetadata)
    : ItemStoreSourceBase(ItemRelativeOriginType::Universe, universeName),
      _folder(std::move(folder)),
      _sharedMetadata(std::move(sharedMetadata)),
      _toolbox(std::make_shared<ItemToolboxSource>(universeName, _folder)) {}

Task<> ItemUniverseSource::EnsureInitializedAsync(ItemProgressInfo progress) {
  const auto self = shared_from_this();
  co_await ItemStoreSourceBase::EnsureInitializedAsync(progress);
  co_await _toolbox->EnsureInitializedAsync(progress);
}

void ItemUniverseSource::SetTheme(const Theme& theme) {
  ItemStoreSourceBase::SetTheme(theme);
  _toolbox->SetTheme(theme);
}

Item::List ItemUniverseSource::GetItemsForPreparation() const {
  Item::List items = ItemStoreSourceBase::GetItemsForPreparation();
  std::ranges::move(_toolbox->GetItemsForPreparation(), std::back_inserter(items));
  return items;
}

Task<std::shared_ptr<IIvraFolder>> ItemUniverseSource::OnRootItemCreating(std::shared_ptr<IIvraFolder> folder) {
  if (const auto cloudFolder = std::dynamic_pointer_cast<IIvraCloudFolder>(folder)) {
    cloudFolder->SetPreferedChildrenFetchStrategy(CloudChildrenFetchStrategy::AllChildren);
    cloudFolder->InvalidateChildren();
  }
  co_return folder;
}

std::shared_ptr<Item> ItemUniverseSource::NewItem(const Item* parent) const {
  if (parent) return ItemStoreSourceBase::NewItem(parent);
  return std::make_shared<Item>(
      [&](const Item& root) { return std::make_unique<RootItemMetadataContainer>(root, _sharedMetadata.get()); });
}

}  // namespace Ivra::Core
