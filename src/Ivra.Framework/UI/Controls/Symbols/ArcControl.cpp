#include "Ivra.Framework/UI/Controls/Symbols/ArcControl.h"

namespace Ivra::Framework::UI {

ArcControl::ArcControl(QQuickItem* parent) : PaintedShape(parent) {
  connect(this, &ArcControl::changed, this, &ArcControl::redraw);
  redraw();
}

void ArcControl::redraw() {
  const qreal diameter = 2 * (_innerRadius + _arcThickness);
  setImplicitSize(diameter, diameter);
  update();
}

QPainterPath ArcControl::Outline() const {
  const auto circle = [this](qreal radius) {
    return QRectF(width() / 2 - radius, height() / 2 - radius, 2 * radius, 2 * radius);
  };
  const qreal sweep = -_angle;  // QPainterPath counts the other way round.
  const qreal start = -_startAngle - (_centerArroundStartAngle ? sweep / 2 : 0);
  QPainterPath path;
  path.arcMoveTo(circle(_innerRadius + _arcThickness), start);
  path.arcTo(circle(_innerRadius + _arcThickness), start, sweep);
  if (_innerRadius > 0)
    path.arcTo(circle(_innerRadius), start + sweep, -sweep);
  else
    path.lineTo(boundingRect().center());
  path.closeSubpath();
  return path;
}

}  // namespace Ivra::Framework::UI
