#pragma once
#include <QImage>

#include "Ivra.CatalogPlugin/Map/MapViewModel.h"
#include "Support/TileServer.h"

namespace Ivra::Testing {

/// Whether the picture of the window shows the tile that lies at that point of it. Each has a colour of its own.
inline bool ShowsTileAt(const QImage& picture, const QQuickItem& streets, const CatalogPlugin::MapViewModel& map,
                        QPointF point) {
  const QPointF away = streets.mapFromScene(point) - QPointF(streets.width(), streets.height()) / 2;
  const QPointF place = map.Camera().Center + away / CatalogPlugin::WorldSize(map.Camera().ZoomLevel);
  const QRgb seen = picture.pixel(point.toPoint()) | 0xFF000000u;
  for (int zoom = 1; zoom <= 19; ++zoom) {
    const QPointF tile = place * std::exp2(zoom);
    if (TileServer::ColorOf(zoom, static_cast<int>(tile.x()), static_cast<int>(tile.y())) == seen)
      return std::abs(zoom - map.Camera().ZoomLevel) < 2;
  }
  return false;
}

}  // namespace Ivra::Testing
