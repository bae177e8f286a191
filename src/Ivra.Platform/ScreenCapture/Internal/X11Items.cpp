#include "Ivra.Platform/ScreenCapture/Internal/X11Items.h"

#include <xcb/xcb.h>
#include <QGuiApplication>
#include <QPixmap>
#include <QPointer>
#include <QScreen>
#include <cstring>

namespace Ivra::Platform::Internal {
namespace {

template <class T>
using Reply = std::unique_ptr<T, decltype([](T* reply) { std::free(reply); })>;

QByteArray property(xcb_connection_t* x, xcb_window_t window, const char* name) {
  constexpr uint32_t mostWords = 4096;
  const Reply<xcb_intern_atom_reply_t> atom(
      xcb_intern_atom_reply(x, xcb_intern_atom(x, true, static_cast<uint16_t>(std::strlen(name)), name), nullptr));
  if (!atom || atom->atom == XCB_ATOM_NONE) return {};
  const Reply<xcb_get_property_reply_t> value(
      xcb_get_property_reply(x, xcb_get_property(x, false, window, atom->atom, XCB_ATOM_ANY, 0, mostWords), nullptr));
  if (!value) return {};
  return {static_cast<const char*>(xcb_get_property_value(value.get())), xcb_get_property_value_length(value.get())};
}

std::vector<xcb_window_t> shownWindows(xcb_connection_t* x) {
  const QByteArray list = property(x, xcb_setup_roots_iterator(xcb_get_setup(x)).data->root, "_NET_CLIENT_LIST");
  std::vector<xcb_window_t> windows(list.size() / sizeof(xcb_window_t));
  std::copy_n(list.data(), windows.size() * sizeof(xcb_window_t), reinterpret_cast<char*>(windows.data()));
  std::erase_if(windows, [x](xcb_window_t window) {
    const Reply<xcb_get_window_attributes_reply_t> attributes(
        xcb_get_window_attributes_reply(x, xcb_get_window_attributes(x, window), nullptr));
    return !attributes || attributes->map_state != XCB_MAP_STATE_VIEWABLE;
  });
  return windows;
}

/// Qt would read the screen, with all that covers the window. Null where the server does not give it.
QImage pictureOf(xcb_connection_t* x, xcb_window_t window) {
  const Reply<xcb_get_geometry_reply_t> shape(xcb_get_geometry_reply(x, xcb_get_geometry(x, window), nullptr));
  if (!shape || (shape->depth != 24 && shape->depth != 32)) return {};
  const Reply<xcb_get_image_reply_t> image(xcb_get_image_reply(
      x, xcb_get_image(x, XCB_IMAGE_FORMAT_Z_PIXMAP, window, 0, 0, shape->width, shape->height, ~0u), nullptr));
  if (!image || xcb_get_image_data_length(image.get()) != qint64{4} * shape->width * shape->height) return {};
  return QImage(xcb_get_image_data(image.get()), shape->width, shape->height, QImage::Format_RGB32)
      .convertToFormat(QImage::Format_RGB888);
}

/// Window 0 stands for the whole screen.
GraphicsCaptureItem itemFor(QString name, QPointer<QScreen> screen, xcb_connection_t* x = nullptr,
                            xcb_window_t window = 0) {
  return {std::move(name), [screen, x, window](const std::function<void(QImage)>& answer) {
            const QImage own = window ? pictureOf(x, window) : QImage();
            answer(own.isNull() && screen ? screen->grabWindow(window).toImage() : own);
          }};
}

}  // namespace

std::vector<GraphicsCaptureItem> FindX11Items() {
  const auto* application = qobject_cast<QGuiApplication*>(QCoreApplication::instance());
  const auto* x11 = application ? application->nativeInterface<QNativeInterface::QX11Application>() : nullptr;
  if (!x11) return {};

  std::vector<GraphicsCaptureItem> items;
  for (QScreen* screen : QGuiApplication::screens()) items.push_back(itemFor(screen->name(), screen));
  for (const xcb_window_t window : shownWindows(x11->connection()))
    if (const QByteArray title = property(x11->connection(), window, "_NET_WM_NAME"); !title.isEmpty())
      items.push_back(itemFor(QString::fromUtf8(title), QGuiApplication::primaryScreen(), x11->connection(), window));
  return items;
}

}  // namespace Ivra::Platform::Internal
