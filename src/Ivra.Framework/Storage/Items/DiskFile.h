#pragma once
#include "Ivra.Framework/Storage/Items/DiskItem.h"

namespace Ivra::Framework {

class DiskFile : public DiskItem<IIvraFile> {
 public:
  using DiskItem::DiskItem;
  using IIvraFile::MoveAsync;

  QDateTime DateCreated() const final { return Facts().Created(); }

  Task<std::shared_ptr<ByteStream>> OpenStreamForReadAsync() final;
  Task<QByteArray> ReadBytesAsync() final;
  /// Of several writes to one path, the one that was asked for last stays.
  Task<> WriteBytesAsync(QByteArray contents) final;

  /// To another storage it is a copy and a deletion, after which this object stands for nothing.
  Task<> MoveAsync(std::shared_ptr<IIvraFolder> destination, QString newName, NameCollisionOption option) final;

 protected:
  /// Runs `change` in the background once the earlier changes to this path have ended.
  Task<> ChangeAsync(std::function<void(const FilePath&)> change);
};

/// One of the user's documents.
class IvraBrokeredFile final : public DiskFile {
 public:
  using DiskFile::DiskFile;

  FileAttributes Attributes() const override;
  /// Keeps the old content, which the writes overwrite.
  Task<std::shared_ptr<ByteStream>> OpenStreamForWriteAsync() override;
  /// Into the waste bin.
  Task<> DeleteAsync() override { return ChangeAsync(Disk::Recycle); }

 private:
  IvraItemImplementation Implementation() const override { return IvraItemImplementation::Brokered; }
  NameCollisionOption DefaultCopyOption() const override { return NameCollisionOption::ReplaceExisting; }
};

/// A file of the application's own data.
class IvraUnbrokeredFile final : public DiskFile {
 public:
  using DiskFile::DiskFile;

  FileAttributes Attributes() const override { return {}; }
  /// Creates the file, or empties it.
  Task<std::shared_ptr<ByteStream>> OpenStreamForWriteAsync() override;
  Task<std::shared_ptr<ByteStream>> OpenAsync(FileAccessMode mode) override;
  /// UTF-8 only, behind a byte-order mark.
  Task<> WriteTextAsync(QString contents, UnicodeEncoding encoding = UnicodeEncoding::Utf8) override;
  Task<> DeleteAsync() override { return ChangeAsync(Disk::Delete); }

 private:
  IvraItemImplementation Implementation() const override { return IvraItemImplementation::Unbrokered; }
};

}  // namespace Ivra::Framework
