#include <gtest/gtest.h>

#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Slides/Hotspots/PoiViewModel.h"
#include "Support/LogRecorder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

using namespace Slides;

Slide slideOf(const QByteArray& json) {
  return ToModel(FromJson<Sdk::SlideshowSlideData>(ParseJsonObject(json)), SlideImage::OfFile(0, nullptr));
}

TEST(Slides, AnchorsNameASlide) {
  const std::pair<const char*, std::optional<int>> cases[] = {
      {"12", {}},      {"a#", {}},    {"a#x", {}},  {"a#5", 4},   {"a#5.Title", 4},      {"a#1#3", 2},
      {"a#-1,1,7", 6}, {"a#-1,1", 0}, {"a#3,2", 5}, {"a#,,4", 5}, {"a#-2147483648", {}},
  };
  for (const auto& [link, index] : cases) EXPECT_EQ(AnchorOf(link), index) << link;
}

TEST(Slides, RecordsAreReadByNameOrNumberAndWrittenByName) {
  const auto record = FromJson<Sdk::SlideshowSlideData>(ParseJsonObject(
      R"({"TextBoxes": null, "New": 1, "Pois": [{"Type": 7, "TitleColor": "#80ff0000"}, {"Type": "jumplastslide"}]})"));
  const Json pois = ToJson(record)["Pois"];

  EXPECT_EQ((*pois.AsArray())[0]["Type"], Json("ZoomSpecificSlide"));
  EXPECT_EQ((*pois.AsArray())[0]["TitleColor"], Json("#FF0000"));
  EXPECT_EQ((*pois.AsArray())[1]["Type"], Json("JumpLastSlide"));
  EXPECT_ANY_THROW(slideOf(R"({"Pois": [{"Type": "Zoom"}]})"));
}

TEST(Slides, NestingShiftsJumpsAndZoomsButNotPagesOfOtherFiles) {
  const Slide slide = Shifted(slideOf(R"({"Index": 2, "PolygonalPois": [{"Type": 7, "Args": "2"}], "Pois":
      [{"Type": 0, "Args": "1"}, {"Type": 0, "Args": "x"}, {"Type": "OpenFile", "Args": "b.pdf#3"}]})"),
                              5);

  EXPECT_EQ(slide.Index, 7);
  EXPECT_EQ(slide.PolygonalPois[0].TargetSlideIndex, 7);
  EXPECT_EQ(slide.Pois[0].TargetSlideIndex, 6);
  EXPECT_EQ(slide.Pois[1].TargetSlideIndex, std::nullopt);
  EXPECT_EQ(slide.Pois[2].TargetSlideIndex, 2);
}

TEST(Slides, AnAbsurdSizeIsNotBelieved) {
  EXPECT_EQ(slideOf(R"({"Width": 400, "Height": 100})").GetAspectRatio(), 4);
  for (const char* json : {R"({"Width": 400})", R"({"Width": 1e300, "Height": 1})", R"({"Width": -4, "Height": -1})"})
    EXPECT_EQ(slideOf(json).Size(), QSizeF(1024, 768)) << json;
}

TEST(Slides, APictureIsAskedForOnceAndKeepsItsFailure) {
  const LogRecorder log;
  int calls = 0;
  const auto image = std::make_shared<SlideImage>(3, [&](const Sdk::Urgency&) {
    ++calls;
    return RunInBackground([]() -> std::shared_ptr<ImageInfo> { throw Exception("No ink left."); });
  });
  const Task<> first = image->EnsureInitializedAsync();
  WaitFor(image->HurryAsync());

  EXPECT_TRUE(first.IsDone());
  EXPECT_EQ(calls, 1);
  EXPECT_EQ(image->State(), SlideImageState::Error);
  EXPECT_EQ(image->Failure(), "No ink left.");
  EXPECT_TRUE(log.Contains("Failed to load slide image 3"));
}

TEST(Slides, APolygonsTitleStandsAtItsCentroid) {
  EXPECT_EQ(GetCentroid(QPolygonF({{0, 0}, {6, 0}, {0, 3}})), QPointF(2, 1));
  EXPECT_EQ(GetCentroid(QPolygonF({{0, 0}, {1, 1}, {2, 2}})), QPointF(-1, -1));
  EXPECT_EQ(GetCentroid({}), QPointF(0, 0));
}

}  // namespace
}  // namespace Ivra::Testing
