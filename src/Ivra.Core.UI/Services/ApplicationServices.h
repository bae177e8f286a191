#pragma once

namespace Ivra::Core::UI {

/// Registers all services that work without a window, and builds none. One that is registered already stays.
void RegisterApplicationServices();

}  // namespace Ivra::Core::UI
