#include <gmock/gmock.h>
#include <QCoreApplication>

#include "Ivra.Platform/Live/ILiveMedia.h"
#include "Support/Waiting.h"

namespace Ivra::Platform {
namespace {

using namespace Testing;

TEST(LiveFeed, KeepsOnlyTheNewestFrameAndEndsBeforeItsSink) {
  std::vector<int> widths;
  std::optional<LiveFeed> feed(std::in_place, [&](const QImage& frame) { widths.push_back(frame.width()); });
  const FrameSink sink = feed->Sink();
  for (int width = 1; width <= 3; ++width) sink(QImage(width, 1, QImage::Format_RGB32));
  Settle();
  sink(QImage(4, 1, QImage::Format_RGB32));
  feed.reset();
  Settle();
  EXPECT_THAT(widths, testing::ElementsAre(3));
}

TEST(LiveMedia, PlaysARealCameraAgainAndAgainAndRefusesOneThatIsGone) {
  qputenv("GST_PLUGIN_PATH", (QCoreApplication::applicationDirPath() + "/camera").toUtf8());
  qputenv("GST_REGISTRY_FORK", "no");
  const auto media = CreateLiveMedia();
  QString id, failure;
  const auto watching = media->WatchDevices([&](const CaptureDevices& devices) {
    for (const DeviceInformation& camera : devices.Video)
      if (camera.Name == "Test camera") id = camera.Id;
  });
  WaitUntil([&] { return !id.isEmpty(); });

  const auto fail = [&](const QString& why) { failure = why; };
  for (int run = 0; run < 2; ++run) {
    QImage picture;
    const LiveFeed feed([&](const QImage& frame) { picture = frame; });
    const auto camera = media->StartCamera(id, /*isMirrored=*/false, feed.Sink(), fail);
    WaitUntil([&] { return !picture.isNull() || !failure.isEmpty(); });
    ASSERT_EQ(failure, "");
    EXPECT_EQ(picture.size(), QSize(320, 240));
    EXPECT_GT(picture.pixelColor(100, 100).red(), 200);
    EXPECT_LT(picture.pixelColor(100, 100).blue(), 50);
  }

  const auto gone = media->StartCamera("unplugged", false, [](QImage) { ADD_FAILURE(); }, fail);
  WaitUntil([&] { return !failure.isEmpty(); });
}

}  // namespace
}  // namespace Ivra::Platform
