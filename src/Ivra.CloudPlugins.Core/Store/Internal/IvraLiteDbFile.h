/*
 * Presents one database entry as an ordinary file, answering questions about it from facts held in
 * memory and going to the store only for content and deletion. The facts are as fresh as the last
 * write through this object, so changes made by another object for the same entry do not show
 * here.
 */
#pragma once
#include "Ivra.CloudPlugins.Core/Store/CloudContainerStoreFolder.h"
#include "Ivra.CloudPlugins.Core/Store/Internal/ContainerDatabase.h"

namespace Ivra::Cloud::Core {

/// A small file that lies in a container's database.
class IvraLiteDbFile final : public IIvraFile {
 public:
  IvraLiteDbFile(std::shared_ptr<CloudContainerStoreFolder> folder, std::shared_ptr<CloudContainerStore> store,
                 StoredFile facts)
      : _folder(std::move(folder)), _store(std::move(store)), _facts(std::move(facts)) {}

  QString Name() const override { return _facts.Name; }
  FilePath Path() const override { return _folder->Path().Child(_facts.Name); }
  Framework::FileAttributes Attributes() const override { return {}; }
  // The database keeps one date per file, so the modification time serves as creation time too.
  QDateTime DateCreated() const override { return _facts.Modified; }
  Task<IvraBasicProperties> GetBasicPropertiesAsync() override {
    return TaskFromResult(IvraBasicProperties{_facts.Modified, _facts.Modified, _facts.Size});
  }
  Task<std::shared_ptr<IIvraFolder>> GetParentFolderAsync() override {
    return TaskFromResult<std::shared_ptr<IIvraFolder>>(_folder);
  }

  Task<std::shared_ptr<ByteStream>> OpenStreamForReadAsync() override;
  /// What is written is stored by each write.
  Task<std::shared_ptr<ByteStream>> OpenStreamForWriteAsync() override;
  Task<QByteArray> ReadBytesAsync() override;
  Task<> WriteBytesAsync(QByteArray contents) override;
  Task<> DeleteAsync() override;

 private:
  std::shared_ptr<CloudContainerStoreFolder> _folder;
  std::shared_ptr<CloudContainerStore> _store;
  // Replaced after each write by what the database reports; deleting leaves it as it was.
  StoredFile _facts;
};

}  // namespace Ivra::Cloud::Core
