#include "Ivra.Platform/DesktopWindows.h"

#include <qpa/qplatformnativeinterface.h>
#include <qpa/qplatformwindow.h>
#include <qpa/qwindowsysteminterface.h>
#include <QGuiApplication>
#include <QWindow>
#include <algorithm>

#include "Ivra.Platform/Internal/X11.h"

namespace Ivra::Platform {
namespace {

using namespace Internal;

/// In pieces of 20 bytes, the last of which ends with a zero.
void tellStartObservers(xcb_connection_t* x, const QByteArray& message) {
  const xcb_window_t root = RootWindow(x), sender = CreateUnseenWindow(x);
  xcb_client_message_event_t piece{.response_type = XCB_CLIENT_MESSAGE, .format = 8, .window = sender};
  piece.type = XAtom(x, "_NET_STARTUP_INFO_BEGIN");
  for (qsizetype sent = 0; sent <= message.size(); sent += sizeof piece.data.data8) {
    const QByteArray bytes = message.mid(sent, sizeof piece.data.data8);
    std::ranges::fill(piece.data.data8, 0);
    std::ranges::copy(bytes, piece.data.data8);
    xcb_send_event(x, false, root, XCB_EVENT_MASK_PROPERTY_CHANGE, reinterpret_cast<const char*>(&piece));
    piece.type = XAtom(x, "_NET_STARTUP_INFO");
  }
  xcb_destroy_window(x, sender);
  xcb_flush(x);
}

}  // namespace

bool DesktopArrangesWindows() {
  xcb_connection_t* const x = X11Connection();
  return !x || !XProperty(x, RootWindow(x), "_NET_SUPPORTING_WM_CHECK").isEmpty();
}

void BringToFront(QWindow& window) {
  window.setWindowStates(window.windowStates() & ~Qt::WindowMinimized);
  window.raise();
  window.requestActivate();
}

void TakeSizeAnew(QWindow& window) {
  if (window.handle()) QWindowSystemInterface::handleGeometryChange(&window, window.handle()->geometry());
}

QString TakeActivationToken() {
  QString token;
  for (const char* name : {"XDG_ACTIVATION_TOKEN", "DESKTOP_STARTUP_ID"}) {  // The second comes from older desktops.
    if (token.isEmpty()) token = qEnvironmentVariable(name);
    qunsetenv(name);
  }
  return token;
}

void UseActivationToken(const QString& token) {
  const bool isKnown = QGuiApplication::platformName().startsWith("wayland") && !token.isEmpty();
  if (isKnown) qputenv("XDG_ACTIVATION_TOKEN", token.toUtf8());  // Where Qt looks for it.
}

void AnnounceNoWindow() {
  xcb_connection_t* const x = X11Connection();
  if (!x) return;
  // Qt has taken it from the environment, and would answer with the first window.
  const auto* id =
      static_cast<const char*>(QGuiApplication::platformNativeInterface()->nativeResourceForIntegration("startupid"));
  if (id && *id) tellStartObservers(x, QByteArray("remove: ID=") + id);
}

}  // namespace Ivra::Platform
