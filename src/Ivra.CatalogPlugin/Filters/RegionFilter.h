#pragma once
#include <QPainterPath>

#include "Ivra.CatalogPlugin/Filters/SetFilter.h"

namespace Ivra::CatalogPlugin {

/// A region of a country, with its outline in the coordinates of that country's map.
struct Region {
  QString Code;
  QString Name;
  QPainterPath Outline;
};

/// The regions of a country, by its code in lower case; none where it has no map.
const QList<Region>& RegionsOf(const QString& country);

/// One region of a country's map. The products' column holds the names of regions, exactly as the map has them.
class RegionFilter final : public SetFilter {
 public:
  RegionFilter(FilterDescription description, const QString& country);
  std::shared_ptr<FilterBase> Clone() const override { return std::make_shared<RegionFilter>(*this); }

  const QList<Region>& Regions() const { return _regions; }

 private:
  void Reset() override {}
  bool OnValueAdded(const PropertyValue&) override { return true; }
  void Sort() override {}

  QList<Region> _regions;
};

}  // namespace Ivra::CatalogPlugin
