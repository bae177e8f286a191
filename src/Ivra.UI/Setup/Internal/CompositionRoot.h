#pragma once

namespace Ivra::UI::Setup {

/// Builds nothing. A service that is registered already stays: that is how a test puts in its stand-ins.
void RegisterServices();

}  // namespace Ivra::UI::Setup
