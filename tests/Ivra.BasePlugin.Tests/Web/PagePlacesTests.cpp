#include <gtest/gtest.h>

#include "Ivra.BasePlugin/Web/Internal/PagePlaces.h"

namespace Ivra::BasePlugin {
namespace {

TEST(PagePlaces, AreTheAddressesThatLedThere) {
  const struct {
    const char* Why;
    const char* Asked;  // Null for a move within the page.
    const char* Address;
    QList<QUrl> Behind;
    std::optional<QUrl> Place;
  } steps[] = {
      {"it gives itself an address as it loads", "map", "map#1", {}, QUrl("map")},
      {"and at each move", nullptr, "map#2", {}, std::nullopt},
      {"a view of its own", nullptr, "map#list", {QUrl("map#2")}, QUrl("map#list")},
      {"a link", "other", "other", {QUrl("map#list"), QUrl("map#2")}, QUrl("other")},
      {"back by two", "map#2", "map#3", {}, QUrl("map")},
      {"loaded again", "map#3", "map#3", {}, QUrl("map")},
      {"another in its place", "news", "news", {}, QUrl("news")},
      {"the address that the map once had", "map#3", "map#3", {QUrl("news")}, QUrl("map#3")},
      {"a full history forgets its first entry", nullptr, "map#4", {QUrl("map#3")}, QUrl("map#4")},
  };
  PagePlaces places;
  for (const auto& step : steps)
    EXPECT_EQ(step.Asked ? places.OnLoaded(QUrl(step.Asked), QUrl(step.Address), step.Behind)
                         : places.OnMoved(QUrl(step.Address), step.Behind),
              step.Place)
        << step.Why;
}

}  // namespace
}  // namespace Ivra::BasePlugin
