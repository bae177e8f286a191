#pragma once
#include "Ivra.Platform/ScreenCapture/IScreenCapture.h"

namespace Ivra::Platform::Internal {

/// The displays, then the windows that the window manager lists and shows. Empty on any other window system.
std::vector<GraphicsCaptureItem> FindX11Items();

}  // namespace Ivra::Platform::Internal
