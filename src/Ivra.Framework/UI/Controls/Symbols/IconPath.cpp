#include "Ivra.Framework/UI/Controls/Symbols/IconPath.h"

#include "Ivra.Framework/Imaging/PathData.h"

namespace Ivra::Framework::UI {

IconPath::IconPath(QQuickItem* parent) : PaintedShape(parent) {
  connect(this, &IconPath::changed, this, [this] { update(); });
}

QPainterPath IconPath::Outline() const {
  constexpr QRectF grid(0, 0, 24, 24);
  const QPainterPath path = ReadPathData(_pathString).value_or(QPainterPath());
  const QRectF bounds = path.boundingRect();
  if (bounds.isEmpty()) return {};
  const QRectF shown = _stretch || !grid.adjusted(-1, -1, 1, 1).contains(bounds) ? bounds : grid;
  const double factor = std::min(width() / shown.width(), height() / shown.height());
  return QTransform::fromTranslate(width() / 2, height() / 2)
      .scale(factor, factor)
      .translate(-shown.center().x(), -shown.center().y())
      .map(path);
}

}  // namespace Ivra::Framework::UI
