#include <gmock/gmock.h>

#include <random>

#include "Ivra.CatalogPlugin/Filters/CatalogHolder.h"
#include "Ivra.CatalogPlugin/Map/MapClusters.h"
#include "Support/Printing.h"

namespace Ivra::CatalogPlugin {
namespace {

ItemProduct Home(double latitude, double longitude, const QString& city = "Port") {
  ItemProduct home{.GivenName = "Home", .Subtitle = "3 rooms"};
  home.PutPropertyValue("lat", {latitude, {}});
  home.PutPropertyValue("long", {longitude, {}});
  if (!city.isEmpty()) home.PutPropertyValue("city", {city, {}});
  return home;
}

std::vector<GeoPointItem> Locate(const std::vector<ItemProduct>& homes) {
  return LocateProducts(PointersTo(homes), {.LatitudeKey = "lat", .LongitudeKey = "long"});
}

TEST(WebMercator, FindsTheTileOfParis) {
  const QPointF place = ToMap({48.8566, 2.3522}) * std::exp2(12);
  EXPECT_EQ(std::floor(place.x()), 2074);
  EXPECT_EQ(std::floor(place.y()), 1409);
}

TEST(MapClusters, LeaveOutWhatHasNoPlace) {
  std::vector<ItemProduct> homes{Home(47, -3), Home(91, 0), Home(0, 181)};
  homes.emplace_back().PutPropertyValue("lat", {QString("47"), {}});
  EXPECT_EQ(Locate(homes).size(), 1u);
}

TEST(MapClusters, JoinWhatIsCloseOnTheScreen) {
  const auto pinsOf = [](double pixels, ClustersConfig config) {
    const double degrees = pixels * 360 / WorldSize(15);
    const std::vector<ItemProduct> homes{Home(0, 0), Home(0, degrees)};
    return BuildMapClusters(Locate(homes), config, 15, false).size();
  };
  EXPECT_EQ(pinsOf(39, {}), 1u);
  EXPECT_EQ(pinsOf(41, {}), 2u);
  EXPECT_EQ(pinsOf(39, {.Radius = 10}), 1u) << "40 pixels at least";
  EXPECT_EQ(pinsOf(59, {.Radius = 60}), 1u);
  EXPECT_EQ(pinsOf(1, {.Disabled = true}), 2u);
  const std::vector<ItemProduct> many(10000, Home(0, 0));
  EXPECT_EQ(BuildMapClusters(Locate(many), {.Disabled = true}, 15, false).size(), 1u) << "too many for a pin each";
}

/// What the cells are for: the same clusters as by asking every one.
TEST(MapClusters, AreThoseOfAPlainSearch) {
  std::mt19937 random(7);
  std::uniform_real_distribution<double> degrees(0, 0.02);
  std::vector<ItemProduct> homes;
  for (int i = 0; i < 1500; ++i) homes.push_back(Home(47 + degrees(random), -3 + degrees(random)));
  const auto items = Locate(homes);
  const double distance = 40 / WorldSize(15.5);
  std::vector<std::vector<const ItemProduct*>> expected;
  std::vector<GeoPoint> sums;
  for (const auto& [product, position] : items) {
    size_t i = 0;
    for (; i < expected.size(); ++i) {
      const auto count = static_cast<double>(expected[i].size());
      const QPointF away = ToMap({sums[i].Latitude / count, sums[i].Longitude / count}) - ToMap(position);
      if (QPointF::dotProduct(away, away) < distance * distance) break;
    }
    if (i == expected.size()) expected.emplace_back(), sums.emplace_back();
    expected[i].push_back(product);
    sums[i].Latitude += position.Latitude;
    sums[i].Longitude += position.Longitude;
  }
  std::vector<std::vector<const ItemProduct*>> built;
  for (const auto& cluster : BuildMapClusters(items, {}, 15.5, false)) {
    built.emplace_back();
    for (const auto& item : cluster.Items) built.back().push_back(item.Product);
  }
  EXPECT_EQ(built, expected);
}

TEST(MapClusters, GroupByTheFirstKeyThatTellsAllApart) {
  const std::vector<ItemProduct> homes{Home(47, -3), Home(47.2, -3), Home(48, -3, "Hill")};
  const ClustersConfig config{
      .GroupByKeys = {{.Key = "lot"}, {.Key = "city", .FormatMany = "{0} homes in {district?City}"}}};
  const auto groups = BuildMapClusters(Locate(homes), config, 10, false);
  ASSERT_EQ(groups.size(), 2u);
  EXPECT_EQ(groups[0].Title(), "2 homes in Port");
  EXPECT_TRUE(groups[1].IsCluster) << "also where it has one result";
  const auto focused = BuildMapClusters(Locate(homes), config, 10, true);
  ASSERT_EQ(focused.size(), 3u) << "a look at one place goes by distance";
  EXPECT_EQ(focused[0].Title(), "Home\n3 rooms");
}

}  // namespace
}  // namespace Ivra::CatalogPlugin
