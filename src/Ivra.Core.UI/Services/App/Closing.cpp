// Closing the project, and the two ways back into its session: after a crash, and to see a universe's new content.
#include "Ivra.Core.UI/Model/PendingInput.h"
#include "Ivra.Core.UI/Services/App/ProjectLife.h"
#include "Ivra.Core.UI/Services/Settings/SettingsService.h"
#include "Ivra.Core.UI/Storage/Projects/ProjectFileInfo.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"
#include "Ivra.Platform/Clipboard.h"
#include "Ivra.Sdk/Activities/ICoreActivitiesService.h"
#include "Ivra.Sdk/Universes/ICloudUniverseSource.h"

namespace Ivra::Core::UI {
namespace {

/// The universe as its source has it now. Fails where it is gone.
Task<std::shared_ptr<IUniverseInfo>> lookAgainAsync(std::shared_ptr<IUniverseInfo> universe) {
  // A library that is read from its copy alone. What has not arrived in time is fetched when somebody shows it.
  if (const auto cloud = std::dynamic_pointer_cast<ICloudUniverseSource>(universe->Source()))
    co_await FailureOf(
        WithTimeout(cloud->StartOrAttachBackgroundUpdateAsync(SourceCacheUpdateMode::FullUpdate), 10s, {}));
  if (const auto source = universe->Source()) co_await source->ReadMetadataAsync();  // The next opening needs it too.
  if (!universe->StorageFolder()) co_return universe;
  const auto found = co_await universe->Source()->GetUniverseAsync(universe->Name());
  if (!found) throw Exception(Res::Format("AppService.UniverseIsGone", universe->FriendlyName()));
  if (const auto cloud = std::dynamic_pointer_cast<IIvraCloudFolder>(found->StorageFolder())) {
    cloud->InvalidateChildren();
    cloud->SetCacheStrategy(CloudFolderCacheStrategy::PreferCloud);
  }
  co_return found;
}

}  // namespace

Task<> ProjectLife::CloseProjectAsync(UnsavedWork work) {
  endSession();
  return closeAsync(work);
}

/// With the audience.
void ProjectLife::endSession() const {
  if (const auto activities = TryResolve<Sdk::ICoreActivitiesService>()) activities->OnProjectClosing(_current);
}

Task<> ProjectLife::closeAsync(UnsavedWork work) {
  const auto self = shared_from_this();
  const std::shared_ptr<Project> project = _current;
  setCurrentProject(nullptr);
  _notices.Clear();
  UpdateLoggingContext();

  co_await (project ? _projects->CloseProjectAsync(project, work) : _projects->WhenClosedAsync());
  if (project) ProjectClosed.Raise();
  const bool isForVisitors = project && (project->IsKiosk || _settings->IsSharedMode());
  if (isForVisitors && work == UnsavedWork::Discard)  // Or the next one to come would paste it.
    Resolve<Platform::Clipboard>()->Clear();

  if (_current) co_return;  // The next one has come meanwhile.
  Res::ResetCurrentCulture();
  const auto ui = Resolve<IUIService>();
  ui->UpdateShellBackgroundImage(ui->AppBackground(), Theme::Default());
}

Task<> ProjectLife::KeepWorkAsync() {
  const auto self = shared_from_this();
  if (_current) co_await _projects->KeepWorkAsync(_current);
}

Task<std::optional<ProjectInfo>> ProjectLife::RecoverLastProjectAsync(std::optional<SetAsideWork> chosen) {
  const auto recovery = recoverAsync(findStoredUniverseAsync, chosen);
  const std::exception_ptr failure = co_await FailureOf(recovery);
  if (!failure) co_return recovery.Result();
  logger.Warn("An error occured while recovering last project.", failure);  // Its session waits for the next start.
  co_return std::nullopt;
}

Task<std::optional<ProjectInfo>> ProjectLife::recoverAsync(FindUniverse findUniverse,
                                                           std::optional<SetAsideWork> chosen) {
  const auto self = shared_from_this();
  co_await _projects->WhenClosedAsync();
  const std::optional<ProjectInfo> project = co_await _storage->RecoverLastProjectAsync(findUniverse, chosen);
  if (const auto source = project ? project->Universe->Source() : nullptr;
      source && source->Origin() != UniverseOrigin::None)
    Resolve<SettingsService>()->SetCurrentSource((co_await source->ReadSettingsAsync()).get(), {source->UId()});
  co_return project;
}

Task<> ProjectLife::RefreshUniverseAsync() {
  const auto self = shared_from_this();
  const std::shared_ptr<Project> project = RequireProject();

  // All that may fail comes while the board is still there.
  const std::shared_ptr<IUniverseInfo> universe = co_await lookAgainAsync(project->UniverseInfo());
  co_await _storage->WriteCurrentProjectStateAsync(project);
  co_await _storage->MarkCurrentProjectAsSafeAsync(project);
  if (_current != project) throw OperationCanceledException();

  auto unlessReopened = qScopeGuard([this] { endSession(); });
  StoreRuns(*project);
  const bool keepsWork = !project->IsKiosk;  // Or the next visitor would read what the last one has answered.
  co_await closeAsync(keepsWork ? UnsavedWork::Keep : UnsavedWork::Discard);
  std::optional<ProjectInfo> kept;
  if (keepsWork) kept = co_await recoverAsync([universe](auto) { return TaskFromResult(universe); });
  ProjectDescription description = kept ? ToDescription(*kept) : ProjectDescription{.Universe = universe};
  description.IsKioskDefault = project->IsKioskDefault();
  open(std::move(description));
  unlessReopened.dismiss();
}

}  // namespace Ivra::Core::UI
