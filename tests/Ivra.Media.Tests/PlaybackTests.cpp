#include <gtest/gtest.h>

#include "Ivra.Media/Controls/ControlBarViewModel.h"
#include "Ivra.Media/Playback/Playback.h"
#include "Support/ManualClock.h"
#include "Support/Printing.h"

namespace Ivra::Testing {
namespace {

using namespace Media;
using enum PlayerState;

struct TenSeconds final : IPlayableMedia {
  QSize MediaSize() const override { return {}; }
  Milliseconds Duration() const override { return 10s; }
  std::shared_ptr<Framework::IIvraFile> File() const override { return nullptr; }
};

/// Takes 100 ms to open any file, and plays it for ten seconds.
struct FakePlayer final : IMediaPlayer {
  bool IsPlaying = false, IsLooping = false, IsMuted = false, IsBroken = false;
  Milliseconds At{0};
  Timer Opening, Running;

  void Open(std::shared_ptr<Framework::IIvraFile>, Milliseconds start) override {
    SetPlaying(false);
    At = start;
    Opening.Start(100ms, [this] { IsBroken ? Failed.Raise("broken") : Opened.Raise(); });
  }
  void SetPlaying(bool isPlaying) override {
    IsPlaying = isPlaying;
    if (!isPlaying) return Running.Stop();
    Running.StartRepeating(50ms, [this] {
      if ((At += 50ms) < 10s) return;
      At = IsLooping ? 0s : 10s;
      if (IsLooping) return;
      SetPlaying(false);
      Ended.Raise();
    });
  }
  void Seek(Milliseconds position) override { At = position; }
  void SetLooping(bool isLooping) override { IsLooping = isLooping; }
  void SetMuted(bool isMuted) override { IsMuted = isMuted; }
  void SetFrameSize(QSize) override {}
  Milliseconds Position() const override { return At; }
  Milliseconds Duration() const override { return 10s; }
};

/// Has just begun to open its first entry. More than one make a playlist.
struct Show {
  Show(size_t entries, PlayableControls controls) {
    Film.emplace(Player, MediaSources{{entries, std::make_shared<TenSeconds>()}, entries > 1}, std::move(controls));
    Listening += Film->RequestClose.Subscribe([this] { ++Closes; });
    Film->SetLooping(Film->Controls().IsLoopingEnabled);
    Film->Start();
  }
  Playback* operator->() { return &*Film; }

  ManualClock Clock;
  FakePlayer Player;
  std::optional<Playback> Film;
  int Closes = 0;
  Subscriptions Listening;
};

const PlayableControls playing{.AutoPlay = true, .AutoRewind = false};

TEST(Playback, DoesAtAnEndWhatItsSettingsSay) {
  const struct {
    const char* Why;
    size_t Entries;
    PlayableControls Controls;
    Milliseconds After;
    PlayerState State;
    size_t Index;
    int Second;
  } cases[] = {
      {"stays at the end", 1, playing, 12s, Ended, 0, 10},
      {"rewinds", 1, {.AutoPlay = true}, 12s, Paused, 0, 0},
      {"loops", 1, {.IsLoopingEnabled = true, .AutoPlay = true}, 12s, Playing, 0, 1},
      {"waits to be started", 1, {}, 12s, None, 0, 0},
      {"starts late", 1, {.AutoPlay = true, .AutoPlayDelay = 2500ms}, 5s, Playing, 0, 2},
      {"breaks between entries", 2, playing, 12s, PlaylistBreak, 0, 10},
      {"runs through", 2, {.AutoPlay = true, .NoPause = true}, 12s, Playing, 1, 11},
      {"a list rests after its rewind", 2, {.AutoPlay = true, .NoPause = true}, 22s, Paused, 0, 0},
      {"pause points replace breaks", 2, {.AutoPlay = true, .PauseAt = {15s}}, 18s, TimestampReached, 1, 15},
      {"a list loops as a whole", 2, {.IsLoopingEnabled = true, .AutoPlay = true, .NoPause = true}, 22s, Playing, 0, 1},
  };
  for (const auto& c : cases) {
    Show show(c.Entries, c.Controls);
    show.Clock.Advance(c.After);
    EXPECT_EQ(show->State(), c.State) << c.Why;
    EXPECT_EQ(show.Player.IsPlaying, c.State == Playing) << c.Why;
    EXPECT_EQ(show->SourceIndex(), c.Index) << c.Why;
    EXPECT_EQ(show->Position() / 1s, c.Second) << c.Why;
  }
}

TEST(Playback, PlaysOnFromAnEndAndKeepsTheUsersSound) {
  Show show(2, {.AutoRewind = false, .Mute = true});
  EXPECT_TRUE(std::exchange(show.Player.IsMuted, false));
  for (const size_t index : {0, 1, 0}) {
    show->Play();
    show.Clock.Advance(1s);
    EXPECT_EQ(show->SourceIndex(), index);
    EXPECT_TRUE(show.Player.IsPlaying);
    show.Clock.Advance(10s);
  }
  EXPECT_FALSE(show.Player.IsMuted);
}

TEST(Playback, WaitsAtItsEndAndThenPlaysAnew) {
  Show show(1, playing);
  show->StartPaused(10s);
  show.Clock.Advance(1s);
  EXPECT_FALSE(show.Player.IsPlaying);
  show->Play();
  show.Clock.Advance(1s);
  EXPECT_EQ(show->Position(), 1s);
}

TEST(Playback, ThatComesBackBetweenTwoEntriesPlaysTheNext) {
  Show show(2, playing);
  show.Clock.Advance(12s);
  show.Player.At -= 40ms;  // Where the last frame begins.
  show->StartPaused(show->Position());
  show.Clock.Advance(1s);
  EXPECT_EQ(show->State(), PlaylistBreak);
  show->Play();
  show.Clock.Advance(1s);
  EXPECT_EQ(show->SourceIndex(), 1);
  EXPECT_EQ(show->State(), Playing);
}

TEST(Playback, SeeksOverTheWholeList) {
  const struct {
    Milliseconds Target;
    size_t Index;
    Milliseconds Within;
  } steps[] = {{15s, 1, 5s}, {4s, 0, 4s}, {30s, 2, 10s}, {31s, 2, 10s}, {22s, 2, 2s}};
  Show show(3, {});
  for (const auto& step : steps) {
    show->Seek(step.Target);
    show.Clock.Advance(100ms);
    EXPECT_EQ(show->SourceIndex(), step.Index) << step.Target.count();
    EXPECT_EQ(show.Player.At, step.Within) << step.Target.count();
    EXPECT_EQ(show->State(), Paused) << "it stands there, and doesn't wait for its beginning";
  }
  show->JumpNext();
  EXPECT_EQ(show->SourceIndex(), 0);
  show->JumpPrevious();
  EXPECT_EQ(show->SourceIndex(), 2);
}

TEST(Playback, RestsAfterSeeksAndAPauseEndsTheRest) {
  Show show(1, playing);
  show.Clock.Advance(1s);
  for (const auto target : {2s, 3s, 4s}) {
    show->Seek(target);
    show.Clock.Advance(299ms);
    EXPECT_FALSE(show.Player.IsPlaying);
  }
  show.Clock.Advance(1ms);
  EXPECT_TRUE(show.Player.IsPlaying);

  show->Seek(5s);
  show->PlayOrPause();
  show.Clock.Advance(1s);
  EXPECT_FALSE(show.Player.IsPlaying);
  EXPECT_EQ(show->State(), Paused);
}

TEST(Playback, StopsAtThePointsAheadInEachRound) {
  Show show(1, {.IsLoopingEnabled = true, .AutoPlay = true, .PauseAt = {3s, 6s}});
  show.Clock.Advance(1s);
  show->Seek(4s);
  for (const int second : {6, 3, 6}) {
    show.Clock.Advance(9s);
    EXPECT_EQ(show->State(), TimestampReached);
    EXPECT_EQ(show->Position() / 1s, second);
    show->Play();
  }
}

TEST(Playback, LeavesItsEndByASeekOrALoop) {
  Show show(1, playing);
  show.Clock.Advance(11s);
  show->SetLooping(true);
  EXPECT_TRUE(show.Player.IsPlaying);
  show->SetLooping(false);
  show.Clock.Advance(11s);
  show->Seek(3s);
  show.Clock.Advance(1s);
  EXPECT_EQ(show->State(), Paused);
  EXPECT_EQ(show->Position(), 3s);
}

TEST(Playback, TakesWhatItPutOffWithIt) {
  Show show(1, {.AutoPlay = true, .AutoPlayDelay = 2s, .AutoClose = true, .AutoCloseDelay = 2s});
  show.Clock.Advance(14s);
  EXPECT_EQ(show.Closes, 0);
  show.Clock.Advance(1s);
  EXPECT_EQ(show.Closes, 1);

  show->Play();
  show.Clock.Advance(11s);
  show.Film.reset();
  EXPECT_EQ(show.Clock.PendingTimers(), 0);
}

TEST(Playback, DoesNotStartByItselfOnceItWasPaused) {
  for (const auto wait : {0s, 1s}) {
    Show show(1, {.AutoPlay = true, .AutoPlayDelay = 2s});
    show.Clock.Advance(wait);
    show->Pause();
    show.Clock.Advance(5s);
    EXPECT_FALSE(show.Player.IsPlaying);
  }
}

TEST(Playback, StaysInErrorUntilAnotherEntryIsChosen) {
  Show show(2, playing);
  show.Player.IsBroken = true;
  show.Clock.Advance(1s);
  show->PlayOrPause();
  EXPECT_EQ(show->State(), Error);

  show.Player.IsBroken = false;
  show->JumpNext();
  show.Clock.Advance(1s);
  EXPECT_EQ(show->State(), Playing);
}

TEST(ControlBar, HidesWhenLeftAloneButNotUnderAFinger) {
  ManualClock clock;
  ControlBarViewModel bar(false), steady(true);
  std::vector<Milliseconds> seeks;
  const Subscription seeking = bar.SeekRequested.Subscribe([&](Milliseconds target) { seeks.push_back(target); });
  clock.Advance(4s);
  bar.ShowTime(4s, 65min);
  bar.Show();
  clock.Advance(1s);
  EXPECT_FALSE(bar.IsShown());
  EXPECT_TRUE(steady.IsShown());
  EXPECT_EQ(bar.DurationText(), "1:05:00");

  bar.Show();
  bar.HoldSlider(true);
  bar.MoveSlider(30);
  bar.MoveSlider(90);
  bar.ShowTime(5s, 65min);
  clock.Advance(10s);
  EXPECT_TRUE(bar.IsShown());
  EXPECT_EQ(bar.PositionText(), "01:30");
  bar.HoldSlider(false);
  EXPECT_EQ(seeks, std::vector<Milliseconds>{90s});
}

}  // namespace
}  // namespace Ivra::Testing
