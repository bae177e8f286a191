#include <gtest/gtest.h>

#include <QOffscreenSurface>
#include <QThread>
#include <future>

#include "Ivra.Media/Playback/Internal/MpvFrames.h"
#include "Ivra.Media/Playback/Internal/MpvStream.h"
#include "Support/Clips.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

using namespace Media;

TEST(MpvFramesTest, DrawsAlsoAFrameForWhichItComesLate) {
  const TempFolder folder;
  const QByteArray path = folder.Write("light.mp4", TrafficLight()).ToString().toUtf8();

  const MpvLibrary& mpv = MpvLibrary::Get();
  const std::unique_ptr<mpv_handle, decltype(mpv.mpv_terminate_destroy)> player(mpv.mpv_create(),
                                                                                mpv.mpv_terminate_destroy);
  // Scales as films do: the filter that newer versions of mpv choose by themselves may draw nothing but black.
  for (const auto& [name, value] :
       {std::pair{"vo", "libmpv"}, {"pause", "yes"}, {"audio", "no"}, {"scale", "bilinear"}})
    mpv.mpv_set_option_string(player.get(), name, value);
  ASSERT_EQ(mpv.mpv_initialize(player.get()), 0);
  QOffscreenSurface surface;
  surface.create();
  MpvFrames frames(*player, surface, [] {});
  const char* load[] = {"loadfile", path.constData(), nullptr};
  mpv.mpv_command_async(player.get(), 0, load);

  const QDeadlineTimer patience(Patience);
  while (mpv.mpv_wait_event(player.get(), 1)->event_id != MPV_EVENT_PLAYBACK_RESTART)
    ASSERT_FALSE(patience.hasExpired());
  QThread::msleep(300);  // It may offer the same frame again, and does so for 0.2 s.
  const QImage frame = frames.DrawIfChanged({160, 90}, true);
  ASSERT_FALSE(frame.isNull());
  EXPECT_EQ(ColorName(frame.pixelColor(80, 45)), "red");
}

TEST(MpvStreamTest, APlayerEndsWhileTheShareOfItsFilmIsSilent) {
  std::promise<void> silence;
  const auto isAsked = std::make_shared<std::atomic_bool>(false);
  const auto wait = [isAsked, answer = silence.get_future().share()](qint64, qint64) {
    *isAsked = true;
    answer.wait();
    return QByteArray();
  };
  Framework::BlockingReader film{1000, wait, FilePath("/mnt/share/film.mp4")};

  const MpvLibrary& mpv = MpvLibrary::Get();
  mpv_handle* const player = mpv.mpv_create();
  mpv.mpv_set_option_string(player, "vo", "libmpv");
  ASSERT_EQ(mpv.mpv_initialize(player), 0);
  mpv.mpv_stream_cb_add_ro(player, "ivra", &film, [](void* reader, char*, mpv_stream_cb_info* stream) {
    ServeStream(*static_cast<Framework::BlockingReader*>(reader), *stream);
    return 0;
  });
  const char* load[] = {"loadfile", "ivra://film", nullptr};
  mpv.mpv_command_async(player, 0, load);
  WaitUntil([&] { return isAsked->load(); });
  const auto end = std::async(std::launch::async, [&] { mpv.mpv_terminate_destroy(player); });
  EXPECT_EQ(end.wait_for(Patience), std::future_status::ready);
  silence.set_value();
}

TEST(MpvStreamTest, AFilmOnAStickThatWasPulledGoesOnOnceItsFileIsBack) {
  const TempFolder folder;
  const auto pulled = [](qint64, qint64) -> QByteArray { throw IOException("The stick is away."); };
  const auto readFrom = [&](const FilePath& film, bool isClosing) {
    mpv_stream_cb_info stream{};
    ServeStream({6, pulled, film}, stream);
    const QScopeGuard closing([&] { stream.close_fn(stream.cookie); });
    if (isClosing) stream.cancel_fn(stream.cookie);
    std::string bytes(6, ' ');
    return stream.read_fn(stream.cookie, bytes.data(), bytes.size()) < 0 ? "the end" : bytes;
  };
  EXPECT_EQ(readFrom(folder.Write("film.mp4", "frames"), false), "frames");
  EXPECT_EQ(readFrom(folder.Write("other.mp4", "another edition"), false), "the end");
  EXPECT_EQ(readFrom(folder.Path() / "away.mp4", true), "the end");
}

}  // namespace
}  // namespace Ivra::Testing
