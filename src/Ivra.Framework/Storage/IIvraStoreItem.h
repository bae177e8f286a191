#pragma once
#include <QDateTime>
#include <QFlags>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Ownership.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.Framework/Storage/StorageOptions.h"
#include "Ivra.Platform/Storage/StorageItem.h"

namespace Ivra::Framework {

class IIvraFile;
class IIvraFolder;

enum class FileAttribute { Normal = 0, ReadOnly = 1, Directory = 16, Archive = 32, LocallyIncomplete = 512 };
using FileAttributes = QFlags<FileAttribute>;

struct IvraBasicProperties {
  QDateTime DateModified;
  QDateTime ItemDate;
  qint64 Size = 0;
};

/// A file or folder, wherever it is kept: on a disk, in a zip, in a cloud. Lives on the home thread, in a
/// `std::shared_ptr`. What a kind of storage cannot do fails with `NotSupportedException`, as all changes do here.
class IIvraStoreItem : public std::enable_shared_from_this<IIvraStoreItem> {
 public:
  IIvraStoreItem() = default;
  IIvraStoreItem(const IIvraStoreItem&) = delete;
  virtual ~IIvraStoreItem() = default;

  /// With its extension.
  virtual QString Name() const { return Path().Name(); }
  /// Where it is in its own storage, which need not be a disk.
  virtual FilePath Path() const = 0;
  /// Set where the item is a plain file or folder, so that pool code can use `Disk` on it.
  virtual std::optional<FilePath> DiskPath() const { return std::nullopt; }
  /// Unique to this object, unless its storage has lasting identifiers.
  virtual QString FolderRelativeId() const;

  virtual bool IsOfType(StorageItemTypes type) const = 0;
  virtual FileAttributes Attributes() const = 0;
  /// Only itself, but for brokered items, which go by their path.
  virtual bool Equals(const IIvraStoreItem& other) const { return this == &other; }

  /// Null where it is of the other kind.
  std::shared_ptr<IIvraFile> AsFile();
  std::shared_ptr<IIvraFolder> AsFolder();

  /// For handing it to the desktop. A cloud file is fetched first.
  virtual Task<StorageItem> AsStorageItemAsync();
  virtual Task<IvraBasicProperties> GetBasicPropertiesAsync() = 0;

  /// Null where it can reach none.
  virtual Task<std::shared_ptr<IIvraFolder>> GetParentFolderAsync();
  /// Starts in this folder, or in this file's folder, and follows "..". A written path, as `TryGetWrittenItemAsync`
  /// takes it. Null for whatever goes wrong on the way.
  Task<std::shared_ptr<IIvraStoreItem>> GetItemFromRelativePathAsync(QString relativePath);

  /// A folder goes with all that it holds. Already gone is no failure.
  virtual Task<> DeleteAsync();
  /// After these the object stands for the item at its new place.
  virtual Task<> RenameAsync(QString newName, NameCollisionOption option = NameCollisionOption::FailIfExists);
  virtual Task<> MoveAsync(std::shared_ptr<IIvraFolder> destination, QString newName, NameCollisionOption option);
  Task<> MoveAsync(std::shared_ptr<IIvraFolder> destination);

  /// Makes the name `baseName + extension` usable in the folder, or beside this item, and gives the base name to use.
  /// Replacing deletes at once: this is for storages that cannot put one item in another's place.
  static Task<QString> HandleNameCollisionAsync(std::shared_ptr<IIvraFolder> folder, NameCollisionOption option,
                                                QString baseName, QString extension);
  Task<QString> HandleNameCollisionAsync(NameCollisionOption option, QString baseName, QString extension);

  /// Serves `SharedFrom`. For a node of an `ItemTree` the handle keeps the whole tree.
  std::shared_ptr<IIvraStoreItem> shared_from_this();

 protected:
  std::shared_ptr<IIvraFolder> Parent() const;
  /// The parent is kept alive, unless it belongs to the same tree.
  void SetParent(std::shared_ptr<IIvraFolder> parent);

  template <class T = void>
  Task<T> NotSupported(const char* verb) const {
    return FailedTask<T>(refusal(verb));
  }

 private:
  friend class ItemTree;

  std::exception_ptr refusal(const char* verb) const;

  std::weak_ptr<void> _tree;
  IIvraFolder* _parent = nullptr;
  std::shared_ptr<IIvraFolder> _keptParent;
  mutable QString _id;
};

/// An item that remembers facts about its storage.
class IRefreshableIvraStoreItem {
 public:
  virtual ~IRefreshableIvraStoreItem() = default;

  /// Its folder was renamed or moved: the path follows.
  virtual void OnParentModified(std::shared_ptr<IIvraFolder> parent) = 0;
  /// Reads the facts again, and tells whether the item is still there.
  virtual Task<bool> RefreshAsync() = 0;
};

/// Marks what lies in a zip that is read in place.
class IIvraZipEntryItem {
 public:
  virtual ~IIvraZipEntryItem() = default;

  /// Throws, in the user's words, for a file that is compressed or encrypted there.
  virtual void EnsureReadable() const {}
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::IIvraFile, Framework::IIvraFolder, Framework::IIvraStoreItem, Framework::IIvraZipEntryItem,
    Framework::IRefreshableIvraStoreItem, Framework::IvraBasicProperties;
}
