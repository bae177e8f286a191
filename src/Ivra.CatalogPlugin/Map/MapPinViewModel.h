#pragma once
#include <QPointF>

#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"

namespace Ivra::CatalogPlugin {

/// A pin on the map. It is used again for other results as they come into view.
class MapPinViewModel : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  /// On the square of the world.
  IVRA_READONLY_PROPERTY(QPointF, Place, place)
  IVRA_READONLY_PROPERTY(QString, Title, title)
  IVRA_READONLY_PROPERTY(bool, IsCluster, isCluster, false)
  IVRA_READONLY_PROPERTY(int, Count, count, 1)
  /// No other pin lies where the title would stand.
  IVRA_READONLY_PROPERTY(bool, HasRoom, hasRoom, true)

 private:
  friend class MapViewModel;
  int _element = -1;  // Of the clusters that the map shows now.
};

}  // namespace Ivra::CatalogPlugin
