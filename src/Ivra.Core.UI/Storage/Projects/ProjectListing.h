#pragma once

#include <stop_token>

#include "Ivra.Sdk/Universes/IProjectFileInfo.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"

// The projects that are stored for a universe, as `IUniverseInfo` and `IProjectFileInfo` tell of them.
namespace Ivra::Core::UI {

/// The local ones, then those in the universe's folder. `anySource` adds the local ones of its namesakes in other
/// sources. Opens no package. A search that is stopped finds nothing.
Task<std::vector<std::shared_ptr<IProjectFileInfo>>> GetProjectFilesInfoAsync(std::shared_ptr<IUniverseInfo> universe,
                                                                              bool anySource,
                                                                              std::stop_token token = {});
/// The project whose folder has that name, or else the one that is called so; null where there is none.
/// `maxNameLength` is where the names of folders are cut.
Task<std::shared_ptr<IProjectFileInfo>> FindProjectFileInfoAsync(std::shared_ptr<IUniverseInfo> universe,
                                                                 QString relativeId, int maxNameLength,
                                                                 std::stop_token token = {});
/// What the package says of its project. Fails for a damaged one.
Task<ProjectInfo> ReadProjectInfoAsync(std::shared_ptr<IProjectFileInfo> file);
/// Deletes the package, with the project's own folder if it has one.
Task<> DeleteProjectAsync(std::shared_ptr<IProjectFileInfo> file);

}  // namespace Ivra::Core::UI
