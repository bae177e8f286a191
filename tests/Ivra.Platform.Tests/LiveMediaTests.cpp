#include <gmock/gmock.h>
#include <QCoreApplication>
#include <QFileInfo>
#include <QProcess>

#include "Ivra.Platform/Live/FilmRecorder.h"
#include "Ivra.Platform/Live/ILiveMedia.h"
#include "Support/SoundServer.h"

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

TEST(FilmRecorder, KeepsWhatIsFilmedWhenTheSoundFails) {
  const TempFolder folder;
  SoundServer server;
  const FilePath file = folder / "film.mp4";
  QImage frame(64, 64, QImage::Format_RGB32);
  frame.fill(Qt::red);
  std::optional<QString> failure;
  FilmRecorder film(file, frame.size(), "speakers.monitor", [&](const QString& why) { failure = why; });
  WaitUntil([&] {
    film.Add(frame);
    if (QFileInfo(file.ToString()).size() > 0) server.Kill();
    return failure.has_value();
  });
  EXPECT_EQ(*failure, "");
}

/// The real thing, on a camera and a sound server of its own.
class LiveMedia : public testing::Test {
 protected:
  /// Before the first use, for Qt looks for its server only once.
  static void SetUpTestSuite() {
    machine = new TempFolder;
    machine->Write("camera", "YUY2");
    qputenv("KOVA_TEST_CAMERA", (*machine / "camera").ToString().toUtf8());
    qputenv("GST_PLUGIN_PATH", (QCoreApplication::applicationDirPath() + "/camera").toUtf8());
    qputenv("GST_REGISTRY_FORK", "no");

    server = new SoundServer;
  }
  static void TearDownTestSuite() {
    delete std::exchange(server, nullptr);
    delete std::exchange(machine, nullptr);
  }

  static inline TempFolder* machine = nullptr;
  static inline SoundServer* server = nullptr;
  const std::shared_ptr<ILiveMedia> media = CreateLiveMedia();
};

TEST_F(LiveMedia, PlaysACameraAsOftenAsItIsPluggedIn) {
  if (QT_VERSION >= QT_VERSION_CHECK(6, 5, 0))
    GTEST_SKIP() << "This Qt asks no GStreamer for cameras, and so finds none of ours.";
  std::optional<CaptureDevices> devices;
  QString failure;
  const auto watching = media->WatchDevices([&](const CaptureDevices& present) { devices = present; });
  const auto fail = [&](const QString& why) { failure = why; };
  for (const char* format : {"YUY2", "Y42B", "YV12", "NV12", "BGRx"}) {
    SCOPED_TRACE(format);
    machine->Write("camera", format);
    WaitUntil([&] { return devices && devices->Video.size() == 1; });
    const QString id = devices->Video[0].Id;
    EXPECT_EQ(devices->Video[0].Name, "Test camera");
    {
      QImage picture;
      const LiveFeed feed([&](const QImage& frame) { picture = frame; });
      const auto camera = media->StartCamera(id, /*isMirrored=*/false, feed.Sink(), fail);
      WaitUntil([&] { return !picture.isNull() || !failure.isEmpty(); });
      ASSERT_EQ(failure, "");
      EXPECT_EQ(picture.size(), QSize(1023, 600));
      const QColor color = picture.pixelColor(1000, 599);
      EXPECT_GT(color.red(), 250);
      EXPECT_LT(color.green(), 10);
      EXPECT_LT(color.blue(), 10);
      EXPECT_EQ(color.alpha(), 255);
    }
    QFile::remove((*machine / "camera").ToString());
    WaitUntil([&] { return devices->Video.empty(); });
  }
  const auto gone = media->StartCamera("unplugged", false, [](QImage) { ADD_FAILURE(); }, fail);
  WaitUntil([&] { return !failure.isEmpty(); });
}

TEST_F(LiveMedia, NoticesAMicrophoneThatIsPluggedInLater) {
  QStringList names;
  const auto watching = media->WatchDevices([&](const CaptureDevices& devices) {
    names.clear();
    for (const DeviceInformation& microphone : devices.Audio) names << microphone.Name;
  });
  const QString module =
      SoundServer::Run("pactl", {"load-module", "module-null-source", "source_name=m", "description=Headset"});
  WaitUntil([&] { return names.contains("Headset"); });
  if (QT_VERSION >= QT_VERSION_CHECK(6, 5, 0))
    GTEST_SKIP() << "This Qt forgets a microphone only when another one comes.";
  SoundServer::Run("pactl", {"unload-module", module.trimmed()});
  WaitUntil([&] { return !names.contains("Headset"); });
}

TEST_F(LiveMedia, MicrophonesEndWhileOthersAreHeard) {
  QString id;
  const auto watching = media->WatchDevices([&](const CaptureDevices& devices) {
    if (!devices.Audio.empty()) id = devices.Audio[0].Id;
  });
  SoundServer::Run("pactl", {"load-module", "module-remap-source", "source_name=echo", "master=speakers.monitor"});
  WaitUntil([&] { return !id.isEmpty(); });
  std::array<ILiveMedia::Running, 8> microphones;
  for (int run = 0; run < 50; ++run)
    microphones[run % microphones.size()] =
        media->StartMicrophone(id, [](const QString& why) { ADD_FAILURE() << why.toStdString(); });
}

TEST_F(LiveMedia, TheSpeakersPlayWithoutAGap) {
  constexpr int rate = 44100;
  QProcess ear;
  ear.start("parec", {"--device=speakers.monitor", "--raw", "--format=float32le", "--channels=1", "--latency-msec=20"});
  WaitUntil([&] { return ear.bytesAvailable() > 0; });

  const std::vector<float> second(rate, 0.5F);
  const auto speakers = media->OpenSpeakers([](const QString& why) { ADD_FAILURE() << why.toStdString(); });
  int heard = 0, longest = 0, sinceLast = 2 * rate;
  WaitUntil([&] {
    // A busy machine may let the sound server wait for one of them.
    if (sinceLast >= 2 * rate) {
      speakers.Play({rate, 1, QByteArray(reinterpret_cast<const char*>(second.data()), rate * sizeof(float))});
      sinceLast = 0;
    }
    float sample = 0;
    while (ear.read(reinterpret_cast<char*>(&sample), sizeof sample) == sizeof sample) {
      heard = sample > 0.4F ? heard + 1 : 0;
      ++sinceLast;
      longest = std::max(longest, heard);
    }
    return longest > 0.9 * rate;
  });
  ear.kill();
  ear.waitForFinished();
}

}  // namespace
}  // namespace Ivra::Platform
