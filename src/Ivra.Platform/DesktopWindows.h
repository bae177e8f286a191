#pragma once
/// What the desktop does for the windows of this program.
namespace Ivra::Platform {

/// False on a bare X server, where a window keeps the place that the program gives it, and nobody maximises it.
bool DesktopArrangesWindows();

}  // namespace Ivra::Platform
