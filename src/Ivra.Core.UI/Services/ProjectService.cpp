#include "Ivra.Core.UI/Services/ProjectService.h"

#include <QScopeGuard>

#include "Ivra.Core.UI/Model/PendingInput.h"
#include "Ivra.Framework/Core/Async/HomeTurns.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/INoticeService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Platform/Environment.h"

namespace Ivra::Core::UI {
namespace {

constexpr Logger logger{"ProjectService"};

/// False where the token has stopped meanwhile.
Task<bool> waitAsync(Milliseconds time, std::stop_token token) {
  co_await FailureOf(Delay(time, token));
  co_return !token.stop_requested();
}

/// Another value after each change. Ink counts its own until a backup serialises it.
std::pair<ProjectRevision, quint64> lastChangeOf(Project& project) {
  quint64 drawn = 0;
  for (const auto& instance : project.AllInstances())
    for (const auto& page : instance->Pages()) drawn += page->Annotation()->Revision();
  return {project.TakeRevision(), drawn};
}

/// Backs up in each pause of the work, for a desktop may end without a word, and now and then while it goes on. What
/// has failed leaves the project's marks, and is tried again after the longer time.
Task<> backUpUntilStoppedAsync(std::shared_ptr<AppStorageService> storage, std::shared_ptr<Project> project,
                               std::stop_token token) {
  logger.Debug("starting updater with commit frequency 00:00:08");
  bool isFailing = false;
  Subscription notice;
  Milliseconds waiting{};
  std::pair<ProjectRevision, quint64> seen;
  while (co_await waitAsync(ProjectService::PauseInWork, token)) {
    waiting = project->ModifiedSinceLastAutoBackup() ? waiting + ProjectService::PauseInWork : 0ms;
    if (waiting == 0ms) continue;
    const auto change = lastChangeOf(*project);
    const bool isPause = change == std::exchange(seen, change) && !isFailing;
    if (!isPause && waiting < ProjectService::CommitFrequency) continue;
    waiting = 0ms;
    const std::exception_ptr failure = co_await FailureOf(storage->WriteCurrentProjectStateAsync(project));
    if (failure && !isFailing) logger.Error("failed to write current state", failure);
    isFailing = failure != nullptr;
    if (!isFailing) notice = {};
    // Until somebody has closed it: who works beside the screen may look hours later.
    if (isFailing && !notice) notice = ShowNotice(Res::Format("ProjectService.BackupFails", MessageOf(failure)), [] {});
  }
  logger.Debug("stopping updater");
}

Task<> waitAndMarkAsSafeAsync(std::shared_ptr<AppStorageService> storage, std::shared_ptr<Project> project,
                              std::stop_token token) {
  // Without the mark no backup is ever offered: it too is tried until it holds.
  for (bool isFirstTry = true; co_await waitAsync(ProjectService::TimeUntilSafe, token); isFirstTry = false) {
    if (isFirstTry) logger.Info("Mark project as safe to restore");
    const std::exception_ptr failure = co_await FailureOf(storage->MarkCurrentProjectAsSafeAsync(project));
    if (!failure) co_return;
    if (isFirstTry) logger.Error("failed to mark the project as safe", failure);
  }
}

}  // namespace

/// One project, and all that runs for it: nothing of that can reach the next.
struct ProjectService::Opening : std::enable_shared_from_this<Opening> {
  enum Stage { Created, HasSession, Restored, Prepared };

  explicit Opening(std::shared_ptr<UI::Project> project) : Project(std::move(project)) {}

  Task<> RunAsync(std::stop_token token, std::function<Task<>(std::stop_token)> work) {
    const auto self = shared_from_this();
    co_await Work.RunAsync({.CancellationToken = token},
                           [&](ItemProgressInfo run) { return work(run.CancellationToken); });
  }

  std::shared_ptr<UI::Project> Project;
  Stage Reached = Created;
  RunningWork Work;
};

ProjectService::~ProjectService() {
  if (_opening) _opening->Work.Stop();
}

void ProjectService::RegisterProjectService(std::shared_ptr<const Sdk::ProjectServicePluginInfo> info) {
  logger.Debug("Register project extension " + info->Id + ' ');
  _serviceInfos.push_back(std::move(info));
}

Task<> ProjectService::PrepareProjectAsync(std::shared_ptr<Project> project, ProjectPrepareInfo progress,
                                           JsonObject data) {
  const auto self = shared_from_this();
  if (_opening && _opening->Project == project) throw InvalidOperationException("A project is prepared only once.");
  const auto opening = std::make_shared<Opening>(project);
  if (const auto replaced = std::exchange(_opening, opening)) replaced->Work.Stop();

  co_await opening->RunAsync(progress.CancellationToken, [&](std::stop_token token) {
    return prepareAsync(opening, {progress.Sink, token}, data);
  });
}

Task<> ProjectService::prepareAsync(std::shared_ptr<Opening> opening, ProjectPrepareInfo progress, JsonObject data) {
  const std::shared_ptr<Project> project = opening->Project;
  const std::stop_token token = progress.CancellationToken;

  co_await WhenClosedAsync();  // Or the project before would clear this one's session.
  progress.OnProgress(Res::Get("ProjectService.PreparingProject"));
  co_await _storage->PrepareCurrentProjectAsync(project, token);
  opening->Reached = Opening::HasSession;
  ThrowIfStopped(token);

  co_await project->InitializeAsync(progress.ForItems());
  ThrowIfStopped(token);
  if (!Res::SetCurrentCulture(project->UniverseMetadata().GetValue<QString>("culture"))) Res::ResetCurrentCulture();
  auto unlessOpened = qScopeGuard(Res::ResetCurrentCulture);
  co_await _storage->LoadCurrentProjectStateAsync(project, progress.ForItems());
  project->Data().Merge(MetadataContainer(data), /*override=*/false);
  opening->Reached = Opening::Restored;
  ThrowIfStopped(token);

  progress.OnProgress(Res::Get("ProjectService.PreparingWorkspace"));
  co_await project->PrepareWorkspaceAsync(progress.ForItems());
  ThrowIfStopped(token);

  enterProjectServices(*project);
  // What waits counts as unsaved only once somebody goes on with it. Files that are back from a drive are part of no
  // save.
  if (project->IsCrashed() ? !project->AwaitsUniverse() : project->Missing.AreFilesBack)
    project->MarkModified();
  else
    project->MarkUnmodified();
  opening->Reached = Opening::Prepared;
  unlessOpened.dismiss();
  logger.Info("Project prepared.");
  {
    const Framework::UrgentScope keepingItsTime;
    Safe::Forget("startUpdater", opening->RunAsync({}, std::bind_front(backUpUntilStoppedAsync, _storage, project)));
  }
  progress.OnProgress(Res::Get("ProjectService.Ready"));
}

void ProjectService::enterProjectServices(Project& project) const {
  for (const auto& info : _serviceInfos) {
    try {
      auto service = info->CreateService();
      logger.Info("Initialize project extension " + info->Name);
      project.AddProjectService(std::move(service));
    } catch (const std::exception&) {
      logger.Error("Project extension " + info->Id + " initialization failed", std::current_exception());
    }
  }
}

void ProjectService::MarkProjectAsSafeLater(const std::shared_ptr<Project>& project, std::stop_token token) {
  if (!_opening || _opening->Project != project) return;
  Safe::Forget("waitAndMarkProjectAsSafe",
               _opening->RunAsync(std::move(token), std::bind_front(waitAndMarkAsSafeAsync, _storage, project)));
}

Task<> ProjectService::KeepWorkAsync(std::shared_ptr<Project> project) {
  const bool isUnpacking = _opening && _opening->Project == project && _opening->Reached == Opening::Created;
  if (isUnpacking && !project->IsCrashed()) co_return;
  StorePendingInput(*project);
  if (const auto failure = co_await FailureOf(_storage->WriteCurrentProjectStateAsync(project)))
    logger.Error("failed to write current state", failure);
  if (const auto failure = co_await FailureOf(_storage->MarkCurrentProjectAsSafeAsync(project)))
    logger.Error("failed to mark the project as safe", failure);
}

Task<> ProjectService::CloseProjectAsync(std::shared_ptr<Project> project, UnsavedWork work) {
  const bool isOurs = _opening && _opening->Project == project;
  return _closing = closeAsync(isOurs ? std::exchange(_opening, {}) : std::make_shared<Opening>(project), work);
}

Task<> ProjectService::WhenClosedAsync() { co_await FailureOf(_closing); }

Task<> ProjectService::StopAsync() {
  const auto self = shared_from_this();
  const auto opening = _opening;
  co_await WhenAll({opening ? opening->Work.StopAsync() : CompletedTask(), WhenClosedAsync()});
  if (opening) co_await opening->Project->CloseAsync(UnsavedImports::Keep);
  if (Platform::Environment::IsSharedComputer()) co_await FailureOf(_storage->ClearTemporaryFolderAsync());
}

Task<> ProjectService::closeAsync(std::shared_ptr<Opening> opening, UnsavedWork work) {
  const auto self = shared_from_this();
  const std::shared_ptr<Project> project = opening->Project;
  co_await WhenAll({opening->Work.StopAsync(), WhenClosedAsync()});

  const bool isUnseenRecovery = project->IsCrashed() && opening->Reached == Opening::Restored;
  if (opening->Reached >= Opening::Restored && (work == UnsavedWork::Keep || isUnseenRecovery)) {
    // Whatever fails here, the session stays with what it has.
    co_await KeepWorkAsync(project);
    co_await project->CloseAsync(UnsavedImports::Keep);
  } else {
    co_await project->CloseAsync(UnsavedImports::Discard);
    if (opening->Reached >= Opening::HasSession) co_await _storage->ClearCurrentProjectAsync();
  }
}

}  // namespace Ivra::Core::UI
