#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Sdk/Project/IItemInstance.h"

namespace Ivra::UI {

/// What the user is offered to share. `Selection` is the favourites.
enum class ShareMode { Workspace, Selection, Instances, WorkspaceOrSelection };

namespace ShareDialog {

/// For the current project. The instance is for the mode `Instances`. Ends when the dialog has closed.
Task<> ShowAsync(ShareMode mode, std::shared_ptr<IItemInstance> instance = {});

}  // namespace ShareDialog
}  // namespace Ivra::UI
