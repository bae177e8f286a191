#pragma once
#include "Ivra.Framework/UI/Controls/Buttons/PressArea.h"

namespace Ivra::CatalogPlugin {

/// Something that stands on a place of a `MapContainer`, which puts the middle of its lower edge there.
class MapPin : public Ivra::Framework::UI::PressArea {
  Q_OBJECT
  QML_ELEMENT
  /// On the square of the world.
  Q_PROPERTY(QPointF place MEMBER Place NOTIFY placeChanged)

 public:
  using PressArea::PressArea;

  QPointF Place;
  Q_SIGNAL void placeChanged();
};

}  // namespace Ivra::CatalogPlugin
