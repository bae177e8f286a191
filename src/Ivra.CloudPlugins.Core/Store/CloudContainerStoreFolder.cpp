/*
 * Presents a folder on the disk and the file table of the container's database as one folder. The
 * ending of a name decides which of the two a lookup, a new file or a finished download goes to,
 * and `fileOf` wraps a database record so that callers see an ordinary file. Whatever is not
 * embedded is passed to the inner folder. The deleting methods close the store first, since its
 * database file may lie in the very folder that goes.
 */
#include "Ivra.CloudPlugins.Core/Store/CloudContainerStoreFolder.h"

#include "Ivra.CloudPlugins.Core/Store/Internal/IvraLiteDbFile.h"
#include "Ivra.CloudPlugins.Core/Store/Internal/Running.h"
#include "Ivra.Framework/Core/Collections/Sequences.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.Framework/Storage/WriteDisk.h"

namespace Ivra::Cloud::Core {
namespace {

constexpr std::array embeddedExtensions{u".kvlnk", u".json", u".txt", u".kvurl"};

}  // namespace

CloudContainerStoreFolder::CloudContainerStoreFolder(std::shared_ptr<IIvraFolder> inner,
                                                     std::shared_ptr<CloudContainerStore> store)
    : _inner(std::move(inner)), _store(std::move(store)) {}

bool CloudContainerStoreFolder::isEmbedded(const QString& name) const {
  // Asks for the kind of the inner folder: an unbrokered one keeps all its files on the disk,
  // whatever their endings. In another, "Notes.TXT" goes to the database and "Notes.txt.bak" to
  // the disk.
  if (std::dynamic_pointer_cast<Framework::IIvraUnbrokeredFolder>(_inner)) return false;
  return std::ranges::any_of(embeddedExtensions, [&](const char16_t* extension) {
    return name.endsWith(QStringView(extension), Qt::CaseInsensitive);
  });
}

std::shared_ptr<IIvraFile> CloudContainerStoreFolder::fileOf(StoredFile file) {
  return MakeShared<IvraLiteDbFile>(SharedFrom(this), _store, std::move(file));
}

Task<std::shared_ptr<IIvraStoreItem>> CloudContainerStoreFolder::FindAsync(QString name, StorageItemTypes type) {
  const auto self = SharedFrom(this);
  // A search for any type tries the database too. A miss there is not the end:
  // `CreateFileCopyAsync` puts even a ".txt" onto the disk, so the inner folder is asked next.
  if (type != StorageItemTypes::Folder && isEmbedded(name)) {
    const auto file = co_await _store->run([name](ContainerDatabase& database) { return database.FindFile(name); });
    if (file) co_return fileOf(*file);
  }
  if (type == StorageItemTypes::File) co_return co_await _inner->TryGetFileAsync(name);
  if (type == StorageItemTypes::Folder) co_return co_await _inner->TryGetFolderAsync(name);
  co_return co_await _inner->TryGetItemAsync(name);
}

Task<std::vector<std::shared_ptr<IIvraStoreItem>>> CloudContainerStoreFolder::GetItemsAsync() {
  const auto self = SharedFrom(this);
  std::vector<std::shared_ptr<IIvraStoreItem>> items = co_await _inner->GetItemsAsync();
  for (StoredFile& file : co_await _store->run([](ContainerDatabase& database) { return database.Files(); }))
    items.push_back(fileOf(std::move(file)));
  co_return items;
}

Task<std::shared_ptr<IIvraFile>> CloudContainerStoreFolder::CreateFileAsync(QString name,
                                                                            CreationCollisionOption option) {
  const auto self = SharedFrom(this);
  // The disk settles a taken name by itself. The steps below do the same for the database, whose
  // `WriteFile` would simply write over the old content.
  if (!isEmbedded(name)) co_return co_await _inner->CreateFileAsync(name, option);
  using enum CreationCollisionOption;
  if (const auto old = co_await TryGetFileAsync(name)) {
    if (option == OpenIfExists) co_return old;
    if (option == FailIfExists) throw AlreadyExistsException(name + " already exists");
    if (option == GenerateUniqueName) {
      // The list covers the disk and the database, so the new name is free in both.
      QStringList names;
      for (const auto& item : co_await GetItemsAsync()) names.append(item->Name());
      name = Framework::UniqueBaseName(names, StemOf(name), ExtensionOf(name)) + ExtensionOf(name);
    } else if (old->DiskPath()) {
      // An old file on the disk would stay beside the new record under the same name. One in the
      // database needs no such step, because `WriteFile` replaces its content.
      co_await old->DeleteAsync();
    }
  }
  // `QByteArray("")` is empty but not null. A null content stored as NULL would make
  // LENGTH(Content) NULL as well, where 0 is meant.
  co_return fileOf(
      co_await _store->run([name](ContainerDatabase& database) { return database.WriteFile(name, QByteArray("")); }));
}

Task<std::shared_ptr<IIvraFolder>> CloudContainerStoreFolder::CreateFolderAsync(QString name,
                                                                                CreationCollisionOption option) {
  return _inner->CreateFolderAsync(std::move(name), option);
}

Task<std::shared_ptr<IIvraFile>> CloudContainerStoreFolder::CreateFileCopyAsync(QString name,
                                                                                NameCollisionOption option,
                                                                                std::shared_ptr<IIvraFile> source) {
  return _inner->CreateFileCopyAsync(std::move(name), option, std::move(source));
}

Task<std::shared_ptr<IIvraFolder>> CloudContainerStoreFolder::CopyAsync(std::shared_ptr<IIvraFolder>,
                                                                        CreationCollisionOption,
                                                                        std::shared_ptr<IIOProgressInfo>,
                                                                        std::stop_token) {
  return NotSupported<std::shared_ptr<IIvraFolder>>("copy");
}

Task<std::shared_ptr<IIvraFile>> CloudContainerStoreFolder::TakeInAsync(FilePath finished, QString name) {
  const auto self = SharedFrom(this);
  if (isEmbedded(name)) {
    // The finished file is deleted only after its content is in the database, so a failed write
    // leaves it where it was. Both steps block and therefore run with the database work, off the
    // home thread.
    const auto take = [finished, name](ContainerDatabase& database) {
      const StoredFile file = database.WriteFile(name, Disk::ReadAll(finished));
      Disk::Delete(finished);
      return file;
    };
    co_return fileOf(co_await _store->run(take));
  }
  const FilePath target = Path() / name;
  // Flushed before it is moved, so that the name never passes to a file whose content has not
  // reached the disk. Otherwise a power cut could cost the old file and the new one.
  co_await WriteDisk({target}, [finished, target] {
    Disk::Flush(finished);
    Disk::Move(finished, target, Disk::IfTaken::Replace);
  });
  // The move went past the inner folder, so the file object is fetched from it afterwards.
  co_return co_await _inner->GetFileAsync(name);
}

Task<> CloudContainerStoreFolder::DeleteAsync(StorageDeleteOption option, bool recursive) {
  const auto self = SharedFrom(this);
  // Closing waits for the work under way and lets go of the database file. The store stays closed
  // even if the deletion fails; `CloudLocalStore` opens another at the next request.
  co_await _store->CloseAsync();
  co_await _inner->DeleteAsync(option, recursive);
}

Task<> CloudContainerStoreFolder::FastDeleteAsync() {
  const auto self = SharedFrom(this);
  co_await _store->CloseAsync();
  co_await _inner->FastDeleteAsync();
}

Task<> CloudContainerStoreFolder::DeleteContentsAsync(StorageDeleteOption option) {
  const auto self = SharedFrom(this);
  // The folder itself remains, but "meta.db" may be among its contents, so the store has to close
  // here too.
  co_await _store->CloseAsync();
  co_await _inner->DeleteContentsAsync(option);
}

}  // namespace Ivra::Cloud::Core
