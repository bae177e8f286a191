#pragma once
#include "Ivra.CatalogPlugin/Data/Catalog.h"
#include "Ivra.CatalogPlugin/Map/WebMercator.h"

namespace Ivra::CatalogPlugin {

/// A result that has a place.
struct GeoPointItem {
  const ItemProduct* Product;
  GeoPoint Position;
  bool operator==(const GeoPointItem&) const = default;
};

/// Those of the products that have both coordinates as numbers in their range.
std::vector<GeoPointItem> LocateProducts(const ProductList& products, const Display& display);

/// What one pin of the map stands for: a result, or several that lie together.
struct GeoPointCluster {
  std::vector<GeoPointItem> Items;
  /// The mean of the items' positions.
  GeoPoint Position;
  /// A cluster shows its number, also where that is 1: results are grouped by a key then.
  bool IsCluster = false;
  /// The templates of its title; null for clusters by distance.
  QString Format;
  QString FormatMany;

  bool HasUniqueGeoposition() const;
  /// "3 homes in Lyon"; of a single result its name, and below that its subtitle.
  QString Title() const;
};

/// What the map shows at that zoom level. Unless somebody looks at one place, the first key that all results have, and
/// that tells them apart, makes the clusters; else those that are close on the screen are one.
std::vector<GeoPointCluster> BuildMapClusters(const std::vector<GeoPointItem>& items, const ClustersConfig& config,
                                              double zoomLevel, bool hasFocus);

}  // namespace Ivra::CatalogPlugin
