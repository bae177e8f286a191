/*
 * Joins two sources over one universe folder: the universe's items, and the templates in the
 * toolbox folder inside it. The universe source passes initialising, theming and preparation on to
 * its toolbox after doing its own part. Before its tree is built it may swap the folder for a
 * cached copy, and it gives its root item a container that knows the shared metadata.
 */
#include "Ivra.Core/Sources/ItemUniverseSource.h"

#include <QElapsedTimer>

#include "Ivra.Core/Metadata/RootItemMetadataContainer.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"
#include "Ivra.Framework/Storage/Items/IvraCacheFolder.h"

namespace Ivra::Core {

ItemToolboxSource::ItemToolboxSource(const QString& universeName, std::shared_ptr<IIvraFolder> universeFolder)
    : ItemStoreSourceBase(ItemRelativeOriginType::LocalToolbox, universeName + "/toolbox"),
      _universeFolder(std::move(universeFolder)) {}

Task<std::shared_ptr<IIvraFolder>> ItemToolboxSource::GetRootFolderAsync() {
  // A null folder ends the initialising before LinkRoot is called, which dereferences the universe
  // folder.
  if (!_universeFolder) co_return nullptr;
  co_return co_await _universeFolder->TryGetFolderAsync(Resource::ToolboxFolderName.toString());
}

// The toolbox gets the member _folder, as the parameter has been moved from. This needs _folder to
// be declared before _toolbox.
ItemUniverseSource::ItemUniverseSource(const QString& universeName, std::shared_ptr<IIvraFolder> folder,
                                       std::shared_ptr<const MetadataContainer> sharedMetadata)
    : ItemStoreSourceBase(ItemRelativeOriginType::Universe, universeName),
      _folder(std::move(folder)),
      _sharedMetadata(std::move(sharedMetadata)),
      _toolbox(std::make_shared<ItemToolboxSource>(universeName, _folder)) {}

Task<> ItemUniverseSource::EnsureInitializedAsync(ItemProgressInfo progress) {
  const auto self = shared_from_this();
  // The progress is copied, since both runs need it. If the universe fails, the exception leaves
  // here and the toolbox is not started.
  co_await ItemStoreSourceBase::EnsureInitializedAsync(progress);
  co_await _toolbox->EnsureInitializedAsync(progress);
}

void ItemUniverseSource::SetTheme(const Theme& theme) {
  ItemStoreSourceBase::SetTheme(theme);
  _toolbox->SetTheme(theme);
}

Item::List ItemUniverseSource::GetItemsForPreparation() const {
  Item::List items = ItemStoreSourceBase::GetItemsForPreparation();
  // The toolbox's items come behind the universe's own.
  std::ranges::move(_toolbox->GetItemsForPreparation(), std::back_inserter(items));
  return items;
}

Task<std::shared_ptr<IIvraFolder>> ItemUniverseSource::OnRootItemCreating(std::shared_ptr<IIvraFolder> folder,
                                                                          std::stop_token token) {
  if (const auto cloudFolder = std::dynamic_pointer_cast<IIvraCloudFolder>(folder)) {
    cloudFolder->SetPreferedChildrenFetchStrategy(CloudChildrenFetchStrategy::AllChildren);
    // Comes after the new strategy is set, so that the next listing is fetched with it instead of
    // reusing children fetched earlier.
    cloudFolder->InvalidateChildren();
  }
  // Other kinds of folder are built from directly, without a copy.
  if (!std::dynamic_pointer_cast<Framework::IvraBrokeredFolder>(folder)) co_return folder;

  try {
    QElapsedTimer watch;
    watch.start();
    const auto cached = co_await IvraCacheFolder::CacheAllChildrenAsync(StorageFolder(folder->Path()), token);
    Log().Info(Format("All storage items cached ({0} ms) from {1}", watch.elapsed(), folder->Path().ToString()));
    co_return cached;
  } catch (const IOException&) {
    // Only input and output errors fall back to the plain folder; any other exception, such as one
    // for a stopped token, ends the build.
    co_return folder;  // Listed one by one, a folder that cannot be read costs only itself.
  }
}

std::shared_ptr<Item> ItemUniverseSource::NewItem(const Item* parent) const {
  // No parent means the root, the one item that gets the special container. That receives a plain
  // pointer, null if there is no shared metadata, while _sharedMetadata keeps the object alive.
  if (parent) return ItemStoreSourceBase::NewItem(parent);
  return std::make_shared<Item>(
      [&](const Item& root) { return std::make_unique<RootItemMetadataContainer>(root, _sharedMetadata.get()); });
}

}  // namespace Ivra::Core
