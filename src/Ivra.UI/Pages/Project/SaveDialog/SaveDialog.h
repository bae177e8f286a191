#pragma once
#include "Ivra.Core.UI/Services/App/Saving.h"

namespace Ivra::UI::SaveDialog {

/// Asks for the current project's name and place. Nothing where the user cancels.
/// `warnRecycleBin` adds a word on closed items that somebody has written on. A `name` is proposed in place of its own.
Task<std::optional<ProjectSaveOptions>> ShowDialogAsync(bool warnRecycleBin, QString name = {});

/// How long a look at the universe's projects may keep somebody who wants to go on. A disk that answers may have
/// hundreds of them, and a cloud has several questions to answer. Nobody waits long for a disk that has fallen silent.
Task<Milliseconds> PatienceWithAsync(std::shared_ptr<IUniverseInfo> universe);

ProjectStore StoreOfSettings();

}  // namespace Ivra::UI::SaveDialog
