#pragma once
#include "Ivra.CloudPlugins.Core/Store/CloudContainerStore.h"
#include "Ivra.Framework/Storage/IIvraFile.h"

namespace Ivra::Cloud::Core {

struct StoredFile;

/// One of a container's folders on the disk. In a folder of the user's, such as one on a memory stick, small links and
/// metadata files lie in the container's database instead, which is quicker than a file for each.
class CloudContainerStoreFolder final : public IIvraFolder {
 public:
  CloudContainerStoreFolder(std::shared_ptr<IIvraFolder> inner, std::shared_ptr<CloudContainerStore> store);

  QString Name() const override { return _inner->Name(); }
  FilePath Path() const override { return _inner->Path(); }
  std::optional<FilePath> DiskPath() const override { return _inner->DiskPath(); }
  QString FolderRelativeId() const override { return _inner->FolderRelativeId(); }
  Framework::FileAttributes Attributes() const override { return _inner->Attributes(); }
  bool ReadOnly() const override { return _inner->ReadOnly(); }
  Task<IvraBasicProperties> GetBasicPropertiesAsync() override { return _inner->GetBasicPropertiesAsync(); }
  Task<StorageItem> AsStorageItemAsync() override { return _inner->AsStorageItemAsync(); }
  Task<std::shared_ptr<IIvraFolder>> GetParentFolderAsync() override { return _inner->GetParentFolderAsync(); }

  /// The files of the database come last.
  Task<std::vector<std::shared_ptr<IIvraStoreItem>>> GetItemsAsync() override;
  Task<std::shared_ptr<IIvraFile>> CreateFileAsync(
      QString name, CreationCollisionOption option = CreationCollisionOption::FailIfExists) override;
  Task<std::shared_ptr<IIvraFolder>> CreateFolderAsync(QString name, CreationCollisionOption option) override;
  /// Always onto the disk.
  Task<std::shared_ptr<IIvraFile>> CreateFileCopyAsync(QString name, NameCollisionOption option,
                                                       std::shared_ptr<IIvraFile> source) override;
  Task<std::shared_ptr<IIvraFolder>> CopyAsync(std::shared_ptr<IIvraFolder> destination, CreationCollisionOption option,
                                               std::shared_ptr<IIOProgressInfo> progress,
                                               std::stop_token token) override;

  /// Takes a finished file into the folder under that name, in place of one that has it.
  Task<std::shared_ptr<IIvraFile>> TakeInAsync(FilePath finished, QString name);

  // All of these close the store first.
  using IIvraFolder::DeleteAsync;
  Task<> DeleteAsync(StorageDeleteOption option, bool recursive) override;
  Task<> FastDeleteAsync() override;
  Task<> DeleteContentsAsync(StorageDeleteOption option) override;

 private:
  Task<std::shared_ptr<IIvraStoreItem>> FindAsync(QString name, StorageItemTypes type) override;
  bool isEmbedded(const QString& name) const;
  std::shared_ptr<IIvraFile> fileOf(StoredFile file);

  std::shared_ptr<IIvraFolder> _inner;
  std::shared_ptr<CloudContainerStore> _store;
};

}  // namespace Ivra::Cloud::Core

namespace Ivra {
using Cloud::Core::CloudContainerStoreFolder;
}
