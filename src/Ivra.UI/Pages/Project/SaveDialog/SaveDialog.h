#pragma once
#include "Ivra.Core.UI/Services/App/Saving.h"

namespace Ivra::UI::SaveDialog {

/// Asks for the current project's name and place. Nothing where the user cancels.
/// `warnRecycleBin` adds a word on closed items that somebody has written on. A `name` is proposed in place of its own.
Task<std::optional<ProjectSaveOptions>> ShowDialogAsync(bool warnRecycleBin, QString name = {});

/// How long a look at the universe's place may keep somebody who wants to go on. A disk answers at once, or has fallen
/// silent. A cloud has several questions to answer, and the look gives up by itself where the first stays unanswered.
Milliseconds PatienceWith(const IUniverseInfo& universe);

ProjectStore StoreOfSettings();

}  // namespace Ivra::UI::SaveDialog
