#include "Ivra.Framework/UI/Controls/Symbols/PaintedShape.h"

#include <QPainter>

namespace Ivra::Framework::UI {

PaintedShape::PaintedShape(QQuickItem* parent) : QQuickPaintedItem(parent) { setAntialiasing(true); }

void PaintedShape::paint(QPainter* painter) {
  painter->setRenderHint(QPainter::SmoothPixmapTransform);
  painter->fillPath(Outline(), Brush());
}

void PaintedShape::geometryChange(const QRectF& geometry, const QRectF& previous) {
  QQuickPaintedItem::geometryChange(geometry, previous);
  if (geometry.size() == previous.size()) return;
  // Small shapes get twice the pixels, since the board turns and enlarges them.
  const double longerSide = std::max({width(), height(), 1.0});
  const double density = longerSide <= 512 ? 2 : std::min(1.0, 4096 / longerSide);
  setTextureSize((geometry.size() * density).toSize());
  update();
}

}  // namespace Ivra::Framework::UI
