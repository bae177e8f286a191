#include "Ivra.Core.UI/Model/Import/ItemImportSourceBase.h"

#include "Ivra.Core.UI/Model/Import/UniqueName.h"
#include "Ivra.Core/Items/EmptyItemExtension.h"
#include "Ivra.Core/Resources/ItemLinks.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Framework/Core/Async/ResultOr.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/DiskRefusal.h"
#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/ReadDisk.h"
#include "Ivra.Framework/Storage/StorageItemExtensions.h"
#include "Ivra.Framework/Storage/Tools.h"
#include "Ivra.Framework/Storage/WriteDisk.h"
#include "Ivra.Sdk/Universes/IProjectFileInfo.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"

namespace Ivra::Core::UI {
namespace {

using File = std::shared_ptr<IIvraFile>;
using Folder = std::shared_ptr<IIvraFolder>;

constexpr Logger logger{"ItemImportSource"};

/// What lies in the folder for the item: a packed folder and a relative link show something else. Null for an item
/// whose file has not arrived.
File fileOf(const Item& item) {
  const auto& resource = item.Resource();
  return !resource ? nullptr : resource->StandIn ? resource->StandIn : resource->File();
}

/// An item, also if it is named like a side file.
Task<std::shared_ptr<Resource>> resourceOfAsync(std::shared_ptr<const ResourceService> resources, File file) {
  auto resource = co_await resources->CreateResourceAsync(file, {.ItemOnly = true});
  if (!resource) throw NotSupportedException(Res::Format("ImportLoader.NoContent", file->Name()));
  co_return resource;
}

/// Whether the folder of that package may be somebody else's by now.
Task<bool> mayBeSavedByOthersAsync(std::shared_ptr<IProjectFileInfo> package) {
  if (!package) co_return false;
  co_return co_await ResultOr(package->HasChangedAsync(), true);
}

/// Those of the files beside that package that may be on somebody else's board.
Task<QStringList> neededByOthersAsync(std::shared_ptr<IProjectFileInfo> package, QStringList files) {
  if (!package) co_return {};
  co_return co_await ResultOr(package->NeededByOthersAsync(files), files);
}

/// Keeps a failure to the log: the next file still gets its turn.
Task<> tidyAsync(Task<> step) {
  if (const auto failure = co_await FailureOf(std::move(step))) logger.Error("Failed to tidy up an import", failure);
}

/// Whether the original of a file in a cloud, or in the session, waits for the project to be saved.
Task<bool> isStillThereAsync(File file, FilePath original) {
  const qint64 size = (co_await file->GetBasicPropertiesAsync()).Size;
  co_return co_await ReadDisk(original, [original, size] {
    const std::optional<Disk::Entry> entry = Disk::Stat(original);
    return entry && !entry->IsFolder && entry->Size == size;
  });
}

Task<> deleteOriginalAsync(File file, FilePath original) {
  if (co_await isStillThereAsync(file, original))
    co_await WriteDisk({original}, [original] { Disk::Delete(original); });
}

Task<> undoImportAsync(File file, std::optional<FilePath> takenFrom) {
  if (!takenFrom || (!file->DiskPath() && co_await isStillThereAsync(file, *takenFrom)))
    co_return co_await file->DeleteAsync();
  const File here = file->DiskPath() ? file
                                     : co_await file->CopyAsync(FolderAt(ApplicationData::TemporaryFolder()),
                                                                file->Name(), NameCollisionOption::GenerateUniqueName);
  const FilePath path = *here->DiskPath();
  co_await WriteDisk({path, *takenFrom}, [path, takenFrom] { GiveBack(path, *takenFrom); });
  if (here != file) co_await file->DeleteAsync();
}

}  // namespace

class ItemImportSourceBase::Loader final : public Sdk::IItemLoader {
 public:
  Loader(std::weak_ptr<ItemImportSourceBase> source, ImportLoader loader)
      : _source(std::move(source)), _loader(std::move(loader)) {}

  Task<> LoadAsync(std::shared_ptr<Item> item, ItemProgressInfo progress) override {
    const auto source = _source.lock();
    if (!source) throw OperationCanceledException();
    if (_loader.Original) Safe::Forget(FailureOf(item->EnsureLoadedAsync()));  // Whoever closes it still gets the copy.
    co_await source->project()->RunAsync(progress, [&](ItemProgressInfo run) {
      return EndSoonAsync(source->importAsync(item, _loader, run), run.CancellationToken);
    });
  }

 private:
  std::weak_ptr<ItemImportSourceBase> _source;
  ImportLoader _loader;
};

ItemImportSourceBase::ItemImportSourceBase(const std::shared_ptr<Project>& project, ItemRelativeOriginType type,
                                           QString folderName)
    : ItemSourceBase({.Type = type, .GivenName = project->UniverseInfo()->Name() + u'/' + folderName}),
      _resources(project->Environment().Resources),
      _project(project),
      _folderName(std::move(folderName)),
      _reordering(_reorderableItems.Reordered.Subscribe([this] { this->project()->MarkModified(); })) {}

std::shared_ptr<Project> ItemImportSourceBase::project() const {
  if (auto project = _project.lock()) return project;
  throw OperationCanceledException();
}

bool ItemImportSourceBase::IsProjectPackageFile(const IIvraStoreItem& item) {
  return item.Path().Extension().compare(".kova", Qt::CaseInsensitive) == 0;
}

bool ItemImportSourceBase::LacksFile(const Item& item) {
  const ItemRelativeOriginType origin = item.RelativeOrigin().Type;
  return (origin == ItemRelativeOriginType::Imported || origin == ItemRelativeOriginType::Captured) && !item.Resource();
}

// Its folder.

/// Never makes the parent anew: the place of a drive that was pulled may take files, and hides them once it is back.
Task<Folder> ItemImportSourceBase::subfolderAsync(Folder parent, bool create) const {
  const auto self = SharedFrom(this);
  if (!create) co_return co_await parent->TryGetFolderAsync(_folderName);
  if (!co_await IsThereAsync(parent)) throw FileNotFoundException(Res::Format("Storage.PlaceIsGone", parent->Name()));
  co_return co_await parent->GetOrCreateFolderAsync(_folderName);
}

Task<> ItemImportSourceBase::SetSessionFolderAsync(Folder session, QList<FilePath> kept) {
  const auto self = SharedFrom(this);
  _keptFiles = std::move(kept);
  _sessionFolder = co_await subfolderAsync(session, true);
}

/// Beside the package, or else in the session.
Task<Folder> ItemImportSourceBase::findFolderAsync(bool create) const {
  const auto self = SharedFrom(this);
  const auto package = project()->LastSavedFileInfo();
  const Folder beside =
      package && !package->IsExternal() ? co_await package->StorageFile()->GetParentFolderAsync() : nullptr;
  co_return beside ? co_await subfolderAsync(beside, create) : _sessionFolder;
}

Task<> ItemImportSourceBase::InitializeAsync(ItemProgressInfo progress) {
  co_await openAsync(false, std::move(progress));
}

/// Gives the folder, if there is one. The first time, it makes the root and the items of the files that are there.
Task<Folder> ItemImportSourceBase::openAsync(bool create, ItemProgressInfo progress) {
  const auto self = SharedFrom(this);
  const std::stop_token& token = progress.CancellationToken;
  const Subscription hold = co_await _folderLock.LockAsync(token);
  if (!Origin().Folder) SetOriginFolder(co_await WaitAsync(findFolderAsync(create), token));
  const Folder folder = Origin().Folder;
  if (!folder && create) throw InvalidOperationException("The project has no folder for imported files.");
  if (_root) co_return folder;
  const std::vector<File> files = co_await WaitAsync(listFilesAsync(folder), token);

  const QString name = ToJson(Origin().Type).ToText();
  const auto root = MakeShared<Item>();
  root->Setup(
      {.Id = name,
       .ExtensionInfo = LiveItemKind(),
       .Source = self,
       .Resource = co_await WaitAsync(_resources->CreateResourceAsync(folder ? folder : _sessionFolder), token)});
  if (_theme) root->SetTheme(*_theme);

  Item::List found;
  for (const File& file : files) {
    if (IsProjectPackageFile(*file)) continue;
    progress.OnProgress(name);
    const Task<std::shared_ptr<Item>> reading = itemFromFileAsync(file, root);
    const std::exception_ptr failure = co_await FailureOf(WaitAsync(reading, token));
    ThrowIfStopped(token);
    if (failure)
      Log().Error("Failed to read " + file->Name(), failure);
    else
      found.push_back(reading.Result());
  }
  _root = root;
  _items.AddRange(std::move(found));
  co_return folder;
}

/// With those that are still where the last save could not read them, and those that were imported while the project's
/// disk or cloud could not take them.
Task<std::vector<File>> ItemImportSourceBase::listFilesAsync(Folder folder) const {
  const auto self = SharedFrom(this);
  std::vector<File> files;
  if (folder) files = co_await folder->GetFilesAsync();
  const auto add = [&](const File& other) {
    const auto isIt = [&](const File& file) { return Framework::IsSameName(file->Name(), other->Name()); };
    if (std::ranges::any_of(files, isIt)) return false;
    files.push_back(other);
    return true;
  };
  std::vector<MissingFile> missing = project()->Missing.Files;
  std::erase_if(missing, [this](const MissingFile& file) { return !file.Name.startsWith(_folderName + u'/'); });
  for (const File& file : co_await FindAgainAsync(std::move(missing)))
    if (file && add(file)) project()->Missing.AreFilesBack = true;
  for (const FilePath& kept : _keptFiles)
    if (kept.Parent().Name() == _folderName) add(FileAt(kept));
  co_return files;
}

bool ItemImportSourceBase::isInCloud() const {
  const auto package = project()->LastSavedFileInfo();
  return package && !package->StorageFile()->DiskPath();
}

bool ItemImportSourceBase::isInSession(const IIvraFile& file) const {
  return _sessionFolder && file.Path().Parent() == _sessionFolder->Path();
}

Task<std::shared_ptr<Item>> ItemImportSourceBase::itemFromFileAsync(File file, std::shared_ptr<Item> root) {
  const auto self = SharedFrom(this);
  const auto item = co_await CreateAndSetupItemAsync(co_await resourceOfAsync(_resources, file), root);
  co_await PopulateResourcesRecursivelyAsync(item->Resource());
  co_await PopulateItemsRecursivelyAsync(item);
  // The least of its names: the project's record, which has long ones whole, and a link's own lines win.
  item->Resource()->FriendlyName = StemOf(PlainName(file->Name())).normalized(QString::NormalizationForm_C);
  co_return item;
}

Task<std::vector<File>> ItemImportSourceBase::GetFilesToPackAsync() {
  const auto self = SharedFrom(this);
  const Folder folder = Origin().Folder ? Origin().Folder : _sessionFolder;  // The settings may keep it from opening.
  std::vector<File> files = co_await folder->GetFilesAsync();
  std::erase_if(files, [](const File& file) { return IsProjectPackageFile(*file); });
  for (const QString& path : RemovedFiles())
    if (const File removed = co_await findUnusedAsync(folder, path.section(u'/', 1)))
      std::erase_if(files, [&](const File& file) { return file->Path() == removed->Path(); });
  co_return files;
}

// Its items.

QString ItemImportSourceBase::GenerateItemId(const Resource& resource, const Item* parent) const {
  const bool isRoot = parent && &parent->ExtensionInfo() == LiveItemKind().get();
  return ItemSourceBase::GenerateItemId(resource, isRoot ? nullptr : parent);
}

std::shared_ptr<Item> ItemImportSourceBase::TryFindItem(const QString& /*typeId*/, const QString& relativePath) const {
  const auto item = Framework::FindByName(_items, relativePath.section(u'/', 0, 0), &Item::Id);
  if (item == _items.end() || !relativePath.contains(u'/')) return item == _items.end() ? nullptr : *item;
  const Item::List content = (*item)->AllContentItems();  // An imported file may be a packed folder.
  const auto inner = Framework::FindByName(content, relativePath, &Item::Id);
  return inner == content.end() ? nullptr : *inner;
}

void ItemImportSourceBase::SetTheme(const Theme& theme) {
  _theme = theme;
  if (_root) _root->SetTheme(theme);
  for (const auto& item : _items) item->SetTheme(theme);
}

bool ItemImportSourceBase::AddItemMetadata(const QString& typeId, const QString& relativePath, JsonObject metadata) {
  const auto item = TryFindItem(typeId, relativePath);
  if (!item) {
    logger.Warn(Format("missing imported file [{0}]'{1}'", typeId, relativePath));
    return false;
  }
  item->Metadata().Merge(MetadataContainer(std::move(metadata)), false);
  if (const qsizetype index = _items.IndexOf(item); index >= _restoredCount) _items.Move(index, _restoredCount++);
  return true;
}

// Importing.

std::shared_ptr<Item> ItemImportSourceBase::CreateImportItem(const QString& name, ImportLoader loader,
                                                             const MetadataContainer* metadata) {
  const QString stem = StemOf(name), extension = ExtensionOf(name);
  const QString fileName = Tools::GetSafeFilename(stem, project()->Settings.MaxImportFileNameLength) +
                           (extension.isEmpty() ? QString() : Tools::GetSafeFilename(extension));
  const auto item = MakeShared<Item>();
  item->Setup({.Id = fileName,
               .ExtensionInfo = _resources->GetFileExtensionInfo(name),
               .Source = WeakFrom(this),
               .Loader = std::make_shared<Loader>(WeakFrom(this), std::move(loader))});
  item->SetTheme(project()->Theme());
  if (metadata) item->Metadata().Merge(*metadata, false);
  if (item->Metadata().GetValue<QString>("name").isEmpty()) item->Metadata().SetValue("name", stem);
  return item;
}

/// Fails where its disk is away, or somebody else has saved there: another project may have that place by now.
Task<Folder> ItemImportSourceBase::openForNewFileAsync(std::stop_token token) {
  const auto self = SharedFrom(this);
  if (!co_await WaitAsync(mayBeSavedByOthersAsync(project()->LastSavedFileInfo()), token)) {
    const Folder folder = co_await openAsync(true, {.CancellationToken = token});
    if (co_await WaitAsync(IsThereAsync(folder), token)) co_return folder;
  }
  throw FileNotFoundException(Res::Format("Storage.PlaceIsGone", project()->Name()));
}

Task<ImportTarget> ItemImportSourceBase::targetAsync(std::shared_ptr<Item> item, bool isNamedHere,
                                                     ItemProgressInfo progress) {
  const auto self = SharedFrom(this);
  const Task<Folder> opening = openForNewFileAsync(progress.CancellationToken);
  const std::exception_ptr failure = co_await FailureOf(opening);
  ThrowIfStopped(progress.CancellationToken);
  QStringList names;
  for (const File& file : FilesOfItems()) names.append(file->Name());
  for (const Arrival& other : _arriving) names.append(other.FileName);  // The disk keeps names apart by letter case.
  const auto package = project()->LastSavedFileInfo();
  const bool isAway = failure && package;  // The next save takes there what the session keeps.
  // Somebody else may take any other name there: until a sync program has brought this file, until the next save where
  // it waits here, and once it is removed, while boards still have it. Recovered work may have a package that is away.
  const bool mayBeTaken = isNamedHere || package || project()->IsCrashed();
  QString fileName = mayBeTaken ? UniqueName(item->Id()) : item->Id();
  fileName = Framework::UniqueBaseName(names, StemOf(fileName), ExtensionOf(fileName)) + ExtensionOf(fileName);
  std::ranges::find(_arriving, item, &Arrival::Item)->FileName = fileName;
  if (!isAway && !isInCloud()) co_return {opening.Result(), fileName, progress};
  co_return {isAway ? _sessionFolder : opening.Result(), fileName, progress, _sessionFolder};
}

Task<> ItemImportSourceBase::importAsync(std::shared_ptr<Item> item, ImportLoader loader, ItemProgressInfo progress) {
  const auto self = SharedFrom(this);
  _arriving.emplace_back(item, loader.Original);
  UnsavedFilesChanged.Raise();
  const Subscription leaving([&] {
    std::erase_if(_arriving, [&](const Arrival& each) { return each.Item == item; });
    UnsavedFilesChanged.Raise();
  });

  File file, made;
  const std::exception_ptr failure = co_await FailureOf(InvokeAsync([&]() -> Task<> {
    if (loader.IsNamedHere && isInCloud()) {  // It is made here: nobody else has it, and the cloud may be slow.
      made = co_await loader.ImportAsync({_sessionFolder, UniqueName(item->Id()), progress});
      for (Arrival& each : _arriving)
        if (each.Item == item) each.Original = made;
      UnsavedFilesChanged.Raise();
      loader.ImportAsync = CopyFileImportLoader(made).ImportAsync;
    }
    file = co_await loader.ImportAsync(co_await targetAsync(item, loader.IsNamedHere, progress));
    ThrowIfStopped(progress.CancellationToken);
    if (loader.TakenFrom && isInSession(*file) && co_await isStillThereAsync(file, *loader.TakenFrom))
      loader.TakenFrom.reset();  // This is a copy.
    co_await attachFileAsync(item, file, loader.TakenFrom, progress.CancellationToken);
  }));
  // A logout cancels it. Then the next start has the only copy from the session.
  if (made && !IsCancellation(failure)) co_await tidyAsync(made->DeleteAsync());
  if (failure) {
    if (!IsCancellation(failure)) loader.Log.Error("Failed to load file", failure);
    if (file) co_await tidyAsync(undoImportAsync(file, loader.TakenFrom));
    const bool isFull = Framework::Is<DiskFullException>(failure) && Framework::Is<Disk::DiskRefusal>(failure);
    if (isFull && Origin().Folder == _sessionFolder)
      throw DiskFullException(Res::Format("ImportLoader.SaveFirst", item->Name()));
    std::rethrow_exception(failure);
  }
}

/// Its caller keeps `file`, which may become another one.
Task<> ItemImportSourceBase::attachFileAsync(std::shared_ptr<Item> item, File& file, std::optional<FilePath> takenFrom,
                                             std::stop_token token) {
  // A save may have moved the project while the file was on its way.
  const Subscription hold = co_await _folderLock.LockAsync(token);
  const bool isInPlace = Origin().Folder && file->Path().Parent() == Origin().Folder->Path();
  if (!isInPlace && !(isInCloud() && isInSession(*file))) {
    const Task<Folder> opening = openForNewFileAsync(token);
    const bool isAway = co_await FailureOf(opening) != nullptr;
    if (!isAway || !isInSession(*file)) file = co_await MoveFileAsync(file, opening.Result(), file->Name());
  }

  const auto resource = co_await WaitAsync(resourceOfAsync(_resources, file), token);
  co_await WaitAsync(PopulateResourcesRecursivelyAsync(resource, token), token);
  ThrowIfStopped(token);

  // A save that begins from here on names the file, and so has to make it final. Its metadata may wait for the next.
  Pending& pending = pendingFor(item);
  pending.AddedAt = project()->MarkModified();
  pending.File = file;
  pending.TakenFrom = std::move(takenFrom);
  item->SetResource(GenerateItemId(*resource, nullptr), resource);
  if (resource->File() && ItemLinks::IsLink(resource->StoreExtension)) co_await AttachDataAsync(item, resource);
  co_await PopulateItemsRecursivelyAsync(item);
  if (pendingFor(item).RemovedAt) co_return;
  const auto arrival = std::ranges::find(_arriving, item, &Arrival::Item);
  for (Arrival& earlier : std::ranges::subrange(_arriving.begin(), arrival)) earlier.OvertakenBy.push_back(item);
  // An earlier run of it, which was given up on a silent disk, may have ended since and taken the arrival away.
  const Item::List later = arrival == _arriving.end() ? Item::List() : arrival->OvertakenBy;
  _items.Insert(std::ranges::find_first_of(_items, later) - _items.begin(), item);
  project()->MarkModified();
}

// What is not saved yet.

std::vector<File> ItemImportSourceBase::FilesOfItems() const {
  std::vector<File> files;
  for (const auto& item : _items)
    if (const File file = fileOf(*item)) files.push_back(file);
  return files;
}

std::vector<File> ItemImportSourceBase::FilesInUse() const {
  QSet<const Item*> used;
  for (const auto& instance : project()->AllInstances())  // It may show a page of a packed folder.
    for (auto item = instance->Item(); item; item = item->Parent()) used.insert(item.get());
  std::vector<File> files;
  for (const auto& item : _items)
    if (const File file = used.contains(item.get()) ? fileOf(*item) : nullptr) files.push_back(file);
  return files;
}

std::vector<ItemImportSourceBase::UnsavedFile> ItemImportSourceBase::UnsavedFiles() const {
  std::vector<UnsavedFile> files;
  for (const Arrival& each : _arriving)  // What was made here for a cloud.
    if (each.Original && isInCloud() && isInSession(*each.Original)) files.push_back({each.Original, {}});
  for (const Pending& pending : _pending)
    if (pending.AddedAt) files.push_back({pending.File, pending.TakenFrom});
  return files;
}

QStringList ItemImportSourceBase::RemovedFiles() const {
  QStringList paths;
  for (const Pending& pending : _pending)
    if (const File file = pending.RemovedAt ? fileOf(*pending.Item) : nullptr)
      paths.append(_folderName + u'/' + file->Name());
  return paths;
}

Item::List ItemImportSourceBase::ArrivingItems() const {
  Item::List items;
  for (const Arrival& each : _arriving) items.push_back(each.Item);
  return items;
}

File ItemImportSourceBase::OriginalOf(const Item& item) const {
  const auto arrival = std::ranges::find(_arriving, &item, [](const Arrival& each) { return each.Item.get(); });
  return arrival == _arriving.end() ? nullptr : arrival->Original;
}

void ItemImportSourceBase::RestoreRemoved(const QString& path) {
  if (!path.startsWith(_folderName + u'/')) return;
  const auto nameOf = [](const auto& item) { return fileOf(*item) ? fileOf(*item)->Name() : QString(); };
  const auto item = Framework::FindByName(_items, path.section(u'/', 1), nameOf);
  if (item != _items.end()) RemoveItem(*item);
}

void ItemImportSourceBase::RestoreUnsaved(const FilePath& file, std::optional<FilePath> takenFrom) {
  for (const auto& item : _items) {
    const File its = fileOf(*item);
    if (!its || its->DiskPath() != file) continue;
    Pending& pending = pendingFor(item);
    pending.AddedAt = project()->MarkModified();
    pending.File = its;
    pending.TakenFrom = std::move(takenFrom);
    return;
  }
}

ItemImportSourceBase::Pending& ItemImportSourceBase::pendingFor(const std::shared_ptr<Item>& item) {
  const auto found = std::ranges::find(_pending, item, &Pending::Item);
  return found == _pending.end() ? _pending.emplace_back(item) : *found;
}

void ItemImportSourceBase::RemoveItem(const std::shared_ptr<Item>& removed) {
  const auto item = removed;  // It may be an entry of the list.
  Pending& pending = pendingFor(item);
  if (pending.RemovedAt) throw ArgumentException("Already removed");
  pending.RemovedAt = project()->MarkModified();
  _items.Remove(item);
  project()->OnItemRemoved(item);
  for (const auto& inner : item->AllContentItems()) project()->OnItemRemoved(inner);
  UnsavedFilesChanged.Raise();
}

/// What lies in the folder under that name, unless it is an item's: two files may have names that differ in nothing but
/// their letter case or how their accents are stored.
Task<File> ItemImportSourceBase::findUnusedAsync(Folder folder, QString name) const {
  const auto self = SharedFrom(this);
  const File file = co_await folder->TryGetFileAsync(name);
  for (const File& its : file ? FilesOfItems() : std::vector<File>()) {
    if (!Framework::IsSameName(its->Name(), name)) continue;
    const File used = co_await folder->TryGetFileAsync(its->Name());
    if (used && used->Path() == file->Path()) co_return nullptr;
  }
  co_return file;
}

Task<> ItemImportSourceBase::ApplyPendingItemsAsync(ProjectRevision saved, std::shared_ptr<IProjectFileInfo> former,
                                                    bool sharesFolder) {
  const auto self = SharedFrom(this);
  const Subscription hold = co_await _folderLock.LockAsync();
  // Whatever fails here, the package is written: its imports must not be undone any more.
  const std::exception_ptr failure = co_await FailureOf(followPackageAsync(former));

  for (const Pending& pending : std::vector(_pending)) {
    const bool isSaved = pending.AddedAt && *pending.AddedAt <= saved && !pending.RemovedAt;
    if (isSaved && pending.TakenFrom && !pending.File->DiskPath())
      co_await tidyAsync(deleteOriginalAsync(pending.File, *pending.TakenFrom));
  }

  QStringList removed;
  for (Pending& pending : _pending) {
    if (pending.AddedAt <= saved) pending.AddedAt.reset();
    if (!pending.RemovedAt || *pending.RemovedAt > saved || pending.AddedAt) continue;
    pending.RemovedAt.reset();
    if (const File file = fileOf(*pending.Item)) removed.append(file->Name());
  }
  std::erase_if(_pending, [](const Pending& pending) { return !pending.AddedAt && !pending.RemovedAt; });
  if (failure) std::rethrow_exception(failure);
  if (sharesFolder) co_return;
  for (const QString& name : removed) co_await tidyAsync(deleteFileAsync(name));
}

Task<> ItemImportSourceBase::followPackageAsync(std::shared_ptr<IProjectFileInfo> former) {
  const auto folderOf = [](const IProjectFileInfo& package) {  // Two clouds may have the same path.
    return std::pair(package.Universe()->UId(), package.StorageFile()->Path().Parent());
  };
  if (former && folderOf(*former) == folderOf(*project()->LastSavedFileInfo())) co_return;
  const Folder left = Origin().Folder;
  SetOriginFolder(nullptr);  // Not even a failure may leave us in another project's folder.
  const Folder folder = co_await findFolderAsync(!_items.IsEmpty());
  SetOriginFolder(folder);

  const bool isAway = left && !co_await IsThereAsync(left);
  for (const Pending& pending : std::vector(_pending)) {
    if (!pending.AddedAt) continue;
    // What came after the caller had copied the others.
    if (!pending.RemovedAt && !co_await folder->FileExistsAsync(pending.File->Name())) {
      if (isAway && pending.File->Path().Parent() == left->Path()) continue;
      const auto failure = co_await FailureOf(pending.File->CopyAsync(folder));
      if (failure && !IsFaultOf(*pending.File, failure)) std::rethrow_exception(failure);
      if (failure) continue;  // The only copy stays where it is.
    }
    _leftBehind.emplace_back(pending.File, former);
  }
}

Task<> ItemImportSourceBase::CloseAsync(UnsavedImports imports) {
  const auto self = SharedFrom(this);
  const Subscription hold = co_await _folderLock.LockAsync();
  if (imports == UnsavedImports::Discard) co_await cancelPendingItemsAsync();
  for (const auto& [file, package] : std::exchange(_leftBehind, {}))
    if ((co_await neededByOthersAsync(package, {file->Name()})).isEmpty()) co_await tidyAsync(file->DeleteAsync());
  _items.Clear();
  _pending.clear();
  _root.reset();
}

Task<> ItemImportSourceBase::cancelPendingItemsAsync() {
  QStringList files;
  for (const Pending& pending : _pending)
    if (pending.AddedAt) files.append(pending.File->Name());
  const QStringList needed = co_await neededByOthersAsync(project()->LastSavedFileInfo(), files);
  for (const Pending& pending : std::exchange(_pending, {})) {
    if (!pending.AddedAt || needed.contains(pending.File->Name())) continue;
    _items.Remove(pending.Item);
    std::erase_if(_leftBehind, [&](const auto& each) { return each.first == pending.File; });
    const std::exception_ptr failure = co_await FailureOf(undoImportAsync(pending.File, pending.TakenFrom));
    if (failure) logger.Error("Failed to undo the import of " + pending.Item->Id(), failure);
    if (!failure) co_await tidyAsync(deleteFileAsync(pending.File->Name()));
  }
}

/// Not the item's own file, which may belong to the project from which this one was saved. A copy in the session would
/// one day stand in for a later file of that name.
Task<> ItemImportSourceBase::deleteFileAsync(QString name) {
  logger.Info(Format("Delete {0} file {1}", ToJson(Origin().Type).ToText().toLower(), name));
  for (const Folder& folder : {Origin().Folder, _sessionFolder})
    if (const File file = folder ? co_await findUnusedAsync(folder, name) : nullptr) co_await file->DeleteAsync();
}

}  // namespace Ivra::Core::UI
