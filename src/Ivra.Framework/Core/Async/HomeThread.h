#pragma once
#include <functional>

namespace Ivra::Framework {

/// The home thread is the application object's. Models, view-models, services and coroutines live there.
bool IsHomeThread();

/// Runs `action` from the home thread's event loop, after all that was posted before. Called from any thread.
/// A failure of the action is logged.
void PostHome(std::function<void()> action);

/// Whether something posted has yet to run.
bool HasPostedWork();

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::PostHome;
}
