#pragma once
#include <QPolygonF>

#include "Ivra.Framework/UI/Controls/Buttons/PressArea.h"

namespace Ivra::Slides {

/// Takes presses only inside its outline, so that regions which interlock, as on a map, can be told apart.
class PolygonArea : public Ivra::Framework::UI::PressArea {
  Q_OBJECT
  QML_ELEMENT
  /// A `QPolygonF` in its parent's coordinates.
  Q_PROPERTY(QVariant outline MEMBER _outline NOTIFY outlineChanged)

 public:
  bool contains(const QPointF& point) const override {
    return PressArea::contains(point) && _outline.value<QPolygonF>().containsPoint(point + position(), Qt::OddEvenFill);
  }

 Q_SIGNALS:
  void outlineChanged();

 private:
  QVariant _outline;
};

}  // namespace Ivra::Slides
