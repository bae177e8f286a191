/*
 * Lists the screens and the visible, titled windows of an X11 desktop. Each item carries a
 * function that takes the picture only when asked, so it shows the window or screen as it is then.
 * A window is read from the X server directly, and Qt's grab is used for screens and where that
 * read fails.
 */
#include "Ivra.Platform/ScreenCapture/Internal/X11Items.h"

#include <QGuiApplication>
#include <QPixmap>
#include <QPointer>
#include <QScreen>

#include "Ivra.Platform/Internal/X11.h"

namespace Ivra::Platform::Internal {
namespace {

std::vector<xcb_window_t> shownWindows(xcb_connection_t* x) {
  const QByteArray list = XProperty(x, RootWindow(x), "_NET_CLIENT_LIST");
  // Twelve bytes make three windows of four bytes each; an absent property makes none.
  std::vector<xcb_window_t> windows(list.size() / sizeof(xcb_window_t));
  std::copy_n(list.data(), windows.size() * sizeof(xcb_window_t), reinterpret_cast<char*>(windows.data()));
  std::erase_if(windows, [x](xcb_window_t window) {
    const XReply<xcb_get_window_attributes_reply_t> attributes(
        xcb_get_window_attributes_reply(x, xcb_get_window_attributes(x, window), nullptr));
    // A window that has closed since the list was read gives no reply, and is dropped as well.
    return !attributes || attributes->map_state != XCB_MAP_STATE_VIEWABLE;
  });
  return windows;
}

/// Qt would read the screen, with all that covers the window. Null where the server does not give it.
QImage pictureOf(xcb_connection_t* x, xcb_window_t window) {
  const XReply<xcb_get_geometry_reply_t> shape(xcb_get_geometry_reply(x, xcb_get_geometry(x, window), nullptr));
  if (!shape || (shape->depth != 24 && shape->depth != 32)) return {};
  const XReply<xcb_get_image_reply_t> image(xcb_get_image_reply(
      x, xcb_get_image(x, XCB_IMAGE_FORMAT_Z_PIXMAP, window, 0, 0, shape->width, shape->height, ~0u), nullptr));
  // The pixels must be four bytes each without padding: 800 by 600 takes 1,920,000 bytes. With any
  // other length QImage would misread the data, or read past its end.
  if (!image || xcb_get_image_data_length(image.get()) != qint64{4} * shape->width * shape->height) return {};
  // The first image only borrows the reply's memory, which is freed on return; the conversion
  // makes a copy that lasts.
  return QImage(xcb_get_image_data(image.get()), shape->width, shape->height, QImage::Format_RGB32)
      .convertToFormat(QImage::Format_RGB888);
}

/// Window 0 stands for the whole screen.
GraphicsCaptureItem itemFor(QString name, QPointer<QScreen> screen, xcb_connection_t* x = nullptr,
                            xcb_window_t window = 0) {
  return {std::move(name), [screen, x, window](const std::function<void(QImage)>& answer) {
            const QImage own = window ? pictureOf(x, window) : QImage();
            // The screen may have been unplugged since the item was made; the answer is then a
            // null picture, unless the window could be read.
            answer(own.isNull() && screen ? screen->grabWindow(window).toImage() : own);
          }};
}

}  // namespace

std::vector<GraphicsCaptureItem> FindX11Items() {
  xcb_connection_t* const x = X11Connection();
  // An empty list tells the caller that no pictures can be had.
  if (!x) return {};

  std::vector<GraphicsCaptureItem> items;
  for (QScreen* screen : QGuiApplication::screens()) items.push_back(itemFor(screen->name(), screen));
  for (const xcb_window_t window : shownWindows(x))
    if (const QByteArray title = XProperty(x, window, "_NET_WM_NAME"); !title.isEmpty())
      items.push_back(itemFor(QString::fromUtf8(title), QGuiApplication::primaryScreen(), x, window));
  return items;
}

}  // namespace Ivra::Platform::Internal
