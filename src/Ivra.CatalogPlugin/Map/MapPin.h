#pragma once
#include "Ivra.Framework/UI/Controls/Buttons/PressArea.h"

namespace Ivra::CatalogPlugin {

/// Something that stands on a place of a `MapContainer`, which puts the middle of its lower edge there.
class MapPin : public Ivra::Framework::UI::PressArea {
  Q_OBJECT
  QML_ELEMENT
  /// On the square of the world.
  Q_PROPERTY(QPointF place MEMBER Place NOTIFY placeChanged)
  /// Something beside the pin that answers a touch too.
  Q_PROPERTY(QQuickItem* title READ Title WRITE SetTitle NOTIFY placeChanged)

 public:
  using PressArea::PressArea;

  QPointF Place;
  QQuickItem* Title() const { return _title; }
  void SetTitle(QQuickItem* title) { _title = title; }
  Q_SIGNAL void placeChanged();

  /// Whether the point lies on the pin or its title, also while the map takes the touches.
  bool Covers(const QPointF& point) const {
    constexpr double slack = 8;
    return (boundingRect() + QMarginsF(slack, slack, slack, slack)).contains(point) ||
           (_title && _title->isVisible() && _title->contains(mapToItem(_title, point)));
  }
  bool contains(const QPointF& point) const override { return TakesInput() && Covers(point); }

 private:
  QPointer<QQuickItem> _title;
};

}  // namespace Ivra::CatalogPlugin
