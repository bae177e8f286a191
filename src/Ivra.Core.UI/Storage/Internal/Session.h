#pragma once

#include "Ivra.Core.UI/Storage/Internal/SessionFolder.h"
#include "Ivra.Core.UI/Storage/Internal/SharedFileCopies.h"
#include "Ivra.Core.UI/Storage/Package/ProjectStateData.h"
#include "Ivra.Framework/Core/Subscription.h"

namespace Ivra::Core::UI {

/// Stored work that the open project does not hold yet, or only part of it: a backup now would destroy the rest.
struct UnloadedWork {
  /// What preparing has read already.
  std::optional<ProjectStateData> State;
  /// Of recovered work, the safe record: its user has not had the chance to keep or to throw it away.
  std::optional<SessionRecord> Unclaimed;
  /// It cannot be loaded, and would fail again at every start.
  bool IsUnusable = false;
};

/// The home thread's side of a session. Its owner runs one of its tasks at a time.
class Session : public std::enable_shared_from_this<Session> {
 public:
  explicit Session(std::shared_ptr<SessionFolder> folder)
      : Folder(std::move(folder)), Copies(std::make_shared<SharedFileCopies>(Folder->Path() / "copies")) {}

  const std::shared_ptr<SessionFolder> Folder;
  const std::shared_ptr<SharedFileCopies> Copies;
  /// Empty for one that has only been offered.
  std::weak_ptr<Project> Owner;
  std::optional<UnloadedWork> Unloaded;
  /// As the package or the recovered session names it.
  QString PagesId;
  /// Of the package that its work belongs to, also while nobody can reach that. Nothing for a project that was never
  /// saved.
  std::optional<PackagePlace> Place;
  /// Its state has nothing unsaved but the history, which only sessions hold.
  bool IsUnchanged = false;
  /// Of its owner's imports.
  Subscriptions ImportsHeard;

  /// A list of them is about to be written.
  bool IsRememberingImports = false;
  /// How many states it has taken. Those that its disk refuses don't count.
  int States = 0;

  bool IsSafe() const { return _isSafe; }
  bool IsUnclaimed() const { return Unloaded && Unloaded->Unclaimed; }
  bool IsInUse() const;

  /// Both also record where the project's package is.
  Task<> WriteRecordAsync(const Project& project, SessionRecord record);
  Task<> WriteStateAsync(const Project& project, std::shared_ptr<const ProjectStateData> state);

  /// For a save that it could not follow: recovered now, it would undo that save. It counts for nothing until the next
  /// state is written.
  Task<> InvalidateAsync();
  /// Which of the project's imports are in no save of it.
  Task<> WriteUnsavedImportsAsync(const Project& project);

  /// Begins to copy the project's files that somebody else could delete.
  void KeepSharedFiles(const Project& project) const;

  /// Deletes it, unless it is unclaimed or to be kept: then it waits for the next start, or is set aside. Never fails.
  Task<> EndAsync(bool keep);

 private:
  /// `Place`, which learns here whether all is saved. It is written before the state: a crash in between must not take
  /// work for saved.
  const std::optional<PackagePlace>& placeOf(const Project& project);
  /// So that the files which the state names survive a power cut. Their disk may fail, or never answer, and the state
  /// is worth keeping all the same.
  Task<> flushImportsAsync(std::vector<FilePath> folders);

  Task<> _flushing = CompletedTask();
  std::shared_ptr<QHash<FilePath, qint64>> _flushed = std::make_shared<QHash<FilePath, qint64>>();
  bool _isSafe = false;
  bool _isInvalid = false;
};

}  // namespace Ivra::Core::UI
