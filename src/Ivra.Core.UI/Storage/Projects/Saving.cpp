// Saving the open project. The package comes last, and in one step: until it is there, the old one is.
#include <QUuid>

#include "Ivra.Core.UI/Model/Import/ItemImportedSource.h"
#include "Ivra.Core.UI/Model/Import/UniqueName.h"
#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.Core.UI/Storage/AppStorageService.h"
#include "Ivra.Core.UI/Storage/Internal/MissingFiles.h"
#include "Ivra.Core.UI/Storage/Internal/ProjectFolders.h"
#include "Ivra.Core.UI/Storage/Internal/Session.h"
#include "Ivra.Core.UI/Storage/Package/ProjectPackager.h"
#include "Ivra.Core.UI/Storage/Projects/LookAtPackage.h"
#include "Ivra.Core.UI/Storage/Projects/ProjectFileInfo.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Core/IvraUri.h"
#include "Ivra.Framework/Core/Async/ResultOr.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/Unfinished.h"
#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.Framework/Storage/FolderGoneException.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/StorageItemExtensions.h"
#include "Ivra.Framework/Storage/WriteDisk.h"

namespace Ivra::Core::UI {
namespace {

using namespace ProjectFolders;

/// How many saves a package remembers. Whoever has not seen so many of them is told of another's work.
constexpr int MostSaves = 100;

/// Null for what is out of reach. Where there is a file, that has the name's spelling.
using FilesByName = std::map<QString, File, Framework::IgnoringCase>;

/// One save. It lives on the frame of the coroutine that awaits it.
///
/// It tells three places apart. `place()` is the package that the board has belonged to until now. `_former` is the one
/// to be replaced: the same, or a colleague's that its user gives up, or none for a new project. `_home` has the files.
class Save {
 public:
  /// The session is used under the lock.
  Save(Project& project, std::shared_ptr<Session> session, AsyncLock& sessionLock, const SaveOptions& options,
       int maxNameLength, StoreProgressInfo progress)
      : _project(project),
        _session(std::move(session)),
        _sessionLock(sessionLock),
        _former(options.NewName    ? nullptr
                : options.Replaced ? options.Replaced
                                   : project.LastSavedFileInfo()),
        _universe(!_former && options.Universe ? options.Universe : project.UniverseInfo()),
        _store(_former ? _former->Store() : options.Store),
        _name(options.NewName.value_or(project.Name())),
        _fileName(_former ? _former->StorageFile()->Name() : PackageName(_name, maxNameLength)),
        _folderId(_former ? place().FolderId : QString()),
        _maxNameLength(maxNameLength),
        _progress(std::move(progress)) {}

  Task<std::shared_ptr<IProjectFileInfo>> RunAsync() {
    if (!_former && _store == ProjectStore::Universe && !_universe->StorageFolder())
      _universe = co_await _universe->Source()->GetOrCreateEmptyUniverseAsync();
    if (_former) {
      co_await followRenameAsync();
      _formerPlace = PackagePlace::Of(*_former, _folderId);
      _formerPlace.NextSaves = place().NextSaves;  // A cloud may have taken it, and its answer was lost.
    }
    if (_folderId.isEmpty()) _folderId = QUuid::createUuid().toString(QUuid::Id128);

    Subscription hold = co_await _sessionLock.LockAsync(_progress.CancellationToken);
    co_await _project.EnsureWorkspaceDataIsUpToDateAsync();
    const ProjectRevision revision = _project.TakeRevision();
    const int statesBefore = _session->States;
    const ZipWriter package = co_await takeSnapshotAsync(revision);

    hold.Reset();  // People go on, and what they do is backed up, however long the files take.
    const auto file = co_await (_former ? replaceAsync(package) : createAsync(package));
    hold = co_await _sessionLock.LockAsync();
    if (_session->States == statesBefore) {  // Not even a backup since has followed.
      co_await onTheSideAsync(_session->InvalidateAsync());
      _project.OnBackupLost();
    }
    co_await rememberLackingAsync(*file);  // Before the session belongs to that package: a kill may come between.

    const bool sharesFolder = !_removed.isEmpty() && co_await ResultOr(sharesFolderAsync(file), true);
    const Task<> following =
        _project.OnSavedAsync(revision, {_name, file, _project.CurrentUsers(), !_former, sharesFolder});
    if (!_former) hold.Reset();  // A film may have come meanwhile, and has to follow into the new folder.
    const auto failure = co_await FailureOf(following);
    if (!_former) hold = co_await _sessionLock.LockAsync();
    _session->Place = PackagePlace::Of(*file, _folderId);
    co_await onTheSideAsync(_session->WriteRecordAsync(_project, SessionRecord::Of(_project)));
    co_await onTheSideAsync(_session->Copies->DeleteAsync(_removed));
    if (!failure) co_await onTheSideAsync(_session->WriteUnsavedImportsAsync(_project));
    if (failure) std::rethrow_exception(failure);
    co_return file;
  }

 private:
  static Task<bool> sharesFolderAsync(std::shared_ptr<IProjectFileInfo> file) {
    if (file->IsExternal()) co_return false;
    co_return (co_await ProjectsInAsync(co_await FolderOfAsync(file->StorageFile()))).size() > 1;
  }

  /// Where somebody else has renamed the project, it keeps that name.
  Task<> followRenameAsync() {
    const File package = _former->StorageFile();
    const std::optional<FilePath> path = package->DiskPath();
    const auto reading = path ? AskDisk(*path, [path] { return MetaDataIn(*path); }) : MetaDataOfAsync(package);
    const ProjectMetaData meta = co_await ResultOr(reading, ProjectMetaData());  // They may have deleted or damaged it.
    _wasUnchanged = path && !meta.Saves.isEmpty() && meta.Saves == _former->Saves();
    const bool isAnother = !_folderId.isEmpty() && !meta.FolderId.isEmpty() && meta.FolderId != _folderId;
    const bool wasAsked = _former != _project.LastSavedFileInfo();
    if (isAnother && !wasAsked) co_return;  // It has the place of one that was deleted.
    if (!meta.Name.isEmpty()) _name = meta.Name;
    if (!meta.FolderId.isEmpty()) _folderId = meta.FolderId;
  }

  Task<> rememberLackingAsync(const IProjectFileInfo& file) {
    for (MissingFile& each : _lacking)
      if (const FilePath place(each.Path); !place.IsEmpty())
        each.IsDeleted = co_await LookForAsync(place, LocationOf(place.Parent().Parent())) == Presence::Deleted;
    _project.Missing.Files = _lacking;
    if (!_former) _project.Missing.AreFilesUnread = false;
    if (file.IsExternal() || _project.Missing.AreFilesUnread) co_return;
    co_await onTheSideAsync(
        RunInBackground([folder = file.StorageFile()->Path().Parent(), pagesId = ProjectMetaData::Of(_project).PagesId,
                         files = _lacking] { MissingFiles::Write(folder, pagesId, files); }));
  }

  /// The session gets the same state, and first: what is recovered must never be older than what was saved.
  Task<ZipWriter> takeSnapshotAsync(ProjectRevision revision) {
    ProjectMetaData meta = ProjectMetaData::Of(_project);
    meta.FileVersion = ProjectMetaData::Version;
    meta.Name = _name;
    meta.UId = ProjectMetaData::MakeUId(_project, *_universe, _name);
    meta.FolderId = _folderId;
    if (!_former) meta.CreatedBy = meta.LastModifiedBy;  // Whoever saves it under another name has begun that one.
    const QStringList former = place().NextSaves + place().Saves;
    _saves = meta.Saves = QStringList(QUuid::createUuid().toString(QUuid::Id128)) + former.mid(0, MostSaves);
    if (_session->Place) _session->Place->NextSaves.prepend(_saves.first());
    AcceptMissing(_project);
    for (const ItemImportSourceBase* source : _project.ItemImportSources()) {
      _files[source->FolderName()] = source->FilesOfItems();
      _removed += source->RemovedFiles();
    }
    const auto state = _state = std::make_shared<const ProjectStateData>(ProjectStateData::Of(_project));

    const Task<ZipWriter> package = RunInBackground([meta, state, thumbnail = _project.Thumbnail()] {
      return ProjectPackager::CreatePackage(meta, ProjectStateData(*state).WithoutHistory(), thumbnail);
    });
    if (co_await onTheSideAsync(_session->WriteStateAsync(_project, state))) _project.OnBackup(revision);
    try {
      co_return co_await package;
    } catch (const ProjectPackager::TooLargeException& failure) {
      const auto largest = _project.TryGetItemInstance(failure.Instance);
      throw NotSupportedException(Res::Format("Storage.TooLarge", largest ? largest->Item()->Name() : _name));
    }
  }

  /// The session's disk may be full, and this save the user's way out.
  static Task<bool> onTheSideAsync(Task<> sessionWrite) {
    const std::exception_ptr failure = co_await FailureOf(std::move(sessionWrite));
    if (failure) logger.Error("Failed to update the session while saving", failure);
    co_return !failure;
  }

  Task<std::shared_ptr<IProjectFileInfo>> replaceAsync(ZipWriter package) {
    const Folder folder = _home = co_await FolderOfAsync(_former->StorageFile());
    if (_former->IsExternal()) {
      for (ItemImportSourceBase* source : _project.ItemImportSources())
        co_await ProjectPackager::AddFilesAsync(package, source->FolderName(), co_await allFilesOfAsync(*source));
    } else {
      if (!_wasUnchanged) co_await requireAsync();
      for (const ItemImportSourceBase* source : _project.ItemImportSources()) co_await putBackFilesAsync(*source);
      // A film takes minutes, in which a colleague may have saved. A disk is looked at below.
      if (_hasCopied && !folder->DiskPath()) co_await requireAsync();
      if (co_await isInPackageAsync())
        co_return std::make_shared<ProjectFileInfo>(_universe, _store, _former->StorageFile(), _former->RelativeId(),
                                                    IvraBasicProperties{_former->DateModified(), _former->ItemDate()},
                                                    _former->Saves());
    }
    // Over the old one whatever that is called: beside it, the next opening might find the old state first.
    const auto check = [place = _formerPlace] {
      if (place.Look().Fate != PackageFate::Unchanged) throw PackageChangedException();
    };
    _formerPlace.NextSaves.prepend(_saves.first());  // An upload that is sent again may meet itself.
    Task<File> writing = WritePackageAsync(package, folder, _fileName, _progress.CancellationToken, check);
    // A cloud replaces only the version that was looked at. Where it refuses and no colleague has saved, a column may
    // have changed, or the cloud does not know its own versions.
    for (int tries = 2; tries <= 3 && Framework::Is<AlreadyExistsException>(co_await FailureOf(writing)); ++tries) {
      co_await requireAsync();
      if (tries == 3) ListAnew(folder);  // It replaces any.
      writing = WritePackageAsync(package, folder, _fileName, _progress.CancellationToken, check);
    }
    co_return co_await ProjectFileInfo::CreateAsync(_universe, _store, co_await writing, _former->RelativeId(), _saves);
  }

  /// Whether the package says already what a new one would, which those who share it would take for a change.
  Task<bool> isInPackageAsync() const {
    if (_project.ModifiedSinceLastSave()) co_return false;
    const auto isIn = [state = _state, folderId = _folderId](const Framework::BlockingReader& file) {
      const auto package = ProjectPackager::ReadState(file);
      ProjectStateData ours = *state;
      ours.References = package.State.References;  // What others have added beside it is no change of ours.
      return package.FolderId == folderId && package.Text == std::move(ours).WithoutHistory().Print();
    };
    const File file = _former->StorageFile();
    const std::optional<FilePath> path = file->DiskPath();
    const auto look = [isIn, path, place = _formerPlace] {
      if (place.Look().Latest) return false;  // The next opening may show another one, and its user must know.
      return isIn(Framework::OpenBlocking(*path));
    };
    co_return co_await ResultOr(path ? AskDisk(*path, look) : ReadPackageAsync(file, isIn), false);
  }

  /// Of the package as this program knows it. Empty for a project that was never saved.
  PackagePlace place() const { return _session->Place.value_or(PackagePlace()); }

  /// Fails where somebody else has saved, renamed or deleted the project, or its drive is away: the files that it lacks
  /// would make its folder anew, or go to another project that has its name by now.
  Task<> requireAsync() const {
    switch ((co_await LookAtPackageAsync(_formerPlace, _former)).Fate) {
      case PackageFate::Unchanged:
        co_return;
      case PackageFate::Deleted:
        if (!co_await isUnmountedAsync()) throw FolderGoneException(Res::Format("Storage.ProjectIsDeleted", _name));
        [[fallthrough]];
      case PackageFate::OutOfReach:
        throw FileNotFoundException(Res::Format("Storage.PlaceIsGone", _home->Name()));
      default:
        throw PackageChangedException();
    }
  }

  /// A share that was mounted as the board's universe leaves a folder as empty as a new one, but on another drive.
  Task<bool> isUnmountedAsync() const {
    const Folder folder = _project.IsUniverseOnItsDrive() ? nullptr : _project.UniverseInfo()->StorageFolder();
    const std::optional<FilePath> path = folder ? folder->DiskPath() : std::nullopt;
    if (!path) co_return false;
    co_return co_await LookForAsync(*path / StorageNames::ProjectsFolder) == Presence::OutOfReach;
  }

  Task<std::shared_ptr<IProjectFileInfo>> createAsync(ZipWriter package) {
    if (_store == ProjectStore::Universe && _universe == _project.UniverseInfo() && co_await isUnmountedAsync())
      throw FileNotFoundException(Res::Format("AppService.UniverseIsGone", _universe->FriendlyName()));
    const Folder projects = co_await GetOrCreateProjectsFolderAsync(_universe, _store);
    if (const std::optional<FilePath> path = projects->DiskPath()) co_return co_await createOnDiskAsync(*path, package);
    const Folder folder = co_await projects->CreateFolderAsync(ProjectFolderName(_name, _maxNameLength),
                                                               CreationCollisionOption::GenerateUniqueName);
    const Task<File> filling = fillAsync(folder, package);
    if (co_await FailureOf(filling)) co_await DiscardAsync(folder);
    co_return co_await ProjectFileInfo::CreateAsync(_universe, _store, filling.Result(), folder->Name(), _saves);
  }

  /// Nobody sees the folder before it is whole, and what a kill leaves of it is known to be ours.
  Task<std::shared_ptr<IProjectFileInfo>> createOnDiskAsync(FilePath projects, ZipWriter package) {
    auto unfinished =
        co_await WriteDisk({projects}, [projects] { return std::make_shared<Disk::UnfinishedFolder>(projects); });
    const Task<File> filling = fillAsync(FolderAt(unfinished->Path()), package);
    if (const std::exception_ptr failure = co_await FailureOf(filling)) {
      const Task<> deleting = WriteDisk({projects}, [folder = std::move(unfinished)]() mutable { folder.reset(); });
      co_await FailureOf(WaitAsync(deleting, _progress.CancellationToken));
      std::rethrow_exception(failure);
    }
    const FilePath place =
        co_await WriteDisk({projects}, [unfinished, wanted = projects.Child(ProjectFolderName(_name, _maxNameLength))] {
          return unfinished->Finish(wanted);
        });
    const File file = co_await FolderAt(place)->GetFileAsync(filling.Result()->Name());
    co_return co_await ProjectFileInfo::CreateAsync(_universe, _store, file, place.Name(), _saves);
  }

  Task<File> fillAsync(Folder folder, ZipWriter package) {
    _home = co_await findHomeAsync();
    for (const ItemImportSourceBase* source : _project.ItemImportSources()) co_await takeFilesAsync(*source, folder);
    if (const std::optional<FilePath> path = folder->DiskPath()) {
      const Task<> flushing = WriteDisk({*path}, [path] {
        for (const Disk::Entry& copy : Disk::ListDeep(*path)) Disk::Flush(copy.Path);
        Disk::Flush(path->Parent());
      });
      co_await WaitAsync(flushing, _progress.CancellationToken);
    }
    co_return co_await WritePackageAsync(package, folder, _fileName, _progress.CancellationToken);
  }

  /// The project's folder, under whatever name, or else the session. Null where that folder is out of reach.
  Task<Folder> findHomeAsync() const {
    if (place().FolderName.isEmpty()) co_return FolderAt(_session->Folder->Path());
    // Another universe may have a project of that name.
    const auto universe = _project.MissingUniverse().isEmpty() ? _project.UniverseInfo() : nullptr;
    co_return co_await ResultOr(FindFolderAsync(place(), universe), nullptr);
  }

  /// What the project's own folder lacks: a drive that was away at an earlier save may be back, and a cloud that could
  /// not take an import, and somebody else may have deleted what this board still shows.
  Task<> putBackFilesAsync(const ItemImportSourceBase& source) {
    const QString& name = source.FolderName();
    FilesByName files = co_await neededFilesAsync(name);
    if (files.empty()) co_return;
    const auto listing = FilesInAsync(_home, name);
    for (const File& own : co_await WaitAsync(listing, _progress.CancellationToken)) files.erase(own->Name());
    if (_wasUnchanged && !files.empty()) co_await requireAsync();  // Its folder may have gone since.
    co_await copyAsync(files, name, _home);
  }

  /// All that the project needs, into a new folder, also for items that are missing now. Any other file in the former
  /// one is a colleague's.
  Task<> takeFilesAsync(const ItemImportSourceBase& source, Folder projectFolder) {
    const QString& name = source.FolderName();
    FilesByName files = co_await neededFilesAsync(name);
    const QStringList missing = _project.Missing.FilesOf(source.Origin().Type);
    if (isAway())
      for (const QString& each : missing) files.emplace(each, nullptr);
    const auto listing = _home ? FilesInAsync(_home, name) : TaskFromResult(std::vector<File>());
    const std::exception_ptr failure = co_await FailureOf(WaitAsync(listing, _progress.CancellationToken));
    if (failure) logger.Warn("Could not list the project's files in " + name, failure);
    for (const File& own : failure ? std::vector<File>() : listing.Result())
      if (files.contains(own->Name()) || missing.contains(own->Name(), Qt::CaseInsensitive)) files[own->Name()] = own;
    co_await copyAsync(files, name, projectFolder);
  }

  /// What cannot be read is left out, and remembered.
  Task<> copyAsync(FilesByName files, QString name, Folder projectFolder) {
    if (files.empty()) co_return;
    const Folder target = co_await projectFolder->GetOrCreateFolderAsync(name);
    const bool areCaptures = name == StorageNames::CapturesFolder;
    _progress.Report(Res::Get(areCaptures ? "Storage.CopyingCaptures" : "Storage.CopyingImported"));
    if (areCaptures) logger.Info("Copying captures documents to " + target->Path().ToString());
    const size_t atOnce = target->DiskPath() ? 1 : 6;  // A cloud takes its time for each answer.
    std::vector<Task<>> copying;
    for (const auto& [known, file] : files) {
      copying.push_back(copyOrRememberAsync(name + u'/' + known, file, target));
      if (copying.size() == atOnce) co_await WhenAll(std::exchange(copying, {}));
    }
    co_await WhenAll(std::move(copying));
  }

  Task<> copyOrRememberAsync(QString path, File file, Folder target) {
    ThrowIfStopped(_progress.CancellationToken);
    if (co_await tryCopyAsync(file, target)) co_return;
    if (co_await tryCopyAsync(co_await copyInSessionAsync(path, file), target)) co_return;
    _lacking.push_back(lackingFile(path, file));
  }

  /// False where there is no file, or it cannot be read.
  Task<bool> tryCopyAsync(File file, Folder target) {
    if (!file || isStrange(*file)) co_return false;
    _hasCopied = true;
    _copying.push_back(file);
    _progress.OnStoreItemOperation(_copying.front());
    const std::exception_ptr failure = co_await FailureOf(copyFileAsync(file, target));
    std::erase(_copying, file);
    if (!_copying.empty()) _progress.OnStoreItemOperation(_copying.front());
    if (failure && !IsFaultOf(*file, failure)) std::rethrow_exception(failure);
    if (failure) logger.Warn("Could not copy " + file->Path().ToString(), failure);
    co_return !failure;
  }

  /// Whether it lies in the project's former folder: that may never answer, or be another project's by now.
  bool isStrange(const IIvraFile& file) const {
    if (place().FolderName.isEmpty()) return false;  // Around an external package lies anything, even the session.
    const FilePath former = FilePath(place().DiskPath).Parent();
    return !former.IsEmpty() && file.Path().IsInside(former) && !(_home && _home->Path() == former);
  }

  /// A film may take minutes, and a disk may fall silent meanwhile. A cloud ends its requests by itself.
  Task<> copyFileAsync(File file, Folder target) const {
    const std::stop_token token = _progress.CancellationToken;
    const std::optional<FilePath> from = file->DiskPath(), folder = target->DiskPath();
    const std::optional<FilePath> to = folder ? folder->Below(file->Name()) : std::nullopt;
    if (from && to) {
      const auto copy = [=] { Disk::Copy(*from, *to, Disk::IfTaken::Replace, token); };
      co_await EndSoonAsync(WriteDisk({*to, *from}, copy), token);
    } else {
      const auto copying = file->CopyAsync(target, file->Name(), NameCollisionOption::ReplaceExisting);
      co_await WaitAsync(copying, to ? token : std::stop_token());
    }
  }

  /// The session has the files of a project that was new in it, or whose package has held them, and copies of those
  /// that somebody else can delete. Null where it has none.
  Task<File> copyInSessionAsync(QString path, File file) const {
    if (const File own = co_await FolderAt(_session->Folder->Path())->TryGetFileAsync(path)) co_return own;
    co_return co_await _session->Copies->FindAsync(path, file);
  }

  /// What is to be remembered of a file that is left out. `file` is null where the last save has left it out too.
  MissingFile lackingFile(const QString& name, const File& file) const {
    const auto known = std::ranges::find(_project.Missing.Files, name, &MissingFile::Name);
    if (known != _project.Missing.Files.end()) return *known;
    if (file) return {name, file->DiskPath().value_or(FilePath()).ToString(), file->DateCreated().toMSecsSinceEpoch()};
    const FilePath folder = isAway() ? FilePath(place().DiskPath).Parent() : FilePath();
    return {name, folder.IsEmpty() ? QString() : folder.Below(name).value_or(FilePath()).ToString()};
  }

  /// Of all items of that kind, and what the last save could not read: null where that is still so.
  Task<FilesByName> neededFilesAsync(QString name) const {
    std::vector<MissingFile> missing = _project.Missing.Files;
    std::erase_if(missing, [&](const MissingFile& each) {
      return !each.Name.startsWith(name + u'/') || _removed.contains(each.Name);
    });
    const std::vector<File> found = co_await FindAgainAsync(missing);
    FilesByName files;
    for (size_t i = 0; i < missing.size(); ++i) files[missing[i].Name.section(u'/', 1)] = found[i];
    for (const File& file : _files.at(name))  // On a disk, another file may have the place of a missing one.
      if (!file->DiskPath() || !files.contains(file->Name())) files[file->Name()] = file;
    co_return files;
  }

  /// Of an external package. Fails where one is gone: what would replace the only copy must not lack it.
  Task<std::vector<File>> allFilesOfAsync(ItemImportSourceBase& source) const {
    const std::vector<File> files = co_await source.GetFilesToPackAsync();
    for (const File& needed : _files.at(source.FolderName()))
      if (std::ranges::find(files, needed->Name(), &IIvraFile::Name) == files.end())
        throw FileNotFoundException(Res::Format("Storage.FileIsGone", PlainName(needed->Name())));
    co_return files;
  }

  /// Whether this is recovered work whose package was away. What its folder holds by now need not be the project's.
  bool isAway() const { return place().WasAway && !place().FolderName.isEmpty(); }

  Project& _project;
  std::shared_ptr<Session> _session;
  AsyncLock& _sessionLock;
  std::shared_ptr<IProjectFileInfo> _former;
  PackagePlace _formerPlace;
  bool _wasUnchanged = false;  // The package on its disk, as this save began. A cloud is asked anew.
  Folder _home;                // Null where that is out of reach.
  std::shared_ptr<IUniverseInfo> _universe;
  ProjectStore _store;
  QString _name;
  QString _fileName;
  QString _folderId;
  std::shared_ptr<const ProjectStateData> _state;
  std::map<QString, std::vector<File>> _files;  // Of the items in that state, by folder: people go on meanwhile.
  QStringList _removed;                         // Until then, since the last save.
  QStringList _saves;
  std::vector<File> _copying;  // The user is told of the first.
  std::vector<MissingFile> _lacking;
  bool _hasCopied = false;
  int _maxNameLength;
  StoreProgressInfo _progress;
};

}  // namespace

PackageChangedException::PackageChangedException() : IOException(Res::Get("Storage.PackageChanged")) {}

Task<PackageNews> AppStorageService::LookAtPackageAsync(std::shared_ptr<Project> project) {
  const auto session = sessionOf(*project);
  if (const auto known = project->LastSavedFileInfo())
    co_return co_await UI::LookAtPackageAsync(session ? *session->Place : PackagePlace::Of(*known), known);
  if (session && session->Place && !session->Place->FolderName.isEmpty()) {  // It was recovered without its package.
    const FilePath folder = FilePath(session->Place->DiskPath).Parent();
    const bool isDeleted = co_await LookForAsync(folder, LocationOf(folder)) == Presence::Deleted;
    co_return {isDeleted ? PackageFate::Deleted : PackageFate::OutOfReach};
  }
  if (project->IsNew()) co_return {};
  const auto taken = co_await project->UniverseInfo()->GetProjectFileAsync(project->Name());
  if (!taken) co_return {};
  co_return {PackageFate::MadeWithoutOurs,
             co_await ProjectFileInfo::CreateAsync(taken->Universe(), taken->Store(), taken->StorageFile(),
                                                   taken->RelativeId())};
}

Task<std::shared_ptr<IProjectFileInfo>> AppStorageService::SaveProjectAsync(std::shared_ptr<Project> project,
                                                                            SaveOptions options,
                                                                            StoreProgressInfo progress) {
  const auto session = sessionOf(*project);
  if (project->IsClosed()) throw InvalidOperationException("The project is closed.");
  if (!session || session->Unloaded) throw InvalidOperationException("The project is not loaded yet.");

  // As the project's own work, which closing waits for, and here does not stop.
  std::shared_ptr<IProjectFileInfo> saved;
  co_await project->RunAsync({}, [&](ItemProgressInfo) -> Task<> {
    const Subscription turn = co_await _packageLock.LockAsync(progress.CancellationToken);
    if (!options.NewName && !project->LastSavedFileInfo() && (co_await LookAtPackageAsync(project)).Latest)
      throw PackageChangedException();
    Save save(*project, session, _sessionLock, options, _settings().MaxProjectNameLength, progress);
    saved = co_await save.RunAsync();
  });
  session->KeepSharedFiles(*project);  // No backup follows where nothing is changed any more.
  co_return saved;
}

}  // namespace Ivra::Core::UI
