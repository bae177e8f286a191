#pragma once
#include "Ivra.Core.UI/Services/App/Saving.h"

namespace Ivra::UI::SaveDialog {

/// Asks for the current project's name and place. Nothing where the user cancels.
/// `warnRecycleBin` adds a word on closed items that somebody has written on. A `name` is proposed in place of its own.
Task<std::optional<ProjectSaveOptions>> ShowDialogAsync(bool warnRecycleBin, QString name = {});

ProjectStore StoreOfSettings();

}  // namespace Ivra::UI::SaveDialog
