/*
 * Gathers products that have a position into the pins of a map. LocateProducts() keeps those with
 * usable coordinates, and BuildMapClusters() makes clusters of them: one for each product, groups
 * by a shared text, or groups by nearness at the zoom level. The first two ways are given up where
 * they would make too many pins. Clusters point to the products rather than copy them, so the
 * products have to outlive them.
 */
#include "Ivra.CatalogPlugin/Map/MapClusters.h"

#include "Ivra.Framework/Core/Text/Interpolate.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::CatalogPlugin {
namespace {

constexpr double leastRadius = 40;
/// With more pins nobody could tell one from another, and the map would stand still.
constexpr size_t mostPins = 300;

QString textOf(const ItemProduct& product, const QString& key) {
  const auto* text = product.GetValue<QString>(key);
  return text ? *text : QString();
}

GeoPoint meanOf(const std::vector<GeoPointItem>& items) {
  GeoPoint sum;
  for (const auto& [product, position] : items) {
    sum.Latitude += position.Latitude;
    sum.Longitude += position.Longitude;
  }
  const auto count = static_cast<double>(items.size());
  return {sum.Latitude / count, sum.Longitude / count};
}

/// Empty where the key is missing somewhere, is the same everywhere, or tells too many apart.
std::vector<GeoPointCluster> groupBy(const std::vector<GeoPointItem>& items, const ClusterMapping& level) {
  std::vector<GeoPointCluster> groups;
  QHash<QString, size_t> places;
  for (const GeoPointItem& item : items) {
    if (!item.Product->GetProperty(level.Key)) return {};
    const QString value = textOf(*item.Product, level.Key);
    // Groups stand in the order in which their values first appear: "A", "B", "A" gives A with two
    // items and B with one. Both are marked as clusters, even the one with a single item.
    if (!places.contains(value)) {
      places[value] = groups.size();
      groups.push_back({.IsCluster = true, .Format = level.Format, .FormatMany = level.FormatMany});
    }
    groups[places[value]].Items.push_back(item);
  }
  if (groups.size() == 1 || groups.size() > mostPins) return {};
  for (GeoPointCluster& group : groups) group.Position = meanOf(group.Items);
  return groups;
}

/// Each result joins the first cluster whose middle is near enough, and moves that middle. The cells, as wide as that
/// distance, spare it from asking all clusters.
class DistanceClusters {
 public:
  explicit DistanceClusters(double distance) : _distance(distance) {}

  void Add(const GeoPointItem& item) {
    const QPointF place = ToMap(item.Position);
    const size_t found = find(place);
    if (found == _clusters.size()) _clusters.emplace_back();
    Entry& entry = _clusters[found];
    // The cell follows from the middle, so the old entry has to go before the middle moves. A new
    // cluster isn't filed yet.
    if (!entry.Items.empty()) _cells[cellOf(entry.Middle)].removeOne(found);
    entry.Sum.Latitude += item.Position.Latitude;
    entry.Sum.Longitude += item.Position.Longitude;
    entry.Items.push_back(item);
    entry.Middle = ToMap(entry.Mean());
    _cells[cellOf(entry.Middle)].append(found);
  }

  std::vector<GeoPointCluster> Take() {
    std::vector<GeoPointCluster> clusters;
    for (Entry& entry : _clusters) {
      // Taken before the items are moved out, since Mean() divides by their number.
      const GeoPoint position = entry.Mean();
      const bool isCluster = entry.Items.size() > 1;
      clusters.push_back({.Items = std::move(entry.Items), .Position = position, .IsCluster = isCluster});
    }
    return clusters;
  }

 private:
  using Cell = std::pair<qint64, qint64>;
  struct Entry {
    std::vector<GeoPointItem> Items;
    GeoPoint Sum;
    QPointF Middle;
    GeoPoint Mean() const {
      const auto count = static_cast<double>(Items.size());
      return {Sum.Latitude / count, Sum.Longitude / count};
    }
  };

  Cell cellOf(QPointF place) const {
    return {static_cast<qint64>(std::floor(place.x() / _distance)),
            static_cast<qint64>(std::floor(place.y() / _distance))};
  }

  size_t find(QPointF place) const {
    // The number of clusters stands for none found, and is the index at which Add() then puts a
    // new one.
    size_t first = _clusters.size();
    // A middle nearer than the distance lies at most one cell away: with a distance of 0.1, a
    // place at 0.25 is in column 2, and middles between 0.15 and 0.35 fall in columns 1 to 3.
    const auto [x, y] = cellOf(place);
    for (qint64 column = x - 1; column <= x + 1; ++column)
      for (qint64 row = y - 1; row <= y + 1; ++row)
        for (const size_t each : _cells.value({column, row})) {
          const QPointF away = _clusters[each].Middle - place;
          // The lowest index wins, not the nearest middle. Squares are compared to spare the root.
          if (each < first && QPointF::dotProduct(away, away) < _distance * _distance) first = each;
        }
    return first;
  }

  double _distance;
  std::vector<Entry> _clusters;
  QHash<Cell, QList<size_t>> _cells;
};

}  // namespace

std::vector<GeoPointItem> LocateProducts(const ProductList& products, const Display& display) {
  std::vector<GeoPointItem> items;
  for (const ItemProduct* product : products) {
    const auto* latitude = product->GetValue<double>(display.LatitudeKey);
    const auto* longitude = product->GetValue<double>(display.LongitudeKey);
    // Comparisons with NaN are false, so such coordinates are dropped as well.
    if (latitude && longitude && std::abs(*latitude) <= 90 && std::abs(*longitude) <= 180)
      items.push_back({product, {*latitude, *longitude}});
  }
  return items;
}

bool GeoPointCluster::HasUniqueGeoposition() const {
  // Without items the answer is true, and front() isn't reached.
  return std::ranges::all_of(
      Items, [this](const GeoPointItem& item) { return IsSamePlace(item.Position, Items.front().Position); });
}

QString GeoPointCluster::Title() const {
  const ItemProduct& first = *Items.front().Product;
  // Trimming takes the line break away where the name or the subtitle is empty.
  if (!IsCluster) return (first.Name() + '\n' + first.Subtitle).trimmed();

  const bool isMany = Items.size() > 1;
  QString pattern = isMany && !FormatMany.isEmpty() ? FormatMany : Format;
  if (pattern.isEmpty())
    pattern = Res::Get(isMany ? "Catalog.Results.MapClusterFormatMany" : "Catalog.Results.MapClusterFormat");
  return Framework::Interpolate(pattern,
                                [&](const QString& name) -> std::optional<QString> {
                                  if (name == "0") return QString::number(Items.size());
                                  // Question marks separate alternatives: "city?region" gives the
                                  // first product's city, or its region where the city is empty.
                                  for (const QString& key : name.split('?'))
                                    if (const QString text = textOf(first, key.trimmed()); !text.isEmpty()) return text;
                                  return QString("");
                                })
      .trimmed();
}

std::vector<GeoPointCluster> BuildMapClusters(const std::vector<GeoPointItem>& items, const ClustersConfig& config,
                                              double zoomLevel, bool hasFocus) {
  // Even with clusters disabled, more than 300 items go on to the grouping by distance below.
  if (config.Disabled && items.size() <= mostPins) {
    std::vector<GeoPointCluster> single;
    for (const GeoPointItem& item : items) single.push_back({.Items = {item}, .Position = item.Position});
    return single;
  }
  // The levels are tried in their order, and the first that gives any groups wins.
  if (!hasFocus && !config.Disabled)
    for (const ClusterMapping& level : config.GroupByKeys)
      if (auto groups = groupBy(items, level); !groups.empty()) return groups;
  // Pixels become a share of the world's width: a radius of 25 is raised to 40, which makes about
  // 0.039 of a world 1024 pixels wide.
  DistanceClusters clusters(std::max(leastRadius, config.Radius) / WorldSize(zoomLevel));
  for (const GeoPointItem& item : items) clusters.Add(item);
  return clusters.Take();
}

}  // namespace Ivra::CatalogPlugin
