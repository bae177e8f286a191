#pragma once
#include "Ivra.Core/Sources/ItemStoreSourceBase.h"

// The links of a universe and of its toolbox may lead into the other universes of the same source, but no further.
namespace Ivra::Core {

/// The templates in a universe's "_toolbox" folder.
class ItemToolboxSource final : public ItemStoreSourceBase {
 public:
  ItemToolboxSource(const QString& universeName, std::shared_ptr<IIvraFolder> universeFolder);

 private:
  Task<std::shared_ptr<IIvraFolder>> GetRootFolderAsync() override;
  FilePath LinkRoot() const override { return _universeFolder->Path().Parent(); }

  std::shared_ptr<IIvraFolder> _universeFolder;
};

/// The items of one universe. Its toolbox is built, themed and prepared with it.
class ItemUniverseSource final : public ItemStoreSourceBase {
 public:
  /// The folder is null for a universe without content. The shared metadata is what the settings give to all universes.
  ItemUniverseSource(const QString& universeName, std::shared_ptr<IIvraFolder> folder,
                     std::shared_ptr<const MetadataContainer> sharedMetadata = nullptr);

  const std::shared_ptr<ItemToolboxSource>& ToolboxSource() const { return _toolbox; }

  Task<> EnsureInitializedAsync(ItemProgressInfo progress = {}) override;
  void SetTheme(const Theme& theme) override;
  Item::List GetItemsForPreparation() const override;

 private:
  Task<std::shared_ptr<IIvraFolder>> GetRootFolderAsync() override { return TaskFromResult(_folder); }
  Task<std::shared_ptr<IIvraFolder>> OnRootItemCreating(std::shared_ptr<IIvraFolder> folder,
                                                        std::stop_token token) override;
  FilePath LinkRoot() const override { return _folder->Path().Parent(); }
  std::shared_ptr<Item> NewItem(const Item* parent) const override;

  std::shared_ptr<IIvraFolder> _folder;
  std::shared_ptr<const MetadataContainer> _sharedMetadata;
  std::shared_ptr<ItemToolboxSource> _toolbox;
};

}  // namespace Ivra::Core

namespace Ivra {
using Core::ItemToolboxSource, Core::ItemUniverseSource;
}
