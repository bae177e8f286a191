#pragma once
#include "Ivra.Core/Sources/ItemSourceBase.h"

namespace Ivra::Core {

/// A source that mirrors one folder tree. An item's id is its path from the root, in lower case.
class ItemStoreSourceBase : public ItemSourceBase {
 public:
  ItemStoreSourceBase(ItemRelativeOriginType type, QString name)
      : ItemSourceBase({.Type = type, .GivenName = std::move(name)}) {}

  /// Both are null until it is initialised, and stay so where there is no folder.
  const std::shared_ptr<Item>& RootItem() const { return _rootItem; }
  const std::shared_ptr<IIvraFolder>& RootFolder() const { return Origin().Folder; }

  /// Values that the root item starts with, unless this is a toolbox. Set them before the tree is built.
  void SetSourceMetadata(std::shared_ptr<const MetadataContainer> metadata) { _sourceMetadata = std::move(metadata); }

  void SetTheme(const Theme& theme) override;
  /// Also by the path that the item had before the universe editor numbered its folders.
  std::shared_ptr<Item> TryFindItem(const QString& typeId, const QString& path) const override;
  std::shared_ptr<Item> TryFindRelativeItem(const Item& from, const QString& path, bool lookEverywhere) const override;
  Item::List GetItemsForPreparation() const override;
  Resource::List GetResourcesForPreparation() const override;

 protected:
  /// May give null.
  virtual Task<std::shared_ptr<IIvraFolder>> GetRootFolderAsync() = 0;
  /// Gives the folder to build from.
  virtual Task<std::shared_ptr<IIvraFolder>> OnRootItemCreating(std::shared_ptr<IIvraFolder> folder, std::stop_token) {
    co_return folder;
  }
  /// It reports no progress.
  virtual bool Silent() const { return false; }
  /// The folder that no link leaves; empty for the root folder.
  virtual FilePath LinkRoot() const { return {}; }

 private:
  Task<> InitializeAsync(ItemProgressInfo progress) final;
  QString GenerateItemId(const Resource& resource, const Item* parent) const final;

  Task<> populateAsync(std::shared_ptr<Item> root, std::stop_token token);

  std::shared_ptr<Item> _rootItem;
  std::shared_ptr<const MetadataContainer> _sourceMetadata;
};

}  // namespace Ivra::Core
