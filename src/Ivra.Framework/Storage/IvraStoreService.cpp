#include "Ivra.Framework/Storage/IvraStoreService.h"

#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Framework/Storage/Items/DiskFile.h"
#include "Ivra.Framework/Storage/Items/DiskFolder.h"
#include "Ivra.Platform/Storage/SharedComputer.h"

namespace Ivra::Framework {
namespace {

bool isUnbrokered(const FilePath& path, IvraItemImplementation implementation) {
  if (path.IsEmpty()) throw ArgumentException("fileName");
  return implementation == IvraItemImplementation::Auto ? CanBeUnbrokered(path)
                                                        : implementation == IvraItemImplementation::Unbrokered;
}

}  // namespace

bool CanBeUnbrokered(const FilePath& path) {
  return path.IsWithin(ApplicationData::Root()) || path.IsWithin(SharedComputer::LoginFolder());
}

std::shared_ptr<IIvraFile> FileAt(FilePath path, IvraItemImplementation implementation) {
  if (isUnbrokered(path, implementation)) return std::make_shared<IvraUnbrokeredFile>(std::move(path));
  return std::make_shared<IvraBrokeredFile>(std::move(path));
}

std::shared_ptr<IIvraFolder> FolderAt(FilePath path, IvraItemImplementation implementation) {
  if (isUnbrokered(path, implementation)) return std::make_shared<IvraUnbrokeredFolder>(std::move(path));
  return std::make_shared<IvraBrokeredFolder>(std::move(path));
}

std::shared_ptr<IIvraStoreItem> AsIvra(const StorageItem& item) {
  if (item.Type == StorageItemTypes::File) return FileAt(item.Path);
  return item.Type == StorageItemTypes::Folder ? FolderAt(item.Path) : nullptr;
}

Task<std::shared_ptr<IIvraStoreItem>> AskForItemAsync(FilePath path) {
  const auto look = AskDisk(path, [path] { return Disk::Stat(path); });
  if (Is<TimeoutException>(co_await FailureOf(look))) co_return nullptr;
  const auto entry = look.Result();
  co_return entry ? AsIvra({path, entry->IsFolder ? StorageItemTypes::Folder : StorageItemTypes::File}) : nullptr;
}

}  // namespace Ivra::Framework
