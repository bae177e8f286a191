#include "Ivra.Platform/DesktopWindows.h"

#include "Ivra.Platform/Internal/X11.h"

namespace Ivra::Platform {
using namespace Internal;

bool DesktopArrangesWindows() {
  xcb_connection_t* const x = X11Connection();
  return !x || !XProperty(x, RootWindow(x), "_NET_SUPPORTING_WM_CHECK").isEmpty();
}

}  // namespace Ivra::Platform
