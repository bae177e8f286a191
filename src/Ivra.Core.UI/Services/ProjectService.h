#pragma once
#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.Core.UI/Storage/AppStorageService.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Sdk/Plugins/IProjectServicePlugin.h"

namespace Ivra::Core::UI {

/// What becomes of the work that closing finds unsaved. What is kept is offered by the next recovery.
enum class UnsavedWork { Discard, Keep };

/// Takes one project at a time from its package to a prepared workspace, keeps its backup fresh while it is open, and
/// closes it. For the `AppService`.
class ProjectService final : public std::enable_shared_from_this<ProjectService> {
 public:
  static constexpr Milliseconds CommitFrequency = 8s;
  /// A change that nothing follows for so long is backed up at once.
  static constexpr Milliseconds PauseInWork = 1s;
  /// A project that has been on the board for so long is not what kills the program.
  static constexpr Milliseconds TimeUntilSafe = 10s;

  using Dependencies = Needs<AppStorageService>;
  explicit ProjectService(std::shared_ptr<AppStorageService> storage) : _storage(std::move(storage)) {}
  ~ProjectService();

  void RegisterProjectService(std::shared_ptr<const Sdk::ProjectServicePluginInfo> info);

  /// Once for a project. Cancelled by the token, and by closing. `data` goes under the project's stored values.
  Task<> PrepareProjectAsync(std::shared_ptr<Project> project, ProjectPrepareInfo progress, JsonObject data = {});
  /// After `TimeUntilSafe`, unless it is closed before or the token stops.
  void MarkProjectAsSafeLater(const std::shared_ptr<Project>& project, std::stop_token token);

  /// Writes a last backup that the next start offers, with what people are typing. The project stays open, and failures
  /// are only logged. While its package is still being unpacked, there is nothing to keep.
  Task<> KeepWorkAsync(std::shared_ptr<Project> project);

  /// Ends what runs for it, and waits for that. Recovered work that the user has not seen yet is always kept.
  Task<> CloseProjectAsync(std::shared_ptr<Project> project, UnsavedWork work);
  /// Ends when no project is being closed. Never fails.
  Task<> WhenClosedAsync();
  /// For the end of the program: stops what runs for any project, and waits for that. What is open keeps its session.
  Task<> StopAsync();

 private:
  struct Opening;

  Task<> prepareAsync(std::shared_ptr<Opening> opening, ProjectPrepareInfo progress, JsonObject data);
  void enterProjectServices(Project& project) const;
  Task<> closeAsync(std::shared_ptr<Opening> opening, UnsavedWork work);

  std::shared_ptr<AppStorageService> _storage;
  std::vector<std::shared_ptr<const Sdk::ProjectServicePluginInfo>> _serviceInfos;
  std::shared_ptr<Opening> _opening;
  Task<> _closing = CompletedTask();
};

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::ProjectService, Core::UI::UnsavedWork;
}
