#pragma once
#include "Ivra.Core.UI/Model/Project.h"

namespace Ivra::Core::UI {

/// Tells what only the author of the project's universe can mend, if this user can write there.
Task<> TellMistakesAsync(std::shared_ptr<Project> project);

}  // namespace Ivra::Core::UI
