#include "Ivra.UI/Services/TouchKeyboard/KeyboardPlace.h"

#include <algorithm>

namespace Ivra::UI {
namespace {

constexpr double gap = 16;
constexpr double reach = 200;     // From what is typed on to the keyboard.
constexpr double newLines = 400;  // Below a text, or the keyboard would give way with each of them.

/// Keeps to the window's edges where the range is empty.
double within(double wanted, double length, double room) {
  return std::clamp(wanted, gap, std::max(gap, room - length - gap));
}

}  // namespace

QPointF PlaceKeyboard(std::span<const QRectF> fields, QSizeF keyboard, QSizeF window, std::optional<QPointF> current) {
  const QRectF screen = QRectF({}, window).adjusted(gap, gap, -gap, -gap);
  const bool mayStay =
      current && !fields.empty() && (QRectF(*current, keyboard) + (QMarginsF() + reach)).intersects(fields.front());
  const auto isFree = [&](QPointF place, const QRectF& field) {
    return screen.contains(QRectF(place, keyboard)) && !QRectF(place, keyboard).intersects(field);
  };
  for (const QRectF& whole : fields) {
    const QRectF field = whole & QRectF({}, window);
    const double x = within(field.center().x() - keyboard.width() / 2, keyboard.width(), window.width());
    const double y = within(field.center().y() - keyboard.height() / 2, keyboard.height(), window.height());
    if (mayStay && isFree(*current, field)) return *current;
    const double growth = &whole == &fields.front() ? 0 : newLines;
    const double below = within(field.bottom() + gap + growth, keyboard.height(), window.height());
    for (const QPointF place : {QPointF(x, below), QPointF(x, field.top() - gap - keyboard.height()),
                                QPointF(field.right() + gap, y), QPointF(field.left() - gap - keyboard.width(), y)})
      if (isFree(place, field)) return place;
  }
  return {within((window.width() - keyboard.width()) / 2, keyboard.width(), window.width()),
          within(window.height(), keyboard.height(), window.height())};
}

}  // namespace Ivra::UI
