#include "Ivra.Platform/ScreenSaver.h"

#include <QDBusConnection>
#include <QTimer>

#include "Ivra.Platform/Internal/Portal.h"
#include "Ivra.Platform/Internal/X11.h"
#include "Ivra.Platform/Processes/HandOver.h"

namespace Ivra::Platform {
namespace {

using namespace Internal;

/// Asks the portal and, on X11, the helper of older desktops: some portals say yes with nobody behind them who does it.
/// Both give the screen back when this process ends.
class Suspension {
 public:
  Suspension() {
    constexpr uint whileIdle = 8;
    QDBusMessage call = PortalRequest::Call("Inhibit", "Inhibit");
    call << QString() << whileIdle << QVariantMap{{"handle_token", _request.Token}};
    QDBusConnection::sessionBus().send(call);

    xcb_connection_t* const x = X11Connection();
    if (!x) return;
    _window = CreateUnseenWindow(x);  // The helper goes by a window, and watches for its end.
    xcb_flush(x);
    HandOver("xdg-screensaver", {"suspend", "0x" + QString::number(_window, 16)}, [](bool) {});
  }

  ~Suspension() {
    QDBusConnection::sessionBus().send(
        QDBusMessage::createMethodCall(PortalService, _request.Path, "org.freedesktop.portal.Request", "Close"));
    xcb_connection_t* const x = X11Connection();
    if (!x) return;
    xcb_destroy_window(x, _window);
    xcb_flush(x);
  }

 private:
  const PortalRequest _request;
  xcb_window_t _window = XCB_WINDOW_NONE;
};

}  // namespace

std::shared_ptr<const void> ScreenSaver::Suspend() {
  std::shared_ptr<const void> suspension = _suspension.lock();
  if (suspension) return suspension;
  const auto endLater = [patience = _patience](Suspension* ended) {
    QTimer::singleShot(patience, [rest = std::shared_ptr<Suspension>(ended)] {});
  };
  suspension = std::shared_ptr<Suspension>(new Suspension, endLater);
  _suspension = suspension;
  return suspension;
}

}  // namespace Ivra::Platform
