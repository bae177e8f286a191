#include "Ivra.Platform/WindowPen.h"

#include <xcb/xcb_renderutil.h>
#include <cmath>
#include <numbers>

#include "Ivra.Platform/Internal/X11.h"

namespace Ivra::Platform {
namespace {

using namespace Internal;

xcb_render_color_t toX(const QColor& color) {
  const QRgba64 wide = color.rgba64().premultiplied();
  return {wide.red(), wide.green(), wide.blue(), wide.alpha()};
}

/// As a fan of triangles.
std::array<xcb_render_pointfix_t, 12> shapeOf(const WindowPen::Line& line) {
  const auto fixed = [](QPointF point) {
    return xcb_render_pointfix_t{static_cast<int32_t>(point.x() * 0x10000), static_cast<int32_t>(point.y() * 0x10000)};
  };
  std::array<xcb_render_pointfix_t, 12> fan{fixed(line.Way.center())};
  const double along = std::atan2(line.Way.dy(), line.Way.dx());
  for (size_t i = 0; i < 10; ++i) {
    const double angle = along + std::numbers::pi * (static_cast<double>(i % 5) / 4 - (i < 5 ? 0.5 : -0.5));
    const QPointF end = i < 5 ? line.Way.p2() : line.Way.p1();
    fan[i + 1] = fixed(end + QPointF(std::cos(angle), std::sin(angle)) * line.Width / 2);
  }
  fan.back() = fan[1];
  return fan;
}

}  // namespace

WindowPen::WindowPen(quintptr window) {
  xcb_connection_t* const x = X11Connection();
  if (!x || !xcb_get_extension_data(x, &xcb_render_id)->present) return;
  const xcb_render_query_pict_formats_reply_t* formats = xcb_render_util_query_formats(x);
  const auto drawable = static_cast<xcb_window_t>(window);
  const XReply<xcb_get_window_attributes_reply_t> look(
      xcb_get_window_attributes_reply(x, xcb_get_window_attributes(x, drawable), nullptr));
  const auto* format = formats && look ? xcb_render_util_find_visual_format(formats, look->visual) : nullptr;
  if (!format) return;
  _coverage = xcb_render_util_find_standard_format(formats, XCB_PICT_STANDARD_A_8)->id;
  _picture = xcb_generate_id(x);
  xcb_render_create_picture(x, _picture, drawable, format->format, 0, nullptr);  // Goes with the window.
}

void WindowPen::Draw(std::span<const Line> lines) const {
  if (!_picture || lines.empty()) return;
  xcb_connection_t* const x = X11Connection();
  for (const Line& line : lines) {
    const xcb_render_picture_t ink = xcb_generate_id(x);
    xcb_render_create_solid_fill(x, ink, toX(line.Color));
    const auto shape = shapeOf(line);
    xcb_render_tri_fan(x, XCB_RENDER_PICT_OP_OVER, ink, _picture, _coverage, 0, 0, shape.size(), shape.data());
    xcb_render_free_picture(x, ink);
  }
  xcb_flush(x);
}

}  // namespace Ivra::Platform
