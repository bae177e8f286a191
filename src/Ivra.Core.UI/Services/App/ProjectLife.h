#pragma once
#include "Ivra.Core.UI/Services/ProjectService.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Sdk/Services/ISessionService.h"

namespace Ivra::Core::UI {

struct LastProjectInfo {
  QString UniverseUId;
  /// Empty for one that was never saved.
  QString ProjectUId;
};

/// The current project, from its opening to its closing:
///
///     app->OpenProject(co_await app->TryReadExternalPackageAsync(file));
///     co_await app->PrepareProjectAsync({progress, token});   // the loading page
///     app->OnProjectWorkspaceReady();                         // the project page
///     co_await app->CloseProjectAsync();                      // also after a preparation that failed
class ProjectLife : public std::enable_shared_from_this<ProjectLife> {
 public:
  ProjectLife();

  /// Null while none is open.
  const std::shared_ptr<Project>& CurrentProject() const { return _current; }
  /// Fails while none is open.
  std::shared_ptr<Project> RequireProject() const;
  /// The one that was opened or closed last.
  const LastProjectInfo& LastProject() const { return _last; }
  void ClearLastProject() { _last = {}; }
  /// The start page then begins at that universe's location, as after one of its projects.
  void SetLastUniverse(const QString& uid) { _last = {.UniverseUId = uid}; }
  /// Tells the log of user actions where the user is.
  void UpdateLoggingContext() const;

  // Finding and opening (Opening.cpp).

  /// Null or nothing where there is none, and a failure for a damaged project. See `UniverseService` for the paths.
  Task<std::shared_ptr<IUniverseInfo>> TryFindUniverseInfoAsync(QString path) const;
  Task<std::optional<ProjectInfo>> TryFindProjectInfoAsync(QString path) const;
  /// Fails for a file that is no package, or a damaged one.
  Task<ProjectInfo> TryReadExternalPackageAsync(std::shared_ptr<IIvraFile> file) const;

  /// Each makes it current, and closes none that was: the caller does, before.
  /// `data` is added to the project's own, which wins.
  void OpenProject(const ProjectInfo& project, JsonObject data = {});
  /// Without a universe it belongs to none.
  void OpenNewProject(std::shared_ptr<IUniverseInfo> universe = {});
  /// A new one, which in a kiosk is the one to which a reset returns.
  void OpenDefaultProject(std::shared_ptr<IUniverseInfo> universe);

  /// Brings back its items and its board, and starts the backups. After a failure it is still current.
  Task<> PrepareProjectAsync(ProjectPrepareInfo progress = {});
  /// Its board is on the screen: the other items are prepared, and soon it counts as safe to recover.
  void OnProjectWorkspaceReady(ItemProgressInfo progress = {});

  // Closing and coming back (Closing.cpp).

  /// Asks nothing. Cancels a preparation; without a project it only waits for a closing under way.
  Task<> CloseProjectAsync(UnsavedWork work = UnsavedWork::Discard);
  /// For an end that the system demands: the next start offers the project as it is now. It stays open. Never fails.
  Task<> KeepWorkAsync();
  /// The work that a crash has left behind, ready for `OpenProject`; or `chosen`. Never fails.
  Task<std::optional<ProjectInfo>> RecoverLastProjectAsync(std::optional<SetAsideWork> chosen = {});
  /// Closes the project and opens it again with its unsaved work, to be prepared. The audience stays, and what runs
  /// goes on. Where its universe is gone or the work cannot be written, it fails and the project stays open.
  Task<> RefreshUniverseAsync();

  // For the project page.
  void RequestCloseProject() const {
    if (_current) CloseProjectRequested.Raise();
  }
  void ShowBottomBar(BottomBarPanel panel) const { BottomBarPanelChangeRequested.Raise(panel); }
  Event<> CloseProjectRequested;
  Event<BottomBarPanel> BottomBarPanelChangeRequested;

  /// After a preparation has succeeded.
  Event<> ProjectOpened;
  Event<> ProjectClosed;

 private:
  static constexpr Logger logger{"AppService"};

  void open(ProjectDescription description, JsonObject data = {});
  void setCurrentProject(std::shared_ptr<Project> project);
  Task<> closeAsync(UnsavedWork work);
  void endSession() const;
  /// For what a package or a session names: a source's empty universe counts also while it has no folder.
  static Task<std::shared_ptr<IUniverseInfo>> findStoredUniverseAsync(QString uid);
  static Task<> settleUniverseAsync(std::shared_ptr<Project> project);
  void tellOfMissingContent(Project& project);
  void tell(const QString& message);
  void tellOfRecovered(Project& project, const QString& message, std::function<void()> forget = [] {});
  Task<std::optional<ProjectInfo>> recoverAsync(FindUniverse findUniverse, std::optional<SetAsideWork> chosen = {});

  std::shared_ptr<ISettings> _settings = Resolve<ISettings>();
  std::shared_ptr<AppStorageService> _storage = Resolve<AppStorageService>();
  std::shared_ptr<ProjectService> _projects = Resolve<ProjectService>();
  std::shared_ptr<Project> _current;
  JsonObject _givenData;
  LastProjectInfo _last;
  Subscriptions _notices;
  Subscription _followingSettings;
};

}  // namespace Ivra::Core::UI
