#pragma once

#include "Ivra.Core.UI/Model/Import/ItemImportedSource.h"
#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.Core.UI/Storage/AppStorageService.h"
#include "Ivra.Core.UI/Storage/Projects/ProjectFileInfo.h"
#include "Ivra.Core.UI/Storage/Universes/UniverseSource.h"
#include "Support/CleanUp.h"
#include "Support/TempFolder.h"

namespace Ivra::Testing {

/// The real storage service over one source with the universe "Sales", which holds "a.doc" and "b.doc".
/// It takes a project through opening and closing as the application does.
class StoredProjects {
 public:
  /// Of the plug-in items that `ShowPaper` makes.
  static constexpr auto PaperKind = "Test.Paper";

  StoredProjects();
  ~StoredProjects() {
    CleanUp([this] { Close(); });
  }

  /// Holds "source/Sales" and "installed".
  TempFolder Files;
  StorageSettings Settings;
  ProjectSettings OpenWith;
  std::shared_ptr<UniverseSourceBase> Source;
  std::shared_ptr<IUniverseInfo> Universe;
  std::shared_ptr<AppStorageService> Storage;
  /// Null while none is open.
  std::shared_ptr<Project> Current;

  /// Each closes what is open, and leaves the session unsafe.
  void OpenNew() { Open({.Universe = Universe, .IsNew = true}); }
  void Open(const ProjectInfo& project);
  void Open(const std::shared_ptr<IProjectFileInfo>& file);
  void Close();

  std::shared_ptr<WorkspaceItemInstance> Show(const QString& path, JsonObject data = {});
  std::shared_ptr<WorkspaceItemInstance> ShowPaper(JsonObject data = {});
  /// A file with that content, also put on the board.
  void Import(const QString& name, const QByteArray& contents);
  void Capture(const QByteArray& contents);

  std::shared_ptr<IProjectFileInfo> SaveAs(const QString& name, ProjectStore store = ProjectStore::Universe);
  std::shared_ptr<IProjectFileInfo> Save();
  /// Marks the session safe, and writes the state.
  void BackUp();
  /// The program is gone without having closed anything, and a new one has started.
  void Crash();
  std::optional<ProjectInfo> Recover();

  FindUniverse Finder() const;
  ProjectInfo ReadExternal(const FilePath& package) const;
  std::vector<std::shared_ptr<IProjectFileInfo>> List() const;

 private:
  std::shared_ptr<AppStorageService> newStorage();
  void place(const std::shared_ptr<Item>& imported);
};

}  // namespace Ivra::Testing
