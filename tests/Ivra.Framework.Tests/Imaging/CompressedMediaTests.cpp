#include <gtest/gtest.h>
#include <QBuffer>

#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Imaging/MediaProbe.h"
#include "Support/Clips.h"
#include "Support/Printing.h"

namespace Ivra::Testing {
namespace {

Framework::MediaFacts factsOf(QByteArray clip) {
  QBuffer device(&clip);
  device.open(QIODevice::ReadOnly);
  return Framework::ReadMediaFacts(device).value();
}

QImage stillOf(QByteArray clip, std::optional<Milliseconds> position = {}) {
  QBuffer device(&clip);
  device.open(QIODevice::ReadOnly);
  return Framework::ReadMediaStill(device, 1000, position).value_or(QImage());
}

TEST(CompressedMedia, GivesTheVeryFrameOfAPosition) {
  const struct {
    const char* Why;
    const char* Extension;
    const char* Options;
  } cases[] = {
      {"one key frame, and frames out of order", "mp4", "-x264-params scenecut=0"},
      {"a clock that starts late, and seeks that miss key frames", "ts", "-g 40 -sc_threshold 1000000000"},
      {"an old container", "wmv", ""},
  };
  const std::pair<Milliseconds, std::string> colors[] = {{0ms, "red"},      {900ms, "red"},   {1100ms, "green"},
                                                         {1900ms, "green"}, {2100ms, "blue"}, {9000ms, "blue"}};
  for (const auto& c : cases) {
    const QByteArray clip = TrafficLight(c.Extension, c.Options);
    EXPECT_EQ(factsOf(clip).VideoSize, QSize(160, 90)) << c.Why;
    EXPECT_LT(abs(factsOf(clip).Duration - 3s), 200ms) << c.Why;
    for (const auto& [position, color] : colors)
      EXPECT_EQ(ColorName(stillOf(clip, position).pixelColor(80, 45)), color) << c.Why << ", " << position.count();
  }
}

TEST(CompressedMedia, StandsUprightByItsTag) {
  const QByteArray clip = PhoneClip();
  EXPECT_EQ(factsOf(clip).VideoSize, QSize(90, 160));
  EXPECT_EQ(ColorName(stillOf(clip).pixelColor(45, 20)), "red");
  EXPECT_EQ(ColorName(stillOf(clip).pixelColor(45, 140)), "blue");
}

TEST(CompressedMedia, KeepsTheColoursOfHighDefinition) {
  const QImage still =
      stillOf(MakeClip("mp4",
                       "-filter_complex color=0x2080D0:s=1280x720:d=0.1,format=rgb24,scale=out_color_matrix=bt709,"
                       "format=yuv420p -colorspace bt709 -preset ultrafast"));
  EXPECT_NEAR(still.pixelColor(9, 9).red(), 0x20, 4);
  EXPECT_NEAR(still.pixelColor(9, 9).green(), 0x80, 4);
}

TEST(CompressedMedia, HasNoCombTeethFromACamcorder) {
  const char* everySecondLineHasMoved =
      "-f lavfi -i color=s=640x360:r=25:d=1,geq=lum='if(mod(Y+N,2),255,0)':cb=128:cr=128,setfield=tff "
      "-c:v mpeg2video -flags +ildct+ilme -q:v 2";
  const QImage still = stillOf(MakeClip("mpg", everySecondLineHasMoved));
  EXPECT_EQ(still.size(), QSize(640, 360));
  EXPECT_NEAR(still.pixelColor(320, 180).lightness(), still.pixelColor(320, 181).lightness(), 40);
}

TEST(CompressedMedia, TakesACoverForNoVideo) {
  for (const char* extension : {"mp3", "flac"}) {
    const QByteArray song = Song(extension, true);
    EXPECT_TRUE(factsOf(song).VideoSize.isEmpty()) << extension;
    EXPECT_LT(abs(factsOf(song).Duration - 2s), 200ms) << extension;
    EXPECT_EQ(stillOf(song).size(), QSize(128, 64)) << extension;
    EXPECT_EQ(ColorName(stillOf(song).pixelColor(9, 9)), "green") << extension;
  }
}

}  // namespace
}  // namespace Ivra::Testing
