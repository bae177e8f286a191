#pragma once
#include "Ivra.Core.UI/Model/Import/ItemImportedSource.h"
#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.Core.UI/Storage/Universes/UniverseSource.h"
#include "Ivra.Sdk/Universes/IProjectFileInfo.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"
#include "Ivra.Sdk/Universes/IUniverseSource.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {

/// A real project without a window, on folders of its own. It is closed with this object.
///
///     OpenProject project;
///     project.Register<DicePlugin>();
///     project.Write("red.dice/_meta.json", R"({"faces": 8})");
///     project.Open();
///     const auto dice = project.Show("red.dice");
///
/// It registers a `ResourceService`, and installs a `FakeUI`, where the test has none of its own yet.
class OpenProject {
 public:
  OpenProject();
  ~OpenProject();

  /// Holds "source/universe", "session", and what `Save` makes.
  TempFolder Files;
  std::shared_ptr<UniverseSourceBase> Source;
  /// What the next `Open` uses.
  ProjectDescription Description;
  ProjectSettings Settings;

  template <class Plugin>
  void Register() {
    Register(Sdk::DescribePlugin<Plugin>());
  }
  void Register(std::shared_ptr<const Sdk::ItemExtensionInfo> kind);
  /// A file of the universe, before it is opened.
  FilePath Write(const QString& path, const QByteArray& contents = {}) const;

  /// Closes what is open; then creates, initialises and prepares a project, which counts as unmodified.
  void Open();
  /// The first half of that, after which a test may restore instances.
  void Initialize();
  void Close();

  /// Opens it if need be.
  const std::shared_ptr<Project>& Get();
  Project* operator->() { return Get().get(); }

  /// An item of the universe, by its path. Throws where there is none.
  std::shared_ptr<Core::Item> Find(const QString& path);
  /// An item of that kind that has no file.
  static std::shared_ptr<Core::Item> MakeItem(std::shared_ptr<const Sdk::ItemExtensionInfo> kind,
                                              JsonObject metadata = {});
  /// A new instance on the board, prepared.
  std::shared_ptr<WorkspaceItemInstance> Show(const std::shared_ptr<Core::Item>& item, JsonObject data = {});
  std::shared_ptr<WorkspaceItemInstance> Show(const QString& path, JsonObject data = {}) {
    return Show(Find(path), std::move(data));
  }

  /// Goes through a save into that folder of `Files`, with the imported files but without a package.
  /// `meanwhile` runs while the package would be written.
  void Save(const QString& folder = "saved", const std::function<void()>& meanwhile = {});

 private:
  std::shared_ptr<Project> _project;
};

}  // namespace Ivra::Testing
