/*
 * Offers the regions of a country as a single choice by name. They come from a JSON resource that
 * is read at the first request and then kept for the life of the program. The filter takes its
 * values from that list in the constructor, and the products' column adds none.
 */
#include "Ivra.CatalogPlugin/Filters/RegionFilter.h"

#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Imaging/PathData.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::CatalogPlugin {
namespace {

QList<Region> readRegions(const QString& file) {
  QList<Region> regions;
  // Text that doesn't parse, or holds no array, gives no regions.
  const Json table = Framework::TryParseJson(Res::GetTextResource(file)).value_or(Json());
  for (const Json& row : table.AsArray() ? *table.AsArray() : JsonArray())
    regions.append({row["code"].ToText(), row["name"].ToText(), *Framework::ReadPathData(row["path"].ToText())});
  return regions;
}

}  // namespace

const QList<Region>& RegionsOf(const QString& country) {
  static const QList<Region> none;
  if (country != "fr") return none;
  static const QList<Region> france = readRegions(":/Ivra/CatalogPlugin/Filters/Regions/fr.json");
  return france;
}

RegionFilter::RegionFilter(FilterDescription description, const QString& country)
    : SetFilter(std::move(description), Mode::Single), _regions(RegionsOf(country)) {
  QList<Choice> names;
  for (const Region& region : _regions) names.append({region.Name, region.Name});
  SetAvailableValues(std::move(names));
}

}  // namespace Ivra::CatalogPlugin
