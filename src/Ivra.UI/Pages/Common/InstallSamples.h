#pragma once
#include "Ivra.Framework/Core/Async/Task.h"

namespace Ivra::UI {

/// Under the loading indicator. A failure is shown to the user.
Task<> InstallSamplesAsync();

}  // namespace Ivra::UI
