#pragma once
#include "Ivra.Framework/UI/Controls/Symbols/PaintedShape.h"

namespace Ivra::Framework::UI {

/// A piece of a ring around the item's centre. Angles are in degrees, clockwise from the right: -90 is the top.
class ArcControl : public Ivra::Framework::UI::PaintedShape {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(qreal innerRadius MEMBER _innerRadius NOTIFY changed)
  Q_PROPERTY(qreal arcThickness MEMBER _arcThickness NOTIFY changed)
  Q_PROPERTY(qreal angle MEMBER _angle NOTIFY changed)
  Q_PROPERTY(qreal startAngle MEMBER _startAngle NOTIFY changed)
  Q_PROPERTY(bool centerArroundStartAngle MEMBER _centerArroundStartAngle NOTIFY changed)
  Q_PROPERTY(QColor fill MEMBER _fill NOTIFY changed)

 public:
  explicit ArcControl(QQuickItem* parent = nullptr);

  /// Whether the point lies on the piece of the ring itself, so that this can be a button's `containmentMask`.
  bool contains(const QPointF& point) const override { return Outline().contains(point); }

  Q_SIGNAL void changed();

 private:
  QPainterPath Outline() const override;
  QBrush Brush() const override { return _fill; }
  void redraw();

  qreal _innerRadius = 100;
  qreal _arcThickness = 1;
  qreal _angle = 90;
  qreal _startAngle = -90;
  bool _centerArroundStartAngle = false;
  QColor _fill = Qt::black;
};

}  // namespace Ivra::Framework::UI
