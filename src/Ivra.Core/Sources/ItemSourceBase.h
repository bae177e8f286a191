#pragma once
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/DamagedFile.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::Core {

class SideFiles;

/// Owns one tree of items, built from one tree of resources. Lives in a `std::shared_ptr`.
class ItemSourceBase : public Sdk::IItemSource, public std::enable_shared_from_this<ItemSourceBase> {
 public:
  explicit ItemSourceBase(ItemRelativeOrigin origin);

  const ItemRelativeOrigin& Origin() const override { return _origin; }

  /// Builds the tree, once. A failure stays; a build that all its waiters have given up starts afresh for the next.
  virtual Task<> EnsureInitializedAsync(ItemProgressInfo progress = {});

  virtual void SetTheme(const Theme& theme) = 0;
  /// The item of that id, or null. The kind's id may be empty; an item of another kind is only warned of.
  virtual std::shared_ptr<Item> TryFindItem(const QString& typeId, const QString& path) const = 0;

  /// What a project prepares in the background.
  virtual Item::List GetItemsForPreparation() const = 0;
  virtual Resource::List GetResourcesForPreparation() const;

  /// The settings and data files in its tree that cannot be read.
  const std::vector<DamagedFile>& DamagedFiles() const { return _damagedFiles; }

  // Building, for subclasses and the editor: first the resources, then the items. A file or folder that cannot be read
  // is logged and costs only itself. When the token stops they end early, without failing.

  /// Fails only if the resource itself cannot be listed.
  Task<> PopulateResourcesRecursivelyAsync(std::shared_ptr<Resource> resource, std::stop_token token = {});
  Task<> PopulateItemsRecursivelyAsync(std::shared_ptr<Item> item, std::stop_token token = {});
  /// The item is not added to its parent's content. That of a link file gets the file's pairs as metadata.
  Task<std::shared_ptr<Item>> CreateAndSetupItemAsync(std::shared_ptr<Resource> resource, std::shared_ptr<Item> parent);

  /// A near side file goes to the one of `children` that it names, any other to the folder's item.
  Task<> AttachMetadataAsync(std::shared_ptr<Item> folder, std::shared_ptr<Resource> sideFile, Item::List children);
  Task<> AttachDataAsync(std::shared_ptr<Item> item, std::shared_ptr<Resource> dataFile);

 protected:
  /// Throws "cancelled" if it leaves the tree unfinished.
  virtual Task<> InitializeAsync(ItemProgressInfo progress) = 0;
  /// The file's name in lower case, behind the parent's id if there is a parent.
  virtual QString GenerateItemId(const Resource& resource, const Item* parent) const;
  virtual std::shared_ptr<Item> NewItem(const Item* /*parent*/) const { return std::make_shared<Item>(); }
  virtual void OnItemCreated(const std::shared_ptr<Item>&) {}
  virtual void OnResourceAttached(const std::shared_ptr<Item>&, const std::shared_ptr<Resource>&) {}

  void SetOriginFolder(std::shared_ptr<IIvraFolder> folder) { _origin.Folder = std::move(folder); }
  Logger Log() const { return Logger(_loggerName.c_str()); }

 private:
  struct Build;

  Task<> populateLevelAsync(std::shared_ptr<Item> item, Build& build);
  QStringList distinctIdsOf(const Resource::List& siblings, const Item* parent) const;
  std::shared_ptr<Item> createItem(const std::shared_ptr<Resource>& resource, const QString& id,
                                   const std::shared_ptr<Item>& parent, const SideFiles& sideFiles);
  void attach(const std::shared_ptr<Item>& item, const std::shared_ptr<Resource>& resource, const SideFiles& sideFiles);

  ItemRelativeOrigin _origin;
  std::string _loggerName;
  std::vector<DamagedFile> _damagedFiles;
  SharedRun _initializing;
};

}  // namespace Ivra::Core

namespace Ivra {
using Core::ItemSourceBase;
}
