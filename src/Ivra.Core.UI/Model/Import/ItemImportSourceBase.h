#pragma once
#include "Ivra.Core.UI/Model/Import/ImportLoaders.h"
#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.Core/Sources/ItemSourceBase.h"
#include "Ivra.Framework/Core/Async/AsyncLock.h"

namespace Ivra::Core::UI {

/// The items that were brought into a project, and the folder that holds their files: beside the package of a saved
/// project, else in the session. What the disk or cloud of a saved project cannot take waits in the session for the
/// next save.
///
/// An import begins when its item is first loaded, and is not final until the project has been saved: closing without
/// saving undoes it. In the same way the file of a removed item stays until a save has succeeded.
class ItemImportSourceBase : public ItemSourceBase {
 public:
  static bool IsProjectPackageFile(const IIvraStoreItem& item);
  /// Whether it is an imported or captured item whose file has not arrived.
  static bool LacksFile(const Item& item);

  /// In the order in which they are shown: that in which their imports began, until somebody reorders them.
  const ObservableCollection<std::shared_ptr<Item>>& Items() const { return _items; }
  /// For a view in which the user reorders them.
  Framework::ReadOnlyObservableCollection<std::shared_ptr<Item>>& ReorderableItems() { return _reorderableItems; }
  /// An item that is not loaded yet, and joins the list when it is. `metadata` may be null.
  std::shared_ptr<Item> CreateImportItem(const QString& name, ImportLoader loader,
                                         const MetadataContainer* metadata = {});
  /// Closes all its instances. Fails for one that was removed already.
  void RemoveItem(const std::shared_ptr<Item>& item);

  /// By its file's name, as `FindByName` has it.
  std::shared_ptr<Item> TryFindItem(const QString& typeId, const QString& relativePath) const override;
  Item::List GetItemsForPreparation() const override { return _items.Snapshot(); }
  void SetTheme(const Theme& theme) override;

  // For the project's storage.

  /// "imported" or "captures": its folder beside a package, in a session and in a package with files.
  const QString& FolderName() const { return _folderName; }
  /// Makes this source's folder in the session. `kept` are what the session has for recovered work, where the project's
  /// own folder lacks them.
  Task<> SetSessionFolderAsync(std::shared_ptr<IIvraFolder> session, QList<FilePath> kept = {});
  /// What a package with files takes: all in its folder but packages and the files of removed items.
  Task<std::vector<std::shared_ptr<IIvraFile>>> GetFilesToPackAsync();
  /// What lies in the folder for the items that are there.
  std::vector<std::shared_ptr<IIvraFile>> FilesOfItems() const;
  /// The same, only for items that have instances.
  std::vector<std::shared_ptr<IIvraFile>> FilesInUse() const;
  /// Restores one item's metadata. The items take the order of these calls. False where it is gone.
  bool AddItemMetadata(const QString& typeId, const QString& relativePath, JsonObject metadata);

  struct UnsavedFile {
    std::shared_ptr<IIvraFile> File;
    std::optional<FilePath> TakenFrom;
  };
  /// What closing without saving would undo.
  std::vector<UnsavedFile> UnsavedFiles() const;
  /// What the next save deletes, by its path from the project's folder. Closing without saving leaves it there.
  QStringList RemovedFiles() const;
  /// What the file of an item is being copied from, which a slow disk may take long to take. Null for other items.
  std::shared_ptr<IIvraFile> OriginalOf(const Item& item) const;
  /// Those whose files are on their way.
  Item::List ArrivingItems() const;
  /// For all three lists.
  Event<> UnsavedFilesChanged;
  /// When a session is opened again: that imported file was not saved.
  void RestoreUnsaved(const FilePath& file, std::optional<FilePath> takenFrom);
  /// The same for a removed one. Does nothing where that is another source's, or gone.
  void RestoreRemoved(const QString& path);

  // For the project.

  /// Makes final what was imported or removed up to that revision, and moves to the project's folder if that is another
  /// one now. A file that cannot be deleted is only logged. `former` is the package that the project had, or null.
  /// With `sharesFolder`, the files of removed items stay: another project there may need them.
  Task<> ApplyPendingItemsAsync(ProjectRevision saved, std::shared_ptr<Sdk::IProjectFileInfo> former,
                                bool sharesFolder);
  /// Lets go of all items. Imports that are discarded lose their files, or give them back to where they came from.
  Task<> CloseAsync(UnsavedImports imports);

 protected:
  ItemImportSourceBase(const std::shared_ptr<Project>& project, ItemRelativeOriginType type, QString folderName);

  /// Fails as cancelled once the project is gone.
  std::shared_ptr<Project> project() const;
  Task<> InitializeAsync(ItemProgressInfo progress) override;
  QString GenerateItemId(const Resource& resource, const Item* parent) const override;

 private:
  class Loader;

  /// An item whose coming or going has not been saved.
  struct Pending {
    std::shared_ptr<Core::Item> Item;
    std::optional<ProjectRevision> AddedAt;
    std::optional<ProjectRevision> RemovedAt;
    std::shared_ptr<IIvraFile> File;  ///< As it was imported.
    std::optional<FilePath> TakenFrom;
  };

  /// An item whose file is on its way.
  struct Arrival {
    std::shared_ptr<Core::Item> Item;
    std::shared_ptr<IIvraFile> Original;
    QString FileName = {};
    Core::Item::List OvertakenBy = {};  ///< Those that began later and were there earlier.
  };

  Pending& pendingFor(const std::shared_ptr<Item>& item);
  Task<std::shared_ptr<IIvraFolder>> subfolderAsync(std::shared_ptr<IIvraFolder> parent, bool create) const;
  Task<std::shared_ptr<IIvraFolder>> openAsync(bool create, ItemProgressInfo progress);
  Task<std::vector<std::shared_ptr<IIvraFile>>> listFilesAsync(std::shared_ptr<IIvraFolder> folder) const;
  Task<std::shared_ptr<IIvraFolder>> openForNewFileAsync(std::stop_token token);
  Task<ImportTarget> targetAsync(std::shared_ptr<Item> item, bool isNamedHere, ItemProgressInfo progress);
  bool isInCloud() const;
  bool isInSession(const IIvraFile& file) const;
  Task<std::shared_ptr<Item>> itemFromFileAsync(std::shared_ptr<IIvraFile> file, std::shared_ptr<Item> root);
  Task<> importAsync(std::shared_ptr<Item> item, ImportLoader loader, ItemProgressInfo progress);
  Task<> attachFileAsync(std::shared_ptr<Item> item, std::shared_ptr<IIvraFile>& file,
                         std::optional<FilePath> takenFrom, std::stop_token token);
  Task<std::shared_ptr<IIvraFolder>> findFolderAsync(bool create) const;
  Task<> followPackageAsync(std::shared_ptr<Sdk::IProjectFileInfo> former);
  Task<> cancelPendingItemsAsync();
  Task<> deleteFileAsync(QString name);
  Task<std::shared_ptr<IIvraFile>> findUnusedAsync(std::shared_ptr<IIvraFolder> folder, QString name) const;

  std::shared_ptr<const ResourceService> _resources;
  std::weak_ptr<Project> _project;
  QString _folderName;
  std::shared_ptr<IIvraFolder> _sessionFolder;
  QList<FilePath> _keptFiles;
  std::shared_ptr<Item> _root;
  std::optional<Theme> _theme;
  ObservableCollection<std::shared_ptr<Item>> _items;
  Framework::ReadOnlyObservableCollection<std::shared_ptr<Item>> _reorderableItems{_items};
  Subscription _reordering;
  qsizetype _restoredCount = 0;
  std::vector<Pending> _pending;
  std::vector<Arrival> _arriving;
  /// Files imported into the folder that the project had before it was saved elsewhere, with the package there. Items
  /// read them until the end.
  std::vector<std::pair<std::shared_ptr<IIvraFile>, std::shared_ptr<Sdk::IProjectFileInfo>>> _leftBehind;
  AsyncLock _folderLock;
};

}  // namespace Ivra::Core::UI
