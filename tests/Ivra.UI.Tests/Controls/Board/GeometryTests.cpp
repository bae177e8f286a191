#include "Ivra.Core/Items/ItemCapabilities.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Exceptions.h"
#include "Ivra.UI/Controls/Board/Chrome/ItemSituation.h"
#include "Ivra.UI/Controls/Board/Geometry/BoardConstraint.h"
#include "Ivra.UI/Controls/Board/Geometry/Entrance.h"
#include "Ivra.UI/Controls/Board/Geometry/ItemSize.h"
#include "Ivra.UI/Controls/Board/Geometry/MotionLimits.h"
#include "Ivra.UI/Controls/Board/Geometry/OlderRecords.h"
#include "Ivra.UI/Controls/Board/Geometry/Targets.h"
#include "Near.h"

namespace Ivra::UI {
namespace {

using Record = Sdk::BoardTransform;

ItemRules rulesOf(const QString& json) {
  MetadataContainer metadata;
  metadata.SetJsonObject(json);
  return ItemRules::Read(metadata, {}, {1000, 1080});
}

TEST(BoardTransform, ReadsWhatProjectsHold) {
  const struct {
    const char* Text;
    std::optional<Record> Read;
  } cases[] = {
      {"0.5x0.5:480x270:0.25:15", Record{0.5, 0.5, 480, 270, 15, 0.25}},
      {"0.25x0.75x9:100x50:0.1:30:extra", Record{0.25, 0.75, 100, 50, 30, 0.1}},
      {"abcx0.3:100x50:none:-1E1", Record{0.5, 0.3, 100, 50, -10, 1}},
      {"0.5x0.5:480x270:0.25:15:1920x1080", Record{0.5, 0.5, 480, 270, 15, 0.25, {1920, 1080}}},
      {"1,5x0.3: 1,000x50 :0.1:0", Record{0.5, 0.3, 1000, 50, 0, 0.1}},
      {"0.2x0.3:100x50:0.1", {}},
      {"", {}},
  };
  for (const auto& c : cases) EXPECT_EQ(Record::Deserialize(c.Text), c.Read) << c.Text;
  for (const char* text : {"0.2:100x50:0.1:0", "0.2x0.3:100:0.1:0", "0.2x0.3:100x50:0.1:abc", "NaNx0.3:100x50:0.1:0",
                           "0.2x0.3:infx50:0.1:0", "0.2x0.3:0x50:0.1:0", "0.2x0.3:100x-50:0.1:0"})
    EXPECT_THROW(Record::Deserialize(text), Exception) << text;
}

TEST(BoardTransform, WritesTheShortestDigitsThatReadBackAndNoExponent) {
  EXPECT_EQ((Placement{{960, 540}, {480, 270}, 15}).ToRecord({1920, 1080}).Serialize(), "0.5x0.5:480x270:0.25:15");
  const Record odd{1e-7, 1.0 / 3, 1e21, 0.1, -30, 1};
  EXPECT_EQ(odd.Serialize(), "0.0000001x0.3333333333333333:1000000000000000000000x0.1:1:-30");
  EXPECT_EQ(Record::Deserialize(odd.Serialize()), odd);
}

TEST(OlderRecords, TellWhereABoardWasMade) {
  constexpr auto left = "0.3x0.5:600x300:0.3125:0", right = "0.7x0.5:600x300:0.3125:0";  // Both at a width of 1920.
  constexpr auto small = "0.1x0.2:320x400:0.333333:0", tall = "0.5x0.5:600x1200:0.15625:0";
  const struct {
    const char* Why;
    std::vector<const char*> Records;
    QSizeF Board, Home;
  } cases[] = {
      {"one item was moved on a laptop", {left, "0.5x0.5:600x300:0.439239:0", right}, {1366, 768}, {1920, 1080}},
      {"of two screens, the larger holds all", {"0.5x0.5:600x300:0.439239:0", left}, {1366, 768}, {1920, 1080}},
      {"an upright screen", {"0.5x0.3:540x270:0.5:0"}, {1280, 800}, {1080, 1920}},
      {"this one, of an unusual shape", {left, right}, {1920, 800}, {1920, 800}},
      {"this one, where all hangs over the edge", {"0.3x0.4:900x675:0.46875:20"}, {1920, 1080}, {1920, 1080}},
      {"as wide as this one, but higher", {tall, tall}, {3840, 1080}, {3840, 2160}},
      {"last saved in a window that was too small", {small, small, left}, {1920, 1080}, {1600, 1000}},
      {"a turned item needs its own room", {"0.5x0.5:900x300:0.9375:90"}, {1920, 1080}, {960, 900}},
      {"no item was placed", {}, {1280, 800}, {1280, 800}},
  };
  for (const auto& c : cases) {
    std::vector<Record> records;
    for (const char* text : c.Records) records.push_back(Record::Deserialize(text).value());
    const QSizeF home = HomeOf(records, c.Board);
    EXPECT_NEAR(home.width(), c.Home.width(), 1) << c.Why;
    EXPECT_NEAR(home.height(), c.Home.height(), 1) << c.Why;
  }
}

TEST(ItemRules, BringsSizesIntoRangeInTheirOrder) {
  const struct {
    const char* Metadata;
    double AspectRatio;
    QSizeF Min, Max, Desired;
  } cases[] = {
      {"{}", 1, {80, 80}, {6000, 6000}, {80, 80}},
      {"{}", 0.5, {40, 80}, {3000, 6000}, {40, 80}},
      {R"({"minHeight": 10, "maxWidth": 9000})", 1, {20, 20}, {6000, 6000}, {80, 80}},
      {R"({"maxWidth": 50})", 2, {80, 40}, {80, 40}, {80, 40}},
      {R"({"minHeight": 300, "minWidth": 100})", 1, {300, 300}, {6000, 6000}, {80, 80}},
      {R"({"maxHeight": 500, "maxWidth": 9000})", 1, {80, 80}, {9000, 500}, {80, 80}},
      {R"({"desiredHeight": "50%"})", 2, {80, 40}, {6000, 3000}, {1080, 540}},
      {R"({"desiredWidth": "5%"})", 1, {50, 50}, {6000, 6000}, {50, 50}},
  };
  for (const auto& c : cases) {
    const SizeRules sizes = rulesOf(c.Metadata).Sizes;
    EXPECT_EQ(sizes.MinDisplaySize(c.AspectRatio), c.Min) << c.Metadata;
    EXPECT_EQ(sizes.MaxDisplaySize(c.AspectRatio), c.Max) << c.Metadata;
    EXPECT_EQ(sizes.DesiredDisplaySize(c.AspectRatio, {}), c.Desired) << c.Metadata;
  }
}

TEST(ItemRules, LetAPhotoHaveAllOfItsPixelsOnAnyBoardUnlessTheyLimitIt) {
  for (const double scale : {0.5, 1.0, 2.0}) {
    EXPECT_EQ(rulesOf("{}").Sizes.ScaledBy(scale).MaxDisplaySize(1.5, 15000), QSizeF(15000, 10000)) << scale;
    EXPECT_EQ(rulesOf(R"({"maxWidth": 300})").Sizes.ScaledBy(scale).MaxDisplaySize(1.5, 15000),
              QSizeF(300, 200) * scale);
  }
  EXPECT_EQ(rulesOf("{}").Sizes.MaxDisplaySize(1.5, 3000), QSizeF(6000, 4000));
}

TEST(ItemRules, ReadsPlaceTurnAndStacking) {
  EXPECT_EQ(rulesOf(R"({"desiredPosition": {"x": 2, "y": "25%"}})").DesiredPosition, QPointF(1, 0.25));
  EXPECT_EQ(rulesOf(R"({"desiredPosition": "BottomLeft"})").DesiredPosition, QPointF(0, 1));
  EXPECT_FALSE(rulesOf(R"({"desiredPosition": {"x": 0.3}})").DesiredPosition);
  for (const auto [degrees, turn] : {std::pair(100, 90), {-100, -90}, {360, 0}, {1000, 0}, {45, 0}})
    EXPECT_EQ(rulesOf(QString(R"({"orientation": %1})").arg(degrees)).Orientation, turn);
  EXPECT_EQ(rulesOf(R"({"table": {"alwaysBehind": true, "alwaysOnTop": true}})").Stacking, ZIndexStrategy::Background);
}

TEST(Entrance, DependsOnWhyTheItemIsShown) {
  using enum InitialStateSource;
  const auto from = [](InitialStateSource why, QPointF place = {}, double angle = 0) {
    return ItemInstanceShowSource{why, place, angle};
  };
  const auto record = [](const char* text) { return Record::Deserialize(text); };
  const struct {
    const char* Why;
    Arrival Item;
    QPointF Start;
    Placement End;
  } cases[] = {
      {"no reason", {}, {500, 400}, {{500, 400}, {200, 100}}},
      {"restored",
       {.Source = from(Session), .Record = record("0.25x0.5:800x600:0.4:-370")},
       {250, 400},
       {{250, 400}, {400, 300}, -10}},
      {"restored on a host",
       {.Source = from(Session), .Record = record("0.5x0.5:400x200:0.1:0"), .IsAttached = true},
       {500, 400},
       {{500, 400}, {100, 50}}},
      {"restored beyond all numbers",
       {.Source = from(Session), .Record = record("1e308x0.5:4x3:1:0")},
       {500, 400},
       {{500, 400}, {200, 100}}},
      {"by itself, and taller than the bars leave room for",
       {.IdealSize = QSizeF(4000, 2000), .Usable = {10, 10, 980, 400}},
       {500, 210},
       {{500, 210}, {800, 400}}},
      {"where two of its like lie",
       {.Source = from(UserInteraction, {0.7, 0.25}), .Taken = {{700, 200}, {662, 238}}},
       {700, 200},
       {{620, 280}, {200, 100}}},
      {"where one lies, with a place of its own",
       {.Rules = rulesOf(R"({"desiredPosition": "center"})"), .Taken = {{500, 400}}},
       {500, 400},
       {{500, 400}, {200, 100}}},
      {"from afar",
       {.Source = from(Remote), .Record = record("0.2x0.5:200x150:0.4:0")},
       {500, 0},
       {{200, 400}, {400, 300}}},
      {"opened at the edge",
       {.Source = from(History, {0.98, 0.5}, M_PI / 2)},
       {980, 400},
       {{890, 400}, {200, 100}, 90}},
      {"opened where nothing turns",
       {.Source = from(UserInteraction, {0.5, 0}, 1), .MayTurn = false},
       {500, 0},
       {{500, 60}, {200, 100}}},
      {"wider than the board, with a place of its own",
       {.Source = from(Favorites), .Rules = rulesOf(R"({"desiredWidth": 1200, "desiredPosition": "bottomright"})")},
       {1000, 800},
       {{500, 490}, {1200, 600}}},
      {"of a kind that is wider than the board",
       {.Source = from(UserInteraction, {0.5, 0.5}), .IdealSize = QSizeF(1960, 980)},
       {500, 400},
       {{500, 400}, {980, 490}}},
  };
  for (auto c : cases) {
    c.Item.AspectRatio = 2;
    if (!c.Item.IdealSize) c.Item.IdealSize = {200, 100};
    c.Item.Parent = {1000, 800};
    c.Item.FullWidth = 1000;
    if (c.Item.Usable.isEmpty()) c.Item.Usable = {10, 10, 980, 780};
    const Entrance entrance = c.Item.Plan();
    EXPECT_EQ(entrance.Start.Center, c.Start) << c.Why;
    EXPECT_THAT(entrance.Start.After(entrance.Way), IsAt(c.End)) << c.Why;
  }
}

TEST(ItemSize, IsWhatWasSaidLast) {
  struct Story {
    ItemSize Size;
    Placement Item{{640, 400}};
    void Wish(double width, double height) { Size.Wish({width, height}), Lie({width, height}); }
    void Pinch(double width, double height) { Lie({width, height}); }
    void Turn(double ratio) {
      Size.Reshape(ratio, Item, {0, 0, 1280, 800}, {1280, 800});
      Lie(Size.Now());
    }
    void Lie(QSizeF size) { Size.Follow(Item.Size = size); }
  };
  const struct {
    const char* Why;
    std::function<void(Story&)> Tell;
    QSizeF Size;
    bool IsGiven;
  } cases[] = {
      {"new", [](Story& item) { item.Wish(400, 200); }, {400, 200}, false},
      {"restored", [](Story& item) { item.Pinch(400, 200); }, {400, 200}, true},
      {"somebody has pinched it", [](Story& item) { item.Wish(400, 200), item.Pinch(600, 300); }, {600, 300}, true},
      {"its content answers", [](Story& item) { item.Pinch(600, 300), item.Wish(400, 200); }, {400, 200}, false},
      {"its page has another shape", [](Story& item) { item.Wish(600, 200), item.Turn(1 / 3.0); }, {200, 600}, false},
      {"no room for a high page", [](Story& item) { item.Pinch(1100, 550), item.Turn(1); }, {768, 768}, true},
      {"room again", [](Story& item) { item.Pinch(1100, 550), item.Turn(1), item.Turn(2); }, {1100, 550}, true},
      {"pinched where it had no room",
       [](Story& item) { item.Pinch(1100, 550), item.Turn(1), item.Pinch(500, 500), item.Turn(1 / 7.0); },
       {100, 700},
       true},
      {"cut off before", [](Story& item) { item.Pinch(700, 4900), item.Turn(1); }, {3500, 3500}, true},
      {"it fills the board", [](Story& item) { item.Pinch(1228.8, 614.4), item.Turn(1); }, {768, 768}, true},
      {"it goes on filling the board", [](Story& item) { item.Pinch(768, 768), item.Turn(2); }, {1228.8, 614.4}, true},
  };
  for (const auto& c : cases) {
    Story item;
    c.Tell(item);
    EXPECT_THAT((Placement{{}, item.Size.Now()}), LiesAt({}, c.Size)) << c.Why;
    EXPECT_EQ(item.Size.IsGiven(), c.IsGiven) << c.Why;
  }
}

TEST(MotionLimits, KeepABandOfTheItemOnTheBoardAndItsSizeInRange) {
  MotionLimits limits{.Board = {1920, 1080}, .MinSize = {200, 200}, .MaxSize = {800, 600}};
  EXPECT_EQ(limits.ConstraintPosition({-999, 9999}, {1000, 300}), QPointF(-300, 1080));
  EXPECT_EQ(limits.ConstraintScale({400, 400}, 3), 1.5);
  EXPECT_EQ(limits.ConstraintScale({100, 100}, 1), 2);
  EXPECT_EQ(limits.ConstraintScale({1000, 100}, 1), 2) << "the minimum wins";

  limits.IsAttached = true;
  limits.ParentToBoard = QTransform::fromTranslate(100, 100).rotate(90);
  EXPECT_EQ(limits.ConstraintScale({100, 100}, 1), 1);
  EXPECT_EQ(limits.ConstraintPosition({50, 500}, {100, 100}), QPointF(50, 100));
}

TEST(Targets, WhatWasScaledToTheRoomBetweenTheBarsStaysThere) {
  const QRectF usable(0, 0, 1366, 602.4);
  const double tall = usable.height() * (1 + 1e-12);
  EXPECT_NEAR(GetTargetPosition({683, 700}, {400, tall}, usable, {1366, 768}).y(), 301.2, 0.01);
  EXPECT_NEAR(GetTargetPosition({683, 700}, {400, 610}, usable, {1366, 768}).y(), 463, 0.01);
}

TEST(Targets, ZoomingTurnsToTheNearestQuarter) {
  for (const auto [angle, turn] : {std::pair(350., 10.), {100, -10}, {200, -20}, {-60, -30}, {45, -45}, {315, -45}})
    EXPECT_EQ(ZoomToFit({{}, {400, 200}, angle}, {0, 0, 1000, 600}).Rotation, turn) << angle;
  const Placement item{{7, 7}, {400, 200}, 90};
  EXPECT_THAT(item.After(ZoomToFit(item, {100, 0, 1000, 600})), LiesAt({600, 300}, {576, 288}, 90));
}

TEST(BoardConstraint, SlidesAButtonAlongItsItemToStayInSight) {
  const struct {
    const char* Why;
    Placement Item;
    QPointF Place;
  } cases[] = {
      {"in sight", {{500, 400}, {400, 200}}, {390, 10}},
      {"over the right edge", {{950, 400}, {400, 200}}, {230, 10}},
      {"over the corner", {{950, 50}, {400, 200}}, {230, 70}},
      {"larger than the board", {{500, 400}, {3000, 2000}}, {1980, 620}},
      {"upside down, over the left edge", {{50, 400}, {400, 200}, 180}, {230, 10}},
  };
  for (const auto& c : cases) {
    const QPointF place =
        BoardConstraint{Qt::TopRightCorner, 10, 20}.Place(c.Item.Size, c.Item.ToParent(), {0, 0, 1000, 800});
    EXPECT_LT(Length(place - c.Place), 1e-6) << c.Why << ": " << place.x() << ", " << place.y();
  }
}

TEST(ItemSituation, TheFirstRuleThatMatchesDecides) {
  using enum VisualBehavior;
  const struct {
    const char* Why;
    ItemSituation Item;
    Sdk::VisualBehaviors Behavior;
    double Opacity;
  } cases[] = {
      {"active", {.IsActive = true}, Default, 1},
      {"left alone", {}, Default, 0.4},
      {"left alone, hiding wins", {}, FadeOnInactive | HideWhenInactive, 0},
      {"held", {.IsHeld = true, .IsActive = true}, Default, 0},
      {"a pin moves with its host",
       {.IsHeld = true, .IsMoving = true},
       AlwaysShowOnPinned | HideOnManipulationOrAnimation,
       1},
      {"steered from afar", {.IsRemotelyControlled = true, .IsActive = true}, Default, 0},
      {"moving", {.IsMoving = true, .IsActive = true}, Default, 0},
      {"drawn on", {.IsDrawing = true}, Default, 0},
      {"narrow", {.Size = {130, 300}}, ShowWhenSmallHeight, 0},
      {"narrow, and says so", {.Size = {130, 300}}, ShowWhenSmallWidth, 1},
      {"nearly fills the height", {.Size = {300, 700}, .IsActive = true}, HideWhenFullscreen, 0},
      {"higher than the board", {.Size = {300, 900}, .IsActive = true}, HideWhenFullscreen, 1},
  };
  for (auto c : cases) {
    if (!c.Item.Size.isValid()) c.Item.Size = {300, 300};
    c.Item.UsableBoard = {1000, 800};
    EXPECT_EQ(c.Item.OpacityOf(c.Behavior), c.Opacity) << c.Why;
  }
}

}  // namespace
}  // namespace Ivra::UI
