#include "Ivra.CatalogPlugin/Map/Internal/MapFingers.h"

#include <gmock/gmock.h>

#include "Support/Printing.h"

namespace Ivra::CatalogPlugin {
namespace {

TEST(MapFingers, TellATapFromADrag) {
  const struct {
    const char* Why;
    double Drift;
    ulong Rest;  // Before the finger is lifted.
    std::optional<QPointF> Pan, Tap, Glide;
  } cases[] = {
      {"a trembling finger", 11, 0, {}, QPointF(100, 100), {}},
      {"a fling", 40, 10, QPointF(40, 0), {}, QPointF(2000, 0)},
      {"a drag that comes to rest", 40, 200, QPointF(40, 0), {}, {}},
  };
  for (const auto& c : cases) {
    MapFingers fingers;
    fingers.Press(1, {100, 100}, 1000);
    const auto motion = fingers.Move({{1, {100 + c.Drift, 100}}}, 1020);
    EXPECT_EQ(motion ? std::optional(motion->Pan) : std::nullopt, c.Pan) << c.Why;
    const MapFingers::Parting parting = fingers.Release(1, 1020 + c.Rest);
    EXPECT_EQ(parting.Tap, c.Tap) << c.Why;
    EXPECT_EQ(parting.Glide, c.Glide) << c.Why;
  }
}

TEST(MapFingers, ZoomAroundTheirMiddle) {
  MapFingers fingers;
  fingers.Press(1, {100, 100}, 0);
  fingers.Press(2, {200, 100}, 0);
  const auto motion = fingers.Move({{1, {60, 100}}, {2, {260, 100}}}, 10);
  ASSERT_TRUE(motion);
  EXPECT_EQ(motion->Pan, QPointF(10, 0));
  EXPECT_EQ(motion->Middle, QPointF(160, 100));
  EXPECT_DOUBLE_EQ(motion->Levels, 1);

  fingers.Release(1, 20);
  const MapFingers::Parting last = fingers.Release(2, 20);
  EXPECT_FALSE(last.Tap || last.Glide) << "Of a pinch nothing is left.";
}

}  // namespace
}  // namespace Ivra::CatalogPlugin
