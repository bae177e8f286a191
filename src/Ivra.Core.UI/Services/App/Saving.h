#pragma once
#include "Ivra.Core.UI/Services/App/ProjectLife.h"

namespace Ivra::Core::UI {

/// Where a project goes at its first save, or when it is saved under another name.
struct ProjectSaveOptions {
  QString Name;
  /// For the store `Universe`: the project's universe is copied there if need be. Null leaves it in its own source.
  std::shared_ptr<IUniverseSource> Destination;
  ProjectStore Store = ProjectStore::Universe;
};

/// Saving and renaming. After a failure the project has the name, the file and the universe that it had.
class Saving {
 public:
  explicit Saving(const ProjectLife& life) : _life(life) {}

  /// See `AppStorageService`.
  Task<PackageNews> LookAtPackageAsync() const;
  /// Over its package; with options as a new project, in their store. Of several stores the lowest counts.
  /// `replaced` is the changed package that the user has agreed to replace, or null.
  Task<> SaveCurrentProjectAsync(ProjectStore store, std::optional<ProjectSaveOptions> options = {},
                                 UIProgress progress = {}, std::shared_ptr<IProjectFileInfo> replaced = {}) const;

  /// An open project follows with its name and its file, whichever of the two is called.
  Task<ProjectInfo> RenameProjectAsync(ProjectInfo stored, QString name) const;
  Task<ProjectInfo> RenameProjectAsync(std::shared_ptr<IProject> open, QString name) const;

 private:
  const ProjectLife& _life;
};

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::ProjectSaveOptions;
}
