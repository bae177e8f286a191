// Saving the open project. The package comes last, and in one step: until it is there, the old one is.
#include "Ivra.Core.UI/Model/Import/ItemImportedSource.h"
#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.Core.UI/Storage/AppStorageService.h"
#include "Ivra.Core.UI/Storage/Internal/MissingFiles.h"
#include "Ivra.Core.UI/Storage/Internal/ProjectFolders.h"
#include "Ivra.Core.UI/Storage/Internal/Session.h"
#include "Ivra.Core.UI/Storage/Package/ProjectPackager.h"
#include "Ivra.Core.UI/Storage/Projects/ProjectFileInfo.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Core/IvraUri.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/Unfinished.h"
#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/StorageItemExtensions.h"

namespace Ivra::Core::UI {
namespace {

using namespace ProjectFolders;

using FilesByName = QMap<QString, File>;

/// One save. It lives on the frame of the coroutine that awaits it.
class Save {
 public:
  /// `session` may be null.
  Save(Project& project, std::shared_ptr<Session> session, const SaveOptions& options, int maxNameLength,
       StoreProgressInfo progress)
      : _project(project),
        _session(std::move(session)),
        _former(options.NewName || project.IsNew() ? nullptr : project.LastSavedFileInfo()),
        _universe(!_former && options.Universe ? options.Universe : project.UniverseInfo()),
        _store(_former ? _former->Store() : options.Store),
        _name(options.NewName.value_or(project.Name())),
        _maxNameLength(maxNameLength),
        _progress(std::move(progress)) {}

  Task<std::shared_ptr<IProjectFileInfo>> RunAsync() {
    if (_store == ProjectStore::Universe && !_universe->StorageFolder())
      _universe = co_await _universe->Source()->GetOrCreateEmptyUniverseAsync();

    co_await _project.OnSavingAsync();
    const ProjectRevision revision = _project.TakeRevision();
    const ZipWriter package = co_await takeSnapshotAsync(revision);

    const auto file = co_await (_former ? replaceAsync(package) : createAsync(package));
    if (_session && !_hasSessionFollowed) co_await onTheSideAsync(_session->InvalidateAsync());
    co_await rememberLackingAsync(*file);  // Before the session belongs to that package: a kill may come between.

    const auto failure = co_await FailureOf(_project.OnSavedAsync(revision, {_name, file, _project.CurrentUsers()}));
    if (_session) {
      const ProjectMetaData meta = ProjectMetaData::Of(_project, /*keepCreation=*/!_former);
      co_await onTheSideAsync(_session->WriteMetaDataAsync(_project, meta));
      co_await onTheSideAsync(_session->WriteUnsavedImportsAsync(_project));
      if (!failure) co_await onTheSideAsync(RunInBackground([folder = _session->Folder] { folder->ForgetMoves(); }));
    }
    if (_session) _session->Away.reset();
    if (failure) std::rethrow_exception(failure);
    co_return file;
  }

 private:
  Task<> rememberLackingAsync(const IProjectFileInfo& file) {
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
    const auto state = std::make_shared<const ProjectStateData>(ProjectStateData::Of(_project));

    const Task<ZipWriter> package = RunInBackground([meta, state, thumbnail = _project.Thumbnail()] {
      return ProjectPackager::CreatePackage(meta, ProjectStateData(*state).WithoutHistory(), thumbnail);
    });
    _hasSessionFollowed = _session && co_await onTheSideAsync(_session->WriteStateAsync(_project, state));
    if (_hasSessionFollowed) _project.OnBackup(revision);
    try {
      co_return co_await package;
    } catch (const ProjectPackager::TooLargeException& failure) {
      const auto largest = _project.TryGetItemInstance(failure.Instance);
      throw InvalidDataException(Res::Format("Storage.TooLarge", largest ? largest->Item()->Name() : _name));
    }
  }

  /// The session's disk may be full, and this save the user's way out.
  static Task<bool> onTheSideAsync(Task<> sessionWrite) {
    const std::exception_ptr failure = co_await FailureOf(std::move(sessionWrite));
    if (failure) logger.Error("Failed to update the session while saving", failure);
    co_return !failure;
  }

  Task<std::shared_ptr<IProjectFileInfo>> replaceAsync(ZipWriter package) {
    const File old = _former->StorageFile();
    if (_former->IsExternal()) {
      for (const auto& [source, name] : importSources())
        co_await ProjectPackager::AddFilesAsync(package, name, co_await allFilesOfAsync(*source, name));
    } else {
      co_await copyLackingFilesAsync(co_await FolderOfAsync(old));
    }
    // Over the old one whatever that is called: beside it, the next opening might find the old state first.
    const File file =
        co_await WritePackageAsync(package, co_await FolderOfAsync(old), old->Name(), _progress.CancellationToken,
                                   _session ? _session->AnnouncingDate() : nullptr);
    co_return co_await ProjectFileInfo::CreateAsync(_universe, _store, file, _former->RelativeId());
  }

  Task<std::shared_ptr<IProjectFileInfo>> createAsync(ZipWriter package) {
    const Folder projects = co_await GetOrCreateProjectsFolderAsync(_universe, _store);
    if (const std::optional<FilePath> path = projects->DiskPath()) co_return co_await createOnDiskAsync(*path, package);
    const Folder folder = co_await projects->CreateFolderAsync(ProjectFolderName(_name, _maxNameLength),
                                                               CreationCollisionOption::GenerateUniqueName);
    const auto filling = fillAsync(folder, package);
    if (co_await FailureOf(filling)) co_await DiscardAsync(folder);
    co_return filling.Result();
  }

  /// Nobody sees the folder before it is whole, and what a kill leaves of it is known to be ours.
  Task<std::shared_ptr<IProjectFileInfo>> createOnDiskAsync(FilePath projects, ZipWriter package) {
    auto unfinished =
        co_await RunInBackground([projects] { return std::make_shared<Disk::UnfinishedFolder>(projects); });
    const auto filling = fillAsync(FolderAt(unfinished->Path()), package);
    if (const std::exception_ptr failure = co_await FailureOf(filling)) {
      co_await RunInBackground([folder = std::move(unfinished)]() mutable { folder.reset(); });
      std::rethrow_exception(failure);
    }
    const FilePath place =
        co_await RunInBackground([unfinished, wanted = projects.Child(ProjectFolderName(_name, _maxNameLength))] {
          return unfinished->Finish(wanted);
        });
    const Folder folder = FolderAt(place);
    for (const auto& [source, name] : importSources()) co_await source->SetProjectFolderAsync(folder);
    const File file = co_await folder->GetFileAsync(filling.Result()->StorageFile()->Name());
    co_return co_await ProjectFileInfo::CreateAsync(_universe, _store, file, folder->Name());
  }

  Task<std::shared_ptr<IProjectFileInfo>> fillAsync(Folder folder, ZipWriter package) {
    _away = co_await findAwayAsync();
    for (const auto& [source, name] : importSources()) co_await copyFilesAsync(*source, name, folder);
    if (const std::optional<FilePath> path = folder->DiskPath()) {
      co_await RunInBackground([path] {
        for (const Disk::Entry& copy : Disk::ListDeep(*path)) Disk::Flush(copy.Path);
        Disk::Flush(path->Parent());
      });
    }
    const File file =
        co_await WritePackageAsync(package, folder, PackageName(_name, _maxNameLength), _progress.CancellationToken);
    co_return co_await ProjectFileInfo::CreateAsync(_universe, _store, file, folder->Name());
  }

  Task<std::optional<FilePath>> findAwayAsync() const {
    const auto package = _project.IsNew() ? nullptr : _project.LastSavedFileInfo();
    if (!package || package->IsExternal()) co_return std::nullopt;
    const Folder folder = co_await FolderOfAsync(package->StorageFile());
    co_return co_await IsGoneAsync(folder) ? folder->DiskPath() : std::nullopt;
  }

  Task<> copyFilesAsync(ItemImportSourceBase& source, QString name, Folder projectFolder) {
    co_await source.SetProjectFolderAsync(projectFolder);
    FilesByName files = co_await filesAwayAsync(source, name);
    for (const File& file : source.FilesOfItems()) files[file->Name()] = file;
    files.insert(co_await missingFilesAsync(source, name));
    const auto listing = _away ? TaskFromResult(std::vector<File>()) : filesOfAsync(source, name);
    if (const auto failure = co_await FailureOf(listing))
      logger.Warn("Could not list the project's files in " + name, failure);
    else
      for (const File& file : listing.Result()) files[file->Name()] = file;
    co_await copyAsync(files, name, projectFolder);
  }

  /// A drive that was away at an earlier save may be back, and a cloud that could not take an import. Somebody else may
  /// have removed what this board still shows, and so deleted its file.
  Task<> copyLackingFilesAsync(Folder projectFolder) {
    if (co_await IsGoneAsync(projectFolder))  // Or it would be made anew, for these files.
      throw FileNotFoundException(Res::Format("Storage.PlaceIsGone", projectFolder->Name()));
    for (const auto& [source, name] : importSources()) {
      FilesByName files;
      if (projectFolder->DiskPath())
        for (const File& file : source->FilesOfItems()) files[file->Name()] = file;
      files.insert(co_await missingFilesAsync(*source, name));
      QSet<QString> there;
      if (!files.isEmpty())
        for (const File& file : co_await FilesInAsync(projectFolder, name)) there.insert(file->Name().toLower());
      files.removeIf([&](const auto& each) { return there.contains(each.key().toLower()); });
      if (!projectFolder->DiskPath())
        for (const auto& [file, takenFrom] : source->UnsavedFiles())
          if (file->DiskPath()) files[file->Name()] = file;
      co_await copyAsync(files, name, projectFolder);
    }
  }

  /// What cannot be read is left out, and remembered.
  Task<> copyAsync(FilesByName files, QString name, Folder projectFolder) {
    if (files.isEmpty()) co_return;
    const Folder target = co_await projectFolder->GetOrCreateFolderAsync(name);
    const bool areCaptures = name == StorageNames::CapturesFolder;
    _progress.Report(Res::Get(areCaptures ? "Storage.CopyingCaptures" : "Storage.CopyingImported"));
    if (areCaptures) logger.Info("Copying captures documents to " + target->Path().ToString());
    for (const auto& [fileName, file] : files.asKeyValueRange()) {
      ThrowIfStopped(_progress.CancellationToken);
      const QString path = name + u'/' + fileName;
      if (co_await tryCopyAsync(file, target, fileName)) continue;
      if (co_await tryCopyAsync(co_await copyInSessionAsync(path), target, fileName)) continue;
      _lacking.push_back(lackingFile(path, file));
    }
  }

  /// False where there is no file, or it cannot be read.
  Task<bool> tryCopyAsync(File file, Folder target, QString fileName) {
    if (!file || (_away && file->Path().IsInside(*_away))) co_return false;
    _progress.OnStoreItemOperation(file);
    const auto copying = file->CopyAsync(target, fileName, NameCollisionOption::ReplaceExisting);
    const std::exception_ptr failure = co_await FailureOf(copying);
    if (failure && !IsFaultOf(*file, failure)) std::rethrow_exception(failure);
    if (failure) logger.Warn("Could not copy " + file->Path().ToString(), failure);
    co_return !failure;
  }

  /// The session has the files of a project that was new in it, or whose package has held them. Null where it has not.
  Task<File> copyInSessionAsync(QString path) const {
    const auto place = _session ? _session->Folder->Path().Below(path) : std::nullopt;
    const auto item = place ? co_await TryGetItemAtAsync(*place) : nullptr;
    co_return item ? item->AsFile() : nullptr;
  }

  /// What is to be remembered of a file that is left out. `file` is null where the last save has left it out too.
  MissingFile lackingFile(const QString& name, const File& file) const {
    const auto known = std::ranges::find(_project.Missing.Files, name, &MissingFile::Name);
    if (known != _project.Missing.Files.end()) return *known;
    if (file) return {name, file->DiskPath().value_or(FilePath()).ToString(), file->DateCreated().toMSecsSinceEpoch()};
    const FilePath folder = FilePath(_session->Away->DiskPath).Parent();
    return {name, folder.IsEmpty() ? QString() : folder.Below(name).value_or(FilePath()).ToString()};
  }

  /// What the last save could not read. Null where that is still so.
  Task<FilesByName> missingFilesAsync(const ItemImportSourceBase& source, QString name) const {
    std::vector<MissingFile> missing = _project.Missing.Files;
    std::erase_if(missing, [&, removed = source.RemovedFiles()](const MissingFile& each) {
      return !each.Name.startsWith(name + u'/') || removed.contains(each.Name);
    });
    const std::vector<File> found = co_await FindAgainAsync(missing);
    FilesByName files;
    for (size_t i = 0; i < missing.size(); ++i) files[missing[i].Name.section(u'/', 1)] = found[i];
    for (const File& file : source.FilesOfItems())
      if (!file->DiskPath() && files.contains(file->Name())) files[file->Name()] = file;
    co_return files;
  }

  /// What recovered work has missed since its drive was away. Null where that is still so.
  Task<FilesByName> filesAwayAsync(const ItemImportSourceBase& source, QString name) const {
    FilesByName files;
    // What lies around an external package is none of ours.
    if (!_session || !_session->Away || _session->Away->FolderName.isEmpty()) co_return files;
    const QStringList missing = _project.Missing.FilesOf(source.Origin().Type);
    for (const QString& each : missing) files[each] = nullptr;
    // Another universe may have a project of that name.
    const auto universe = _project.MissingUniverse().isEmpty() ? _project.UniverseInfo() : nullptr;
    const Task<Folder> look = FindFolderAsync(*_session->Away, universe);
    if (co_await FailureOf(look) || !look.Result()) co_return files;
    const Task<std::vector<File>> listing = FilesInAsync(look.Result(), name);
    if (co_await FailureOf(listing)) co_return files;
    for (const File& file : listing.Result())
      if (const auto it = Framework::FindByName(missing, file->Name()); it != missing.end()) files[*it] = file;
    co_return files;
  }

  /// Also where the settings have kept the source from opening its folder: its files are the project's all the same.
  Task<std::vector<File>> filesOfAsync(ItemImportSourceBase& source, QString name) const {
    if (source.Origin().Folder) co_return co_await source.GetFilesToPackAsync();
    const auto file = _project.IsNew() ? nullptr : _project.LastSavedFileInfo();
    if (file && !file->IsExternal()) co_return co_await FilesInAsync(co_await FolderOfAsync(file->StorageFile()), name);
    if (_session) co_return co_await FilesInAsync(FolderAt(_session->Folder->Path()), name);
    co_return {};
  }

  /// Fails where one is gone: what would replace the only copy must not lack it.
  Task<std::vector<File>> allFilesOfAsync(ItemImportSourceBase& source, QString name) const {
    std::vector<File> files = co_await filesOfAsync(source, name);
    for (const File& needed : source.FilesOfItems())
      if (std::ranges::find(files, needed->Name(), &IIvraFile::Name) == files.end())
        throw FileNotFoundException(Res::Format("Storage.FileIsGone", needed->Name()));
    co_return files;
  }

  std::array<std::pair<ItemImportSourceBase*, const char*>, 2> importSources() const {
    return {
        {{&_project.Imported(), StorageNames::ImportedFolder}, {&_project.Captures(), StorageNames::CapturesFolder}}};
  }

  Project& _project;
  std::shared_ptr<Session> _session;
  /// The package to replace; null for a new project folder.
  std::shared_ptr<IProjectFileInfo> _former;
  std::shared_ptr<IUniverseInfo> _universe;
  ProjectStore _store;
  QString _name;
  std::vector<MissingFile> _lacking;
  /// The former project folder where its disk is gone. Nothing more is asked of that, which might never answer.
  std::optional<FilePath> _away;
  bool _hasSessionFollowed = false;
  int _maxNameLength;
  StoreProgressInfo _progress;
};

}  // namespace

Task<std::shared_ptr<IProjectFileInfo>> AppStorageService::SaveProjectAsync(std::shared_ptr<Project> project,
                                                                            SaveOptions options,
                                                                            StoreProgressInfo progress) {
  const auto session = sessionOf(*project);
  if (project->IsClosed()) throw InvalidOperationException("The project is closed.");
  if (session && session->AwaitsLoading) throw InvalidOperationException("The project is not loaded yet.");

  // As the project's own work, which closing waits for, and here does not stop.
  std::shared_ptr<IProjectFileInfo> saved;
  co_await project->RunAsync({}, [&](ItemProgressInfo) -> Task<> {
    const Subscription hold = co_await _sessionLock.LockAsync(progress.CancellationToken);
    Save save(*project, session, options, _settings().MaxProjectNameLength, progress);
    saved = co_await save.RunAsync();
  });
  SweepLater(saved->Universe());
  co_return saved;
}

}  // namespace Ivra::Core::UI
