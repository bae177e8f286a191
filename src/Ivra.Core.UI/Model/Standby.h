#pragma once
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::Core {
class ResourceService;
}

/// The videos that play while nobody uses the board. Their instances belong to no project, and are never saved.
namespace Ivra::Core::UI::Standby {

/// The one standby video among these side files; without one, the files of the standby folder.
std::vector<std::shared_ptr<Resource>> FindMedia(const MetadataContainer& metadata);

/// Prepared, and named "standby_0", "standby_1"… What no media kind plays is left out.
Task<WorkspaceItemInstances> CreateInstancesAsync(std::vector<std::shared_ptr<Resource>> media,
                                                  std::shared_ptr<const ResourceService> resources,
                                                  ItemProgressInfo progress);

}  // namespace Ivra::Core::UI::Standby
