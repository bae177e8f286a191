#pragma once
#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Core.UI/Services/Plugins/PluginService.h"
#include "Support/FakeDesktop.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {

/// A project that the application's real services open, on the universe "Universe" in the test's own documents.
///
///     ServedProject project;              // After a `RunningApp`, it uses that one's services.
///     project.Register<DicePlugin>();
///     project.Write("red.dice/_meta.json", R"({"faces": 8})");
///     project.Show("red.dice");
///     project.SaveAndReopen();
///
/// Alone, it starts the services without a window, with a `FakeUI` and the fakes of FakeDesktop.h. Stand-ins that
/// were registered before stay. The project is closed with this object.
class ServedProject {
 public:
  ServedProject();
  ServedProject(const ServedProject&) = delete;
  ~ServedProject();

  AppService& App() const { return *Resolve<AppService>(); }

  template <class Plugin>
  void Register() const {
    Resolve<PluginService>()->Register<Plugin>();
  }

  /// The universe's folder, and a file in it. "../_settings.json" is its source's.
  FilePath Folder() const;
  FilePath Write(const QString& path, const QByteArray& contents = {}) const;
  std::shared_ptr<IUniverseInfo> Universe() const;

  /// Each closes what is open, then opens and prepares: a new project of the universe, or a stored one.
  std::shared_ptr<Project> Open() const;
  std::shared_ptr<Project> Open(const ProjectInfo& stored) const;
  void Close() const;

  /// The current project; a new one if there is none.
  std::shared_ptr<Project> Get() const;
  Project* operator->() const { return Get().get(); }

  /// An item of the universe, by its path. Throws where there is none.
  std::shared_ptr<Core::Item> Find(const QString& path) const;
  /// A new instance on the board, prepared.
  std::shared_ptr<WorkspaceItemInstance> Show(const QString& path, JsonObject data = {}) const;

  /// In the universe: under that name the first time, then over its package.
  ProjectInfo Save(const QString& name = "Project") const;
  std::shared_ptr<Project> SaveAndReopen() const { return Open(Save()); }

  /// Ends all services without closing the project, as a kill does, and starts new ones. Not under a `RunningApp`.
  /// Plug-ins have to be registered again, and stand-ins by `install`.
  void Crash(const std::function<void()>& install = {}) const;
};

}  // namespace Ivra::Testing
