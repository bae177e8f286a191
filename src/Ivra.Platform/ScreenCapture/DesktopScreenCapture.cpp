/*
 * Asks the desktop portal first, and lists X11's screens and windows where there is no session bus
 * or the portal's call fails.
 */
#include "Ivra.Platform/ScreenCapture/IScreenCapture.h"
#include "Ivra.Platform/ScreenCapture/Internal/PortalScreenshot.h"
#include "Ivra.Platform/ScreenCapture/Internal/X11Items.h"

namespace Ivra::Platform {
namespace {

class DesktopScreenCapture final : public IScreenCapture {
 public:
  void FindItems(Answer answer) override {
    // Holds its own copy of the answer, as the portal's error comes after this method has
    // returned.
    const auto askX11 = [answer] { answer(Internal::FindX11Items()); };
    if (!QDBusConnection::sessionBus().isConnected()) return askX11();
    new Internal::PortalScreenshot(answer, askX11);
  }
};

}  // namespace

std::shared_ptr<IScreenCapture> CreateScreenCapture() { return std::make_shared<DesktopScreenCapture>(); }

}  // namespace Ivra::Platform
