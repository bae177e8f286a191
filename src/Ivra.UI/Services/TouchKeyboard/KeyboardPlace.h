#pragma once
#include <QRectF>
#include <span>

namespace Ivra::UI {

/// Where a keyboard of that size stands near what is typed on, and covers none of it: below if there is room, else
/// above or beside it. `fields` goes from the most that should stay free, an item say, down to the line with the
/// caret; the first that leaves room counts. A keyboard stays at `current` while that is near the first, and not in the
/// way.
QPointF PlaceKeyboard(std::span<const QRectF> fields, QSizeF keyboard, QSizeF window,
                      std::optional<QPointF> current = std::nullopt);

}  // namespace Ivra::UI
