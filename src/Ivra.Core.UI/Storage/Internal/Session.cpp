#include "Ivra.Core.UI/Storage/Internal/Session.h"

#include "Ivra.Core.UI/Model/HoldsWork.h"
#include "Ivra.Core.UI/Model/Import/ItemImportedSource.h"
#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.Core.UI/Storage/Internal/ProjectFolders.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Framework/Core/Async/HomeTurns.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IIvraFile.h"

namespace Ivra::Core::UI {
namespace {

using Framework::RunUrgently;
using ProjectFolders::File;

/// The session's first: the project's own may be away, and then the session has what it lacks.
std::vector<FilePath> importFoldersOf(const Project& project, const FilePath& session) {
  std::vector<FilePath> paths;
  for (const ItemImportSourceBase* source : project.ItemImportSources())
    paths.push_back(session / source->FolderName());
  for (const ItemImportSourceBase* source : project.ItemImportSources())
    if (const auto& folder = source->Origin().Folder; folder && folder->DiskPath())
      paths.push_back(*folder->DiskPath());
  return paths;
}

/// Each file once: `flushed` has their dates.
void flushFilesIn(const FilePath& folder, QHash<FilePath, qint64>& flushed) {
  try {
    if (!Disk::Exists(folder)) return;
    bool hasNews = false;
    for (const Disk::Entry& file : Disk::List(folder)) {
      if (flushed.value(file.Path, -1) == file.ModifiedMs) continue;
      Disk::Flush(file.Path);
      flushed.insert(file.Path, file.ModifiedMs);
      hasNews = true;
    }
    if (hasNews) Disk::Flush(folder);
  } catch (const IOException&) {
    ProjectFolders::logger.Error("Failed to flush the imported files", std::current_exception());
  }
}

}  // namespace

bool Session::IsInUse() const {
  const auto owner = Owner.lock();
  return owner && !owner->IsClosed();
}

const std::optional<PackagePlace>& Session::placeOf(const Project& project) {
  if (Unloaded) return Place;
  // While its universe is away, recovered work counts as unmodified.
  IsUnchanged = !project.ModifiedSinceLastSave() && (IsUnchanged || !project.IsCrashed());
  const bool isWorkClosed = project.Missing.HoldClosedWork || HistoryHoldsWork(project);
  if (Place) Place->HasAllWork = IsUnchanged && project.Missing.Files.empty() && !isWorkClosed;
  return Place;
}

Task<> Session::WriteRecordAsync(const Project& project, SessionRecord record) {
  const auto self = shared_from_this();
  if (_isInvalid) co_return;
  if (!record.Unsafe) co_await flushImportsAsync(importFoldersOf(project, Folder->Path()));
  co_await RunUrgently([folder = Folder, place = placeOf(project), record] {
    folder->WritePlace(place);
    folder->WriteRecord(record);
  });
  _isSafe = !record.Unsafe;
}

Task<> Session::WriteStateAsync(const Project& project, std::shared_ptr<const ProjectStateData> state) {
  const auto self = shared_from_this();
  std::optional<SessionRecord> newRecord;  // It may count again.
  if (_isInvalid) newRecord = SessionRecord::Of(project);
  const std::optional<PackagePlace> place = placeOf(project);  // As of now, like the state.
  co_await flushImportsAsync(importFoldersOf(project, Folder->Path()));
  co_await RunUrgently([folder = Folder, place, state, newRecord] {
    folder->WritePlace(place);
    folder->WriteState(state->Print());
    if (newRecord) folder->WriteRecord(*newRecord);
  });
  _isInvalid = false;
  ++States;
}

Task<> Session::flushImportsAsync(std::vector<FilePath> folders) {
  if (!_flushing.IsDone()) co_return;
  _flushing = RunUrgently([folders, flushed = _flushed] {
    for (const FilePath& each : folders) flushFilesIn(each, *flushed);
  });
  const std::exception_ptr failure = co_await FailureOf(WithTimeout(_flushing, 2s, "The disk does not answer."));
  if (failure) ProjectFolders::logger.Warn("Going on before the imported files are flushed", failure);
}

Task<> Session::InvalidateAsync() {
  const auto self = shared_from_this();
  _isInvalid = true;
  co_await RunUrgently([folder = Folder] { folder->Invalidate(); });
}

Task<> Session::WriteUnsavedImportsAsync(const Project& project) {
  ImportsToUndo imports{.Interrupted = project.Missing.InterruptedImports};
  for (const ItemImportSourceBase* source : project.ItemImportSources()) {
    for (const auto& [file, takenFrom] : source->UnsavedFiles())
      if (const auto path = file->DiskPath())
        imports.Files.push_back({path->ToString(), takenFrom.value_or(FilePath()).ToString()});
    imports.Removed += source->RemovedFiles();
    for (const auto& item : source->ArrivingItems()) imports.Interrupted.append(item->Name());
  }
  imports.Interrupted.removeDuplicates();
  return RunUrgently([folder = Folder, imports] { folder->WriteUnsavedImports(imports); });
}

void Session::KeepSharedFiles(const Project& project) const {
  SharedFileCopies::Files files;
  for (const ItemImportSourceBase* source : project.ItemImportSources())
    for (const File& file : source->FilesInUse()) files[source->FolderName() + u'/' + file->Name()] = file;
  Safe::Forget("KeepSharedFiles", Copies->KeepAsync(files));
}

Task<> Session::EndAsync(bool keep) {
  const auto folder = Folder;
  Copies->Stop();
  if (IsUnclaimed() && Unloaded->IsUnusable) {
    co_await RunInBackground([folder] { folder->SetAside(); });
  } else if (IsUnclaimed()) {
    const auto makeSafeAgain = [folder, record = *Unloaded->Unclaimed] { folder->WriteRecord(record); };
    co_await Safe::Check(makeSafeAgain, "keepRecoveredProject").RunInBackgroundAsync();
  } else if (!keep) {
    co_await RunInBackground([folder] { folder->Invalidate(); });
    Safe::Forget("cleanCurrentProjectAsync", RunUrgently([folder] { folder->Delete(); }));
  }
}

}  // namespace Ivra::Core::UI
