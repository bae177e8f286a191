#include "Ivra.Platform/Internal/X11.h"

#include <QGuiApplication>
#include <cstring>

namespace Ivra::Platform::Internal {

xcb_connection_t* X11Connection() {
  const auto* application = qobject_cast<QGuiApplication*>(QCoreApplication::instance());
  const auto* x11 = application ? application->nativeInterface<QNativeInterface::QX11Application>() : nullptr;
  return x11 ? x11->connection() : nullptr;
}

xcb_window_t RootWindow(xcb_connection_t* x) { return xcb_setup_roots_iterator(xcb_get_setup(x)).data->root; }

xcb_window_t CreateUnseenWindow(xcb_connection_t* x) {
  const xcb_window_t window = xcb_generate_id(x);
  xcb_create_window(x, XCB_COPY_FROM_PARENT, window, RootWindow(x), -1, -1, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                    XCB_COPY_FROM_PARENT, 0, nullptr);
  return window;
}

xcb_atom_t XAtom(xcb_connection_t* x, const char* name) {
  const auto length = static_cast<uint16_t>(std::strlen(name));
  const XReply<xcb_intern_atom_reply_t> atom(
      xcb_intern_atom_reply(x, xcb_intern_atom(x, false, length, name), nullptr));
  return atom ? atom->atom : xcb_atom_t{XCB_ATOM_NONE};
}

QByteArray XProperty(xcb_connection_t* x, xcb_window_t window, const char* name) {
  constexpr uint32_t mostWords = 4096;
  const XReply<xcb_get_property_reply_t> value(xcb_get_property_reply(
      x, xcb_get_property(x, false, window, XAtom(x, name), XCB_ATOM_ANY, 0, mostWords), nullptr));
  if (!value) return {};
  return {static_cast<const char*>(xcb_get_property_value(value.get())), xcb_get_property_value_length(value.get())};
}

}  // namespace Ivra::Platform::Internal
