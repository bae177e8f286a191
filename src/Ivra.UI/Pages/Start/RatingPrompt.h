#pragma once
#include "Ivra.Framework/Core/Async/Task.h"

namespace Ivra::UI {

/// Asks the user to rate the application, if the time has come and nothing else is being asked.
Task<> RequestRateAndReviewAppAsync();

}  // namespace Ivra::UI
