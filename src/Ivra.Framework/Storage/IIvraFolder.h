#pragma once
#include <vector>

#include "Ivra.Framework/Storage/IIvraStoreItem.h"

namespace Ivra::Framework {

/// Hears of each file of a folder's copy just before it is copied. What it throws ends the copy.
class IIOProgressInfo {
 public:
  virtual ~IIOProgressInfo() = default;
  virtual void OnStoreItemOperation(const std::shared_ptr<IIvraStoreItem>& item) = 0;
};

/// A kind of folder has to supply its facts and `GetItemsAsync`: all look-ups follow from that.
///
/// A name is found as it is spelled, or else in any letter case. It may lead further down ("img/a.png"),
/// but never out of the folder. Listings of disks and zips are sorted by name.
class IIvraFolder : public IIvraStoreItem {
 public:
  bool IsOfType(StorageItemTypes type) const final { return type == StorageItemTypes::Folder; }
  virtual bool ReadOnly() const { return Attributes().testFlag(FileAttribute::ReadOnly); }

  virtual Task<std::vector<std::shared_ptr<IIvraStoreItem>>> GetItemsAsync() = 0;
  virtual Task<std::vector<std::shared_ptr<IIvraFile>>> GetFilesAsync();
  virtual Task<std::vector<std::shared_ptr<IIvraFolder>>> GetFoldersAsync();

  /// Null where there is none.
  Task<std::shared_ptr<IIvraStoreItem>> TryGetItemAsync(QString name);
  Task<std::shared_ptr<IIvraFile>> TryGetFileAsync(QString name);
  Task<std::shared_ptr<IIvraFolder>> TryGetFolderAsync(QString name);
  Task<bool> FileExistsAsync(QString name);
  /// The same for a path that somebody wrote into a page, a tour or a link: it also leads to what the universe editor
  /// has numbered since. Null where several items could be meant.
  Task<std::shared_ptr<IIvraStoreItem>> TryGetWrittenItemAsync(QString path);
  /// `FileNotFoundException` where there is none.
  virtual Task<std::shared_ptr<IIvraFile>> GetFileAsync(QString name);
  virtual Task<std::shared_ptr<IIvraFolder>> GetFolderAsync(QString name);

  virtual Task<std::shared_ptr<IIvraFile>> CreateFileAsync(
      QString name, CreationCollisionOption option = CreationCollisionOption::FailIfExists);
  virtual Task<std::shared_ptr<IIvraFolder>> CreateFolderAsync(QString name, CreationCollisionOption option);
  Task<std::shared_ptr<IIvraFolder>> GetOrCreateFolderAsync(QString name);
  virtual Task<std::shared_ptr<IIvraFile>> CreateFileCopyAsync(QString name, NameCollisionOption option,
                                                               std::shared_ptr<IIvraFile> source);

  /// Copies the folder with all that it holds into the destination, under its own name. `OpenIfExists` merges.
  virtual Task<std::shared_ptr<IIvraFolder>> CopyAsync(std::shared_ptr<IIvraFolder> destination,
                                                       CreationCollisionOption option,
                                                       std::shared_ptr<IIOProgressInfo> progress = {},
                                                       std::stop_token token = {});

  Task<> DeleteAsync() override { return DeleteAsync(StorageDeleteOption::PermanentDelete, true); }
  virtual Task<> DeleteAsync(StorageDeleteOption option, bool recursive);
  /// Ends when the name is free. The content may go later.
  virtual Task<> FastDeleteAsync() { return DeleteAsync(); }
  virtual Task<> DeleteContentsAsync(StorageDeleteOption option);

 protected:
  /// The one look-up behind all others. `None` stands for either type.
  virtual Task<std::shared_ptr<IIvraStoreItem>> FindAsync(QString name, StorageItemTypes type);
  /// The children among which that one name is looked for: all, unless a kind has an index.
  virtual Task<std::vector<std::shared_ptr<IIvraStoreItem>>> GetCandidatesAsync(QString) { return GetItemsAsync(); }
};

/// Marks a folder of the application's own data, which is reached by its plain path.
class IIvraUnbrokeredFolder {
 public:
  virtual ~IIvraUnbrokeredFolder() = default;
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::IIOProgressInfo, Framework::IIvraUnbrokeredFolder;
}
