#pragma once
#include "Ivra.Framework/Storage/Items/DiskItem.h"

namespace Ivra::Framework {

/// Every listing, look-up and creation asks the disk, and gives new objects of this folder's own kind.
class DiskFolder : public DiskItem<IIvraFolder> {
 public:
  using DiskItem::DiskItem;
  using IIvraFolder::DeleteAsync;
  using IIvraFolder::MoveAsync;

  bool ReadOnly() const final { return Facts().IsReadOnly; }

  Task<std::vector<std::shared_ptr<IIvraStoreItem>>> GetItemsAsync() override;
  Task<std::shared_ptr<IIvraFile>> GetFileAsync(QString name) final;
  Task<std::shared_ptr<IIvraFolder>> GetFolderAsync(QString name) final;

  Task<std::shared_ptr<IIvraFile>> CreateFileAsync(
      QString name, CreationCollisionOption option = CreationCollisionOption::FailIfExists) final;
  Task<std::shared_ptr<IIvraFolder>> CreateFolderAsync(QString name, CreationCollisionOption option) override;
  Task<std::shared_ptr<IIvraFile>> CreateFileCopyAsync(QString name, NameCollisionOption option,
                                                       std::shared_ptr<IIvraFile> source) final;

  Task<std::shared_ptr<IIvraFolder>> CopyAsync(std::shared_ptr<IIvraFolder> destination, CreationCollisionOption option,
                                               std::shared_ptr<IIOProgressInfo> progress = {},
                                               std::stop_token token = {}) final;
  Task<> MoveAsync(std::shared_ptr<IIvraFolder> destination, QString newName, NameCollisionOption option) final;
  Task<> DeleteContentsAsync(StorageDeleteOption option) final;

 protected:
  Task<std::shared_ptr<IIvraStoreItem>> FindAsync(QString name, StorageItemTypes type) override;

 private:
  /// How a taken name is numbered when something is created.
  QString uniquePattern() const { return IsBrokered() ? "{0} ({1})" : "{0}({1})"; }

  Task<std::shared_ptr<IIvraStoreItem>> getAsync(QString name, StorageItemTypes type);
  /// From a `Disk::Entry` or a bare path.
  std::shared_ptr<IIvraFile> fileChild(auto source);
  std::shared_ptr<IIvraFolder> folderChild(auto source);
  std::shared_ptr<IIvraStoreItem> child(Disk::Entry entry);
};

/// One of the user's folders.
class IvraBrokeredFolder : public DiskFolder {
 public:
  using DiskFolder::DeleteAsync;
  using DiskFolder::DiskFolder;

  FileAttributes Attributes() const final;
  /// Always with its content.
  Task<> DeleteAsync(StorageDeleteOption option, bool recursive) final;
  Task<> FastDeleteAsync() final;

 private:
  IvraItemImplementation Implementation() const final { return IvraItemImplementation::Brokered; }
};

/// A folder of the application's own data.
class IvraUnbrokeredFolder final : public DiskFolder, public IIvraUnbrokeredFolder {
 public:
  using DiskFolder::DeleteAsync;
  using DiskFolder::DiskFolder;

  FileAttributes Attributes() const override { return FileAttribute::Directory; }
  /// `FailIfExists` too gives the folder that is there.
  Task<std::shared_ptr<IIvraFolder>> CreateFolderAsync(QString name, CreationCollisionOption option) override;
  /// Always for good.
  Task<> DeleteAsync(StorageDeleteOption option, bool recursive) override;

 private:
  IvraItemImplementation Implementation() const override { return IvraItemImplementation::Unbrokered; }
};

}  // namespace Ivra::Framework
