/*
 * Derives a folder's look-ups, copying and emptying from the one listing that its kind of storage
 * supplies. Look-ups by name run through `FindAsync`, which takes one step of a path and passes
 * the rest to the folder it found; only the look-up of written paths adds a looser walk of its
 * own. Creating is refused here, so copying relies on a destination whose kind overrides it. A
 * copy settles the collision of names first, then fills its target item by item, and takes over
 * the old folder's name last.
 */
#include "Ivra.Framework/Storage/IIvraFolder.h"

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.Framework/Storage/IIvraFile.h"

namespace Ivra::Framework {
namespace {

// The cast is unchecked, so `Kind` and `type` must name the same sort of item. The order of the
// listing is kept.
template <class Kind>
Task<std::vector<std::shared_ptr<Kind>>> onlyAsync(Task<std::vector<std::shared_ptr<IIvraStoreItem>>> listing,
                                                   StorageItemTypes type) {
  std::vector<std::shared_ptr<Kind>> kept;
  for (auto& item : co_await std::move(listing))
    if (item->IsOfType(type)) kept.push_back(std::static_pointer_cast<Kind>(std::move(item)));
  co_return kept;
}

// Subfolders are opened or created in the target and walked in turn, so a merge overwrites files
// of the same name and leaves the others alone. The token is looked at only between items, not
// during the copy of a file.
Task<> copyContentAsync(std::shared_ptr<IIvraFolder> source, std::shared_ptr<IIvraFolder> target,
                        std::shared_ptr<IIOProgressInfo> progress, std::stop_token token) {
  for (const auto& item : co_await source->GetItemsAsync()) {
    ThrowIfStopped(token);
    if (const auto folder = item->AsFolder()) {
      co_await copyContentAsync(folder, co_await target->GetOrCreateFolderAsync(folder->Name()), progress, token);
    } else {
      if (progress) progress->OnStoreItemOperation(item);
      co_await item->AsFile()->CopyAsync(target, item->Name(), NameCollisionOption::ReplaceExisting);
    }
  }
}

}  // namespace

Task<std::vector<std::shared_ptr<IIvraFile>>> IIvraFolder::GetFilesAsync() {
  return onlyAsync<IIvraFile>(GetItemsAsync(), StorageItemTypes::File);
}

Task<std::vector<std::shared_ptr<IIvraFolder>>> IIvraFolder::GetFoldersAsync() {
  return onlyAsync<IIvraFolder>(GetItemsAsync(), StorageItemTypes::Folder);
}

// With "img/a.png" and `File`, this folder looks for a folder "img", which then looks for a file
// "a.png". The wanted type thus applies to the last name only.
Task<std::shared_ptr<IIvraStoreItem>> IIvraFolder::FindAsync(QString name, StorageItemTypes type) {
  if (!Path().Below(name)) co_return nullptr;
  QStringList names = SplitPath(name);
  names.removeAll(".");
  const QString first = names.takeFirst();
  const StorageItemTypes wanted = names.isEmpty() ? type : StorageItemTypes::Folder;

  auto items = co_await GetCandidatesAsync(first);
  // Done before names are compared, so that a file cannot hide a folder of the same name. It also
  // means that `AsFolder` below gives no null while names are left.
  if (wanted != StorageItemTypes::None) std::erase_if(items, [&](const auto& item) { return !item->IsOfType(wanted); });
  const auto found = FindByName(items, first, &IIvraStoreItem::Name);
  if (found == items.cend()) co_return nullptr;
  co_return names.isEmpty() ? *found : co_await (*found)->AsFolder()->FindAsync(names.join('/'), type);
}

Task<std::shared_ptr<IIvraStoreItem>> IIvraFolder::TryGetItemAsync(QString name) {
  return FindAsync(std::move(name), StorageItemTypes::None);
}

Task<std::shared_ptr<IIvraFile>> IIvraFolder::TryGetFileAsync(QString name) {
  const auto item = co_await FindAsync(std::move(name), StorageItemTypes::File);
  co_return item ? item->AsFile() : nullptr;
}

Task<std::shared_ptr<IIvraFolder>> IIvraFolder::TryGetFolderAsync(QString name) {
  const auto item = co_await FindAsync(std::move(name), StorageItemTypes::Folder);
  co_return item ? item->AsFolder() : nullptr;
}

Task<bool> IIvraFolder::FileExistsAsync(QString name) { co_return co_await TryGetFileAsync(name) != nullptr; }

Task<std::shared_ptr<IIvraStoreItem>> IIvraFolder::TryGetWrittenItemAsync(QString path) {
  std::shared_ptr<IIvraStoreItem> item = shared_from_this();
  // An exact match wins: the looser walk is only for paths that lead nowhere as they are spelled.
  if (const auto exact = co_await TryGetItemAsync(path)) co_return exact;
  if (!Path().Below(path)) co_return nullptr;
  for (const QString& name : SplitPath(path)) {
    if (name == u".") continue;
    const auto folder = item->AsFolder();
    if (!folder) co_return nullptr;
    // The full listing, not the candidates for this name, since the item may by now bear a
    // different one.
    const auto siblings = co_await folder->GetItemsAsync();
    const auto found = FindWritten(siblings, name, &IIvraStoreItem::Name);
    if (found == siblings.end()) co_return nullptr;
    item = *found;
  }
  co_return item;
}

Task<std::shared_ptr<IIvraFile>> IIvraFolder::GetFileAsync(QString name) {
  if (auto file = co_await TryGetFileAsync(name)) co_return file;
  throw FileNotFoundException(name);
}

Task<std::shared_ptr<IIvraFolder>> IIvraFolder::GetFolderAsync(QString name) {
  if (auto folder = co_await TryGetFolderAsync(name)) co_return folder;
  throw FileNotFoundException(name);
}

// The refusal comes as a failed task, so the caller meets it on awaiting.
Task<std::shared_ptr<IIvraFile>> IIvraFolder::CreateFileAsync(QString, CreationCollisionOption) {
  return NotSupported<std::shared_ptr<IIvraFile>>("create a file in");
}

Task<std::shared_ptr<IIvraFolder>> IIvraFolder::CreateFolderAsync(QString, CreationCollisionOption) {
  return NotSupported<std::shared_ptr<IIvraFolder>>("create a folder in");
}

Task<std::shared_ptr<IIvraFolder>> IIvraFolder::GetOrCreateFolderAsync(QString name) {
  return CreateFolderAsync(std::move(name), CreationCollisionOption::OpenIfExists);
}

Task<std::shared_ptr<IIvraFile>> IIvraFolder::CreateFileCopyAsync(QString, NameCollisionOption,
                                                                  std::shared_ptr<IIvraFile>) {
  return NotSupported<std::shared_ptr<IIvraFile>>("copy a file into");
}

Task<std::shared_ptr<IIvraFolder>> IIvraFolder::CopyAsync(std::shared_ptr<IIvraFolder> destination,
                                                          CreationCollisionOption option,
                                                          std::shared_ptr<IIOProgressInfo> progress,
                                                          std::stop_token token) {
  using enum CreationCollisionOption;
  const auto self = SharedFrom(this);
  const auto old = co_await destination->TryGetFolderAsync(Name());
  // Only a folder counts as old here. A file of that name is left to `CreateFolderAsync`.
  if (old && option == FailIfExists) throw AlreadyExistsException("Already exist");
  const IIvraFolder& place = *destination;  // Paths can be compared only within one kind of storage.
  const bool isInsideOld = old && option != GenerateUniqueName && Path().IsWithin(old->Path());
  // Copying into itself would make the walk meet its own output. Replacing a folder that holds the
  // source would lose the source: with "/d/a/a" copied to "/d", the old folder is "/d/a".
  if (typeid(*this) == typeid(place) && (place.Path().IsWithin(Path()) || isInsideOld))
    throw InvalidOperationException("Cannot copy \"" + Name() + "\" onto or into itself.");

  // A folder that is to be replaced stays until the copy beside it is whole.
  const bool isMerging = old && option == OpenIfExists;
  // When replacing, the copy first gets a unique name beside the old folder. The caller's option
  // reaches the destination unchanged only if there is no old folder.
  const auto target =
      isMerging ? old : co_await destination->CreateFolderAsync(Name(), old ? GenerateUniqueName : option);
  // The failure is caught as a value because C++ allows no `co_await` inside a catch block, and
  // the clean-up has to be awaited.
  if (const auto failure = co_await FailureOf(copyContentAsync(self, target, progress, token))) {
    // A merged folder held content before the copy, so it is not removed. A failure of the
    // clean-up itself is dropped in favour of the first one.
    if (!isMerging) co_await FailureOf(target->DeleteAsync());
    std::rethrow_exception(failure);
  }
  if (old && option == ReplaceExisting) co_await target->RenameAsync(Name(), NameCollisionOption::ReplaceExisting);
  co_return target;
}

Task<> IIvraFolder::DeleteAsync(StorageDeleteOption, bool) { return NotSupported("delete"); }

Task<> IIvraFolder::DeleteContentsAsync(StorageDeleteOption option) {
  const auto self = SharedFrom(this);
  // Awaiting the refusal throws it, before a single child is deleted.
  if (ReadOnly()) co_await NotSupported("empty");
  for (const auto& item : co_await GetItemsAsync()) {
    const auto folder = item->AsFolder();
    // Only folders take the option. The first failure ends the loop, and children deleted by then
    // stay deleted.
    co_await (folder ? folder->DeleteAsync(option, true) : item->DeleteAsync());
  }
}

}  // namespace Ivra::Framework
