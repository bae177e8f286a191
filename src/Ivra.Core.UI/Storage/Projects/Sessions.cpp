// The session of the open project: from its unpacking to its recovery after a crash.
#include <QRandomGenerator>
#include <QRegularExpression>

#include "Ivra.Core.UI/Model/Import/ItemImportedSource.h"
#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.Core.UI/Storage/AppStorageService.h"
#include "Ivra.Core.UI/Storage/Internal/MissingFiles.h"
#include "Ivra.Core.UI/Storage/Internal/ProjectFolders.h"
#include "Ivra.Core.UI/Storage/Internal/Session.h"
#include "Ivra.Core.UI/Storage/Package/ProjectPackager.h"
#include "Ivra.Core.UI/Storage/Projects/ProjectFileInfo.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Core.UI/Storage/Universes/UniverseInfo.h"
#include "Ivra.Core/IvraUri.h"
#include "Ivra.Framework/Core/Async/ResultOr.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/ReadDisk.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.Sdk/Project/PagesId.h"

namespace Ivra::Core::UI {
namespace {

using namespace ProjectFolders;

/// Copies the imported and captured files that `to` lacks. A failure costs those files, and is only logged.
Task<> carryFilesAsync(Folder from, Folder to) {
  try {
    for (const char* name : {StorageNames::ImportedFolder, StorageNames::CapturesFolder}) {
      const std::vector<File> files = co_await FilesInAsync(from, name);
      const Folder target = files.empty() ? nullptr : co_await to->GetOrCreateFolderAsync(name);
      for (const File& file : files)
        if (!co_await target->FileExistsAsync(file->Name())) co_await file->CopyAsync(target);
    }
  } catch (const Exception&) {
    logger.Error("Failed to copy imported files to " + to->Path().ToString(), std::current_exception());
  }
}

/// As its cloud has it by now.
Task<File> latestAsync(File package) {
  const Folder folder = package->DiskPath() ? nullptr : co_await package->GetParentFolderAsync();
  if (!folder) co_return package;
  ListAnew(folder);
  const File latest = co_await folder->TryGetFileAsync(package->Name());
  co_return latest ? latest : package;
}

Task<> unpackAsync(std::shared_ptr<Project> project, std::shared_ptr<Session> session, std::stop_token token) {
  // It was listed a while ago, and others may have written it since. What they write from here on is a change.
  const auto listed = project->LastSavedFileInfo();
  const auto file = co_await ProjectFileInfo::CreateAsync(
      listed->Universe(), listed->Store(), co_await latestAsync(listed->StorageFile()), listed->RelativeId());
  ThrowIfStopped(token);
  project->SetFile(file);
  const auto unpack = [folder = session->Folder, token](const Framework::BlockingReader& package) {
    ProjectPackager::PackageState read = ProjectPackager::ReadState(package);
    ProjectPackager::ExtractFiles(package, folder->Path(), token);
    ThrowIfStopped(token);
    if (!read.Text.isEmpty()) folder->WriteState(read.Text);
    return read;
  };
  ProjectPackager::PackageState read = co_await ReadPackageAsync(file->StorageFile(), unpack);
  ThrowIfStopped(token);
  session->PagesId = read.PagesId;
  session->Place = PackagePlace::Of(*file, read.FolderId);
  if (!read.Text.isEmpty()) session->Unloaded = {.State = std::move(read.State)};

  // An older or an exported package may lie in a project folder. Its next save expects the files beside it.
  if (!file->IsExternal())
    co_await carryFilesAsync(FolderAt(session->Folder->Path()), co_await FolderOfAsync(file->StorageFile()));
}

/// One at a time: what comes while it waits for the lock is in its list.
Task<> rememberImportsAsync(AsyncLock& lock, std::weak_ptr<Project> owner, std::shared_ptr<Session> session) {
  if (std::exchange(session->IsRememberingImports, true)) co_return;
  const Subscription hold = co_await lock.LockAsync();
  session->IsRememberingImports = false;
  const auto project = owner.lock();
  if (project && !project->IsClosed()) co_await session->WriteUnsavedImportsAsync(*project);
}

/// Also for recovered work that its package has left: that lacks the same files.
Task<> findMissingFilesAsync(std::shared_ptr<Project> project, std::shared_ptr<Session> session) {
  const auto file = project->LastSavedFileInfo();
  if (file && file->IsExternal()) co_return;
  const FilePath package = file ? file->StorageFile()->Path() : FilePath();
  const auto reading = RunInBackground([package, folder = session->Folder, pagesId = session->PagesId] {
    if (!package.IsEmpty()) return MissingFiles::Read(package.Parent(), pagesId);
    const PackagePlace former = folder->ReadPlace().value_or(PackagePlace());
    if (former.FolderName.isEmpty()) return std::vector<MissingFile>();
    return MissingFiles::Read(FilePath(former.DiskPath).Parent(), pagesId);
  });
  const std::exception_ptr failure = co_await FailureOf(reading);
  if (failure) logger.Error("Failed to read where the project's missing files are", failure);
  project->Missing.AreFilesUnread = failure != nullptr;
  if (!failure) project->Missing.Files = reading.Result();
}

/// Knows the project's `Sdk::PagesId`: the given one, or a new one where that is none.
class PagesIdProvider final : public IDataProvider {
 public:
  explicit PagesIdProvider(const QString& given) {
    static const QRegularExpression form("^[a-z]{8}\\z");
    if (form.match(given).hasMatch())
      _id = given;
    else
      while (_id.size() < 8) _id += QChar(u'a' + QRandomGenerator::system()->bounded(26));
  }

  QString Key() const override { return QString(Sdk::PagesId).section(u'.', 1, 1); }
  QVariant FindValue(const QString& name, QMetaType) const override { return name == u"id" ? _id : QVariant(); }

 private:
  QString _id;
};

/// `lock` is that under which the session is used, and outlives it.
Task<> moveInAsync(std::shared_ptr<Project> project, std::shared_ptr<Session> session, AsyncLock& lock) {
  const auto remember = [&lock, owner = std::weak_ptr(project), weak = std::weak_ptr(session)] {
    if (const auto its = weak.lock()) Safe::Forget("rememberImportsAsync", rememberImportsAsync(lock, owner, its));
  };
  for (ItemImportSourceBase* source : project->ItemImportSources())
    session->ImportsHeard += source->UnsavedFilesChanged.Subscribe(remember);

  co_await findMissingFilesAsync(project, session);
  project->AddDataProviders({std::make_shared<PagesIdProvider>(session->PagesId)});
  SessionRecord record = SessionRecord::Of(*project);
  record.Unsafe = true;
  if (session->IsUnclaimed()) record.EarlyEnds = session->Unloaded->Unclaimed->EarlyEnds + 1;
  co_await session->WriteRecordAsync(*project, record);

  const Folder folder = FolderAt(session->Folder->Path());
  QList<FilePath> kept;
  if (project->IsCrashed()) {  // By now the session says whether its package is away, which may never answer.
    const auto find = [folder = session->Folder] { return folder->FilesToRecover(); };
    kept = co_await Safe::Check(find, "filesToRecover").RunInBackgroundAsync();
  }
  const auto package = project->LastSavedFileInfo();
  if (const auto path = package && package->IsExternal() ? package->StorageFile()->DiskPath() : std::nullopt)
    kept += co_await ReadDisk(*path, [path] { return FilesBesideCopy(*path); });
  for (ItemImportSourceBase* source : project->ItemImportSources())
    co_await source->SetSessionFolderAsync(folder, kept);
  session->Owner = project;
}

struct LeftOver {
  std::shared_ptr<SessionFolder> Folder;
  SessionRecord Record;
  std::optional<PackagePlace> Place;
};

/// How often work is offered again after the program has ended before it was safe. What was recovered may be all that
/// there is of it, while a project that was just opened is whole in its package.
constexpr int MostEarlyEnds = 1;

struct Search {
  std::optional<LeftOver> Chosen;
  std::vector<std::shared_ptr<SessionFolder>> Useless;
};

/// Sets aside what must not be opened unasked or is damaged. One that cannot be read just now stays.
std::optional<LeftOver> examine(const std::shared_ptr<SessionFolder>& folder, Search& search) {
  try {
    const std::optional<SessionRecord> record = folder->ReadRecord();
    const bool wasRecovered = record && record->EarlyEnds > 0;
    if (record) {
      logger.Info("Found project to restore");
      const bool isWorthATry = wasRecovered && record->EarlyEnds <= MostEarlyEnds;
      if (!record->Unsafe || isWorthATry) return LeftOver{folder, *record, folder->ReadPlace()};
      logger.Warn("Project marked unsafe");
    }
    wasRecovered ? folder->SetAside() : search.Useless.push_back(folder);
  } catch (const Exception&) {
    logger.Warn("failed to read restored project file", std::current_exception());
    if (!Framework::Is<IOException>(std::current_exception())) folder->SetAside();
  }
  return std::nullopt;
}

/// `own` is the session that this program has kept, or null. On a shared computer, any other may be a stranger's work,
/// and is set aside.
Search findLeftOver(const std::shared_ptr<SessionFolder>& own, bool isShared) {
  std::vector<std::shared_ptr<SessionFolder>> folders = SessionFolder::TakeAbandoned();
  if (own) folders.insert(folders.begin(), own);
  if (folders.size() > 1) logger.Warn(Format("Multiple crashed sessions ! ({0})", folders.size()));

  Search search;
  for (const auto& folder : folders) {
    std::optional<LeftOver> found = examine(folder, search);
    if (found && isShared && folder != own)
      folder->SetAside();
    else if (!search.Chosen)
      search.Chosen = std::move(found);
  }
  return search;
}

std::vector<SetAsideWork> findSetAside() {
  std::vector<SetAsideWork> found;
  for (const auto& folder : SessionFolder::TakeSetAside()) {
    try {
      if (const auto record = folder->SalvageRecord())
        found.push_back(
            {record->Project.Name, folder->ReadDateOfState().value_or(record->Project.LastWriteTime), folder});
      else
        folder->Delete();  // The program has died while it did so.
    } catch (const Exception&) {
      logger.Warn("Failed to read what is set aside in " + folder->Path().ToString(), std::current_exception());
    }
  }
  return found;
}

LeftOver takeBack(const std::shared_ptr<SessionFolder>& setAside) {
  setAside->TakeBack();
  return {setAside, setAside->SalvageRecord().value_or(SessionRecord()), setAside->ReadPlace()};
}

struct Rejoined {
  /// The package that the work belongs to, or null.
  std::shared_ptr<IProjectFileInfo> File;
  /// Somebody has changed that since the work was left behind, which must not replace it.
  bool IsOutdated = false;
  /// What they have saved, where that was made from this work, and has all of it.
  std::optional<ProjectInfo> Latest = {};
};

/// False where there is no package.
Task<bool> hasChangedAsync(PackagePlace place, File package) {
  if (!package) co_return false;
  co_return place.FateOf((co_await MetaDataOfAsync(package)).Saves) != PackageFate::Unchanged;
}

/// Work that cannot go back to its project folder is given its files. Where that folder is not there, `session`
/// remembers it for the next time. `isOurs` is for what this program has kept a moment ago, to open it again.
/// `universe` may stand in for one that is away: a package may be in reach without it.
Task<Rejoined> rejoinAsync(LeftOver work, bool isOurs, std::shared_ptr<IUniverseInfo> universe,
                           std::shared_ptr<Session> session) {
  if (!work.Place) co_return {};
  const PackagePlace place = *work.Place;
  const Folder folder = co_await ResultOr(FindFolderAsync(place, universe), nullptr);  // Its disk may not answer.
  if (!folder) {
    session->Place = place;
    session->Place->WasAway = true;
    co_return {};
  }

  const bool isExternal = place.FolderName.isEmpty();
  File package = co_await folder->TryGetFileAsync(place.FileName);
  bool hasChanged = co_await hasChangedAsync(place, package);
  if (!isExternal && (!package || hasChanged)) {  // A sync program may have put the work's own save beside another.
    package = co_await FindPackageAsync(place, folder);
    hasChanged = co_await hasChangedAsync(place, package);
  }
  const bool isOutdated = hasChanged && !isOurs;
  const QString folderName = isExternal ? QString() : folder->Name();

  if (package && !isOutdated) {
    if (!isExternal && !Framework::IsSameName(folder->Name(), place.FolderName))
      co_await RunInBackground(
          [former = FilePath(place.DiskPath).Parent(), now = folder->Path()] { MissingFiles::Follow(former, now); });
    const auto file = co_await ProjectFileInfo::CreateAsync(universe, place.Store, package, folderName,
                                                            hasChanged ? place.Saves : QStringList());
    session->Place = PackagePlace::Of(*file, place.FolderId);
    session->Place->HasAllWork = place.HasAllWork;
    co_return {file};
  }
  if (package && place.HasAllWork) {
    const auto file = co_await ProjectFileInfo::CreateAsync(universe, place.Store, package, folderName);
    const auto reading = file->GetProjectAsync();
    const bool isMadeFromIt = file->Saves().contains(place.Saves.value(0));
    if (isMadeFromIt && !co_await FailureOf(reading)) co_return {.Latest = reading.Result()};
  }
  const FilePath own = work.Folder->Path();
  if (!isExternal)  // Its copies come first: what has their names in that folder may be another's by now.
    for (const Folder& from : {FolderAt(own / "copies"), folder}) co_await carryFilesAsync(from, FolderAt(own));
  co_return {nullptr, isOutdated};
}

/// Nothing where the task fails: whatever goes wrong on the way must not cost the work itself.
template <class T>
Task<T> orNothingAsync(Task<T> task) {
  const std::exception_ptr failure = co_await FailureOf(task);
  if (failure) logger.Warn("Failed to find where the restored project belongs", failure);
  co_return failure ? T() : task.Result();
}

}  // namespace

std::shared_ptr<Session> AppStorageService::sessionOf(const Project& project) const {
  return _session && _session->Owner.lock().get() == &project && !project.IsClosed() ? _session : nullptr;
}

Task<> AppStorageService::PrepareCurrentProjectAsync(std::shared_ptr<Project> project, std::stop_token token) {
  const Subscription hold = co_await _sessionLock.LockAsync(token);
  const auto file = project->LastSavedFileInfo();
  logger.Info(file ? "Prepare project store for " + file->StorageFile()->Path().ToString()
                   : QString("Prepare project store (empty)"));
  SweepLater(project->UniverseInfo());

  if (project->IsCrashed() && _session && _session->IsUnclaimed())
    co_return co_await moveInAsync(project, _session, _sessionLock);

  const auto session = std::make_shared<Session>(
      co_await RunInBackground([now = Clock::Current().Now()] { return SessionFolder::Create(now); }));
  const std::exception_ptr failure = co_await FailureOf(InvokeAsync([&]() -> Task<> {
    if (file) co_await WaitAsync(unpackAsync(project, session, token), token);  // A silent disk may keep it for days.
    co_await moveInAsync(project, session, _sessionLock);
  }));
  if (failure) {
    co_await session->EndAsync(/*keep=*/false);
    std::rethrow_exception(failure);
  }

  if (const auto previous = std::exchange(_session, session))
    co_await previous->EndAsync(/*keep=*/previous->IsSafe() && !previous->IsInUse());
}

Task<> AppStorageService::LoadCurrentProjectStateAsync(std::shared_ptr<Project> project, ItemProgressInfo progress) {
  logger.Info("Load current project state");
  const auto session = sessionOf(*project);
  if (!session) throw OperationCanceledException();
  if (!session->Unloaded) co_return;

  const std::exception_ptr failure = co_await FailureOf(InvokeAsync([&]() -> Task<> {
    std::optional<ProjectStateData> state = std::exchange(session->Unloaded->State, {});
    if (!state) {
      state = co_await RunInBackground([folder = session->Folder] {
        const std::optional<QByteArray> text = folder->ReadState();
        try {
          return text ? std::optional(ProjectStateData::Parse(*text)) : std::nullopt;
        } catch (const Framework::JsonException&) {
          logger.Warn("Damaged state in " + folder->Path().ToString(), std::current_exception());
          throw InvalidDataException(Res::Get("Storage.DamagedRecovery"));
        }
      });
    }
    if (!state) co_return;
    progress.OnProgress(Res::Get("ProjectLoading.State"));
    co_await ToProjectAsync(*std::move(state), project, progress);
  }));

  if (failure) {
    session->Unloaded->IsUnusable = !IsCancellation(failure) && !Framework::Is<IOException>(failure);
    std::rethrow_exception(failure);
  }
  session->Unloaded.reset();

  if (!project->IsCrashed()) co_return;
  const auto readImports = [folder = session->Folder] { return folder->ReadUnsavedImports(); };
  const ImportsToUndo imports = co_await Safe::Check(readImports, "readUnsavedImports").RunInBackgroundAsync();
  for (ItemImportSourceBase* source : project->ItemImportSources()) {
    for (const auto& [path, takenFrom] : imports.Files)
      source->RestoreUnsaved(FilePath(path), takenFrom.isEmpty() ? std::nullopt : std::optional<FilePath>(takenFrom));
    for (const QString& removed : imports.Removed) source->RestoreRemoved(removed);
  }
  project->Missing.InterruptedImports = imports.Interrupted;
  project->Imported().UnsavedFilesChanged.Raise();  // From now on the session says what the project does.

  const bool isAway = session->Place && !project->LastSavedFileInfo();
  if (session->IsUnchanged && imports.Files.empty() && !isAway) project->ForgetCrash();
}

Task<> AppStorageService::WriteCurrentProjectStateAsync(std::shared_ptr<Project> project) {
  const Subscription hold = co_await _sessionLock.LockAsync();
  if (sessionOf(*project)) co_await project->EnsureWorkspaceDataIsUpToDateAsync();
  const auto session = sessionOf(*project);
  if (!session || session->Unloaded) co_return;

  const ProjectRevision revision = project->TakeRevision();
  // Nobody may recover what visitors leave, and the computer may never start again.
  if (project->IsKiosk) co_return project->OnBackup(revision);
  co_await session->WriteStateAsync(*project, std::make_shared<ProjectStateData>(ProjectStateData::Of(*project)));
  project->OnBackup(revision);
  session->KeepSharedFiles(*project);
}

Task<> AppStorageService::MarkCurrentProjectAsSafeAsync(std::shared_ptr<Project> project) {
  const Subscription hold = co_await _sessionLock.LockAsync();
  const auto session = sessionOf(*project);
  if (!session) co_return;
  co_await session->WriteRecordAsync(*project, SessionRecord::Of(*project));
  session->KeepSharedFiles(*project);
}

Task<> AppStorageService::ClearCurrentProjectAsync() {
  const Subscription hold = co_await _sessionLock.LockAsync();
  if (const auto session = std::exchange(_session, {})) co_await session->EndAsync(/*keep=*/false);
  if (_settings().IsSharedMode) co_await FailureOf(ClearTemporaryFolderAsync());  // The next start tries again.
}

/// On a shared computer everybody is a visitor.
Task<> AppStorageService::ForgetVisitorsAsync() {
  const auto forget = [isShared = _settings().IsSharedMode] {
    for (const auto& folder : SessionFolder::TakeAbandoned())
      if (const auto record = folder->SalvageRecord(); record && record->IsKiosk) folder->Delete();
    if (!isShared) return;
    SessionFolder::ForgetLostImports();
    ClearTemporaryFolder(isShared);  // Of what was shown and handed out.
  };
  return Safe::Check(forget, "forgetVisitors").RunInBackgroundAsync();
}

Task<std::vector<SetAsideWork>> AppStorageService::GetSetAsideWorkAsync() { return RunInBackground(findSetAside); }

Task<> AppStorageService::DiscardSetAsideAsync(SetAsideWork work) {
  return RunInBackground([folder = work.Session] { folder->Delete(); });
}

Task<std::optional<ProjectInfo>> AppStorageService::RecoverLastProjectAsync(FindUniverse findUniverse,
                                                                            std::optional<SetAsideWork> chosen) {
  const Subscription hold = co_await _sessionLock.LockAsync();
  if (_session && _session->IsInUse()) throw InvalidOperationException("A project is open.");

  const auto kept = std::exchange(_session, {});
  if (kept) co_await kept->EndAsync(/*keep=*/true);
  const auto [work, useless] =
      co_await RunInBackground([chosen, own = kept ? kept->Folder : nullptr, isShared = _settings().IsSharedMode] {
        return chosen ? Search{takeBack(chosen->Session), {}} : findLeftOver(own, isShared);
      });
  for (const auto& folder : useless)
    co_await FailureOf(AskDisk(folder->Path(), [folder] { return folder->Delete(), true; }));
  if (!work) co_return std::nullopt;

  const auto nowhere = UniverseInfo::DefaultEmptyUniverse();
  const QString uid = work->Record.Project.UniverseUId();
  const auto find = [&](const QString& each) { return orNothingAsync(InvokeAsync(findUniverse, each)); };
  const auto own = uid == nowhere->UId() ? nowhere : co_await find(uid);
  const bool isOnThisComputer = work->Place && work->Place->Store == ProjectStore::Local;
  auto universe = own;
  if (!own && isOnThisComputer)  // Its location lists it also while that is away.
    universe = co_await find(IvraUri::MakeUId(uid.section(u'/', 0, 1), StorageNames::EmptyUniverseFolder));
  if (!universe) universe = nowhere;
  const bool isOurs = kept && kept->Folder == work->Folder;
  const auto session = std::make_shared<Session>(work->Folder);
  const auto [file, isOutdated, latest] = co_await orNothingAsync(rejoinAsync(*work, isOurs, universe, session));
  if (latest) {
    co_await session->EndAsync(/*keep=*/false);
    co_return latest;
  }
  session->PagesId = work->Record.Project.PagesId;
  session->Unloaded = {.Unclaimed = work->Record};
  session->Unloaded->Unclaimed->IsOutdated |= isOutdated;
  session->IsUnchanged = isOurs ? kept->IsUnchanged : work->Place && work->Place->HasAllWork;
  if (work->Place && !session->Place) session->IsUnchanged = false;  // It is the only one that has all that by now.
  _session = session;

  ProjectInfo project = DescribeProject(work->Record.Project, universe, file);
  project.IsCrashed = true;
  project.IsOutdated = session->Unloaded->Unclaimed->IsOutdated;
  const bool isNamed = !work->Place && own && !work->Record.Project.Name.isEmpty();  // Before its first save.
  project.IsNew = !file && (!isNamed || project.IsOutdated);
  co_return project;
}

}  // namespace Ivra::Core::UI
