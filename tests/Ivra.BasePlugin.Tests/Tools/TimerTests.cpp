#include <gtest/gtest.h>

#include "Ivra.BasePlugin/Timer/DurationText.h"
#include "Ivra.BasePlugin/Timer/TimerPlugin.h"
#include "Ivra.BasePlugin/Timer/TimerViewModel.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Core/Items/Item.h"
#include "Support/Board/OpenBoard.h"

namespace Ivra::Testing {
namespace {

using namespace BasePlugin;

TEST(DurationText, IsReadFromNamesInTwoLanguages) {
  const struct {
    const char* Text;
    std::optional<Milliseconds> Duration;
  } cases[] = {{"Cuisson 5min", 5min},
               {"1h30m", 90min},
               {"1h30", 90min},
               {"2 heures, 1heure05 - 7", 1h + 5min + 7s},
               {"90", 90s},
               {"120s", 2min},
               {"120MIN", 2h},
               {"2heures", 2h},
               {"12h60m99", 13h + 99s},
               {"01 - Break 5min", 5min},
               {"5min 2", 5min + 2s},
               {"5 min", 5s},
               {"05:00", 0s},
               {"99999999999999999999h", 1'000'000h},
               {"Break", std::nullopt}};
  for (const auto& c : cases) EXPECT_EQ(ParseDuration(c.Text), c.Duration) << c.Text;
  EXPECT_EQ(ParseDuration("05:30", "mm:ss"), 5min + 30s);
  EXPECT_EQ(ParseDuration("5 minutes", "mm:ss"), std::nullopt);
  EXPECT_EQ(ParseDuration("1.02", "h.mm"), 62min);
}

/// Says by itself when it has opened, and when it ends.
struct FakePlayer final : Media::IMediaPlayer {
  explicit FakePlayer(std::vector<QString>& calls) : Calls(calls) {}
  void Open(std::shared_ptr<IIvraFile>, Milliseconds) override { Calls.push_back("open"); }
  void SetPlaying(bool isPlaying) override { Calls.push_back(isPlaying ? "play" : "pause"); }
  void Seek(Milliseconds) override {}
  void SetLooping(bool) override {}
  void SetMuted(bool) override {}
  void SetFrameSize(QSize) override {}
  Milliseconds Position() const override { return {}; }
  Milliseconds Duration() const override { return {}; }
  std::vector<QString>& Calls;
};

TEST(Alarm, RingsFiveTimesUnlessItIsSilenced) {
  std::vector<QString> calls;
  auto owned = std::make_unique<FakePlayer>(calls);
  FakePlayer& player = *owned;
  Alarm alarm(std::move(owned), nullptr);
  alarm.Ring();
  EXPECT_EQ(calls, std::vector<QString>{"open"}) << "nothing can be played yet";
  player.Opened.Raise();
  for (int i = 0; i < 7; ++i) player.Ended.Raise();
  EXPECT_EQ(std::ranges::count(calls, "play"), 5);

  alarm.Ring();
  alarm.Silence();
  EXPECT_EQ(calls.back(), "pause");
  player.Ended.Raise();
  EXPECT_EQ(calls.back(), "pause");
}

struct Timers : testing::Test {
  Timers() { Board.Project.Register<TimerPlugin>(); }

  UI::BoardItem& Show(const QString& folder, const QByteArray& settings = R"({"timer": {"silent": true}})") {
    Board.Project.Write(folder + "/_meta.json", settings);
    UI::BoardItem& item = Board.Show(folder, {{400, 300}, {639, 360}});
    Board.Rest();
    return item;
  }
  TimerViewModel& Model(UI::BoardItem& item) { return dynamic_cast<TimerViewModel&>(*item.Instance().ExtensionView()); }
  std::shared_ptr<MenuAction> Action(UI::BoardItem& item, const QString& key) {
    for (const auto& action : item.Instance().MenuActions().Snapshot())
      if (action->Key() == key) return action;
    return nullptr;
  }
  QString Time(UI::BoardItem& item) {
    TimerViewModel& timer = Model(item);
    timer.ShowTime();
    return timer.Hours() + ':' + timer.Minutes() + ':' + timer.Seconds() + ',' + timer.Milliseconds();
  }

  OpenBoard Board{{1280, 800}};
};

TEST_F(Timers, ACountdownEndsAtZeroThoughNothingIsDrawn) {
  UI::BoardItem& item = Show("Break 5min.countdown");
  EXPECT_EQ(item.Instance().Item()->Name(), "00:05:00");
  EXPECT_FALSE(Action(item, "Stopwatch")) << "only a plain timer can be switched";
  Board.Hands.Tap("Start");
  Board.Clock.Advance(90s + 250ms);
  EXPECT_EQ(Time(item), "00:03:29,75");
  Board.Hands.SavePicture("timer-running");
  Board.Hands.Tap("Pause");
  Board.Clock.Advance(1h);
  EXPECT_EQ(Time(item), "00:03:29,75");
  Board.Hands.Tap("Start");
  Board.Clock.Advance(4min);
  EXPECT_EQ(Model(item).State(), TimerViewModel::TimerState::Ticked);
  EXPECT_EQ(Time(item), "00:00:00,00");
  Board.Hands.SavePicture("timer-ended");
  Board.Hands.Tap("Silence");
  EXPECT_EQ(Time(item), "00:05:00,00");
}

TEST_F(Timers, GoOnWhenTheirProjectIsOpenedAnew) {
  for (const bool runs : {true, false}) {
    UI::BoardItem& item = Show("Break 5min.countdown");
    Board.Hands.Tap("Start");
    Board.Clock.Advance(2min);
    if (!runs) Board.Hands.Tap("Pause");
    Model(item).StoreRun();
    const JsonObject data = item.Instance().Data().GetInternalStore();
    Board.Hands.Tap("Close");
    const Milliseconds closed = Board.Clock.Elapsed();
    Board.Clock.Advance(30s);

    TimerViewModel& again = Model(Board.Show("Break 5min.countdown", {{400, 300}, {639, 360}}, data));
    const Milliseconds left = 3min - (runs ? Board.Clock.Elapsed() - closed : 0s);
    EXPECT_EQ(again.EllapsedTime(), left / 1s) << runs;
    Board.Clock.Advance(left);
    EXPECT_EQ(again.State() == TimerViewModel::TimerState::Ticked, runs);
    Board.Hands.Tap("Close");
    Board.Rest();
  }
}

TEST_F(Timers, CountTheHoursOfSeveralDays) {
  Board.Project.Write("Race.stopwatch/_meta.json", "{}");
  UI::BoardItem& launch = Show("Launch 30h.countdown");
  EXPECT_EQ(Model(launch).Duration(), "30:00:00");
  Board.Hands.Tap("Set the duration");
  Board.Hands.Tap("More minutes");
  EXPECT_EQ(Time(launch), "30:01:00,00");
  Board.Hands.Tap("Close");
  UI::BoardItem& race = Show("Race.stopwatch");
  Board.Hands.Tap("Start");
  Board.Clock.Advance(101h);
  EXPECT_EQ(Time(race), "101:00:00,00");
  Board.Hands.SavePicture("timer-days");
}

TEST_F(Timers, ANumberThatOrdersThemIsNoDuration) {
  Board.Project.Write("02 Race 3.stopwatch/_meta.json", "{}");
  UI::BoardItem& item = Show("01 Break.countdown");
  EXPECT_EQ(item.Instance().Item()->Name(), "Break");
  EXPECT_EQ(Time(item), "00:01:00,00");
  EXPECT_EQ(Show("02 Race 3.stopwatch").Instance().Item()->Name(), "Race 3");
}

TEST_F(Timers, ACountdownNamedByItsDurationIsCalledSoBeforeItOpens) {
  const struct {
    const char* Folder;
    const char* Settings;
    const char* Name;
  } cases[] = {{"2s.countdown", "{}", "00:00:02"},
               {"1h 30m.timer", "{}", "01:30:00"},
               {"3min.countdown", R"({"name": "Tea"})", "Tea"},
               {"Round 2.countdown", R"({"timer": {"duration": "10min"}})", "Round 2"}};
  for (const auto& c : cases) Board.Project.Write(QString(c.Folder) + "/_meta.json", c.Settings);
  for (const auto& c : cases) EXPECT_EQ(Board.Project.Find(c.Folder)->Name(), c.Name);
}

TEST_F(Timers, AnEditedCountdownStartsWithWhatItShows) {
  UI::BoardItem& item = Show("Break 58s.countdown");
  Board.Hands.Tap("Start");
  Board.Clock.Advance(20s);
  Board.Hands.Tap("Set the duration");
  EXPECT_EQ(Model(item).State(), TimerViewModel::TimerState::Stopped) << "it pauses first";
  Board.Clock.Advance(1min);
  EXPECT_EQ(Time(item), "00:00:38,00");

  Board.Hands.Tap("Set the duration");
  for (int i = 0; i < 3; ++i) Board.Hands.Tap("More seconds");
  Board.Hands.Tap("Fewer hours");
  Board.Hands.SavePicture("timer-editing");
  EXPECT_EQ(item.Instance().Data().GetValue("timer.duration", ""), "23:00:01");
  Board.Hands.Tap("Start");
  Board.Clock.Advance(1s);
  EXPECT_EQ(Time(item), "23:00:00,00");
}

TEST_F(Timers, ACountdownOfMoreThanADayIsEditedHourByHour) {
  const UI::BoardItem& item = Show("Night 24h.countdown");
  Board.Hands.Tap("Set the duration");
  for (const auto& [button, duration] :
       {std::pair{"More hours", "25:00:00"}, {"Fewer hours", "24:00:00"}, {"Fewer hours", "23:00:00"}}) {
    Board.Hands.Tap(button);
    EXPECT_EQ(item.Instance().Data().GetValue("timer.duration", ""), duration);
  }
}

TEST_F(Timers, AHeldStepEndsWithTheFinger) {
  UI::BoardItem& item = Show("Break 10s.countdown");
  Board.Hands.Tap("Set the duration");
  Board.Hands.Press(0, Board.Hands.CentreOf("More seconds"));
  Board.Clock.Advance(1s);
  const QString reached = Time(item);
  EXPECT_GT(reached, "00:00:12,00");
  Board.Hands.Lift(0);
  EXPECT_EQ(Time(item), reached);
}

TEST_F(Timers, APlainTimerIsSwitchedFromItsMenuAndWhatRingsFallsSilent) {
  UI::BoardItem& item = Show("Clock 3s.timer", "{}");
  EXPECT_TRUE(Action(item, "Countdown")->IsChecked());
  Board.Hands.Tap("Start");
  Board.Clock.Advance(3s);
  EXPECT_EQ(Model(item).State(), TimerViewModel::TimerState::Ticked);

  Action(item, "Stopwatch")->Invoke();
  Settle();
  EXPECT_FALSE(Action(item, "Countdown")->IsChecked());
  EXPECT_TRUE(Action(item, "Stopwatch")->IsChecked());
  EXPECT_EQ(item.Instance().Data().GetValue("timer.type", ""), "Stopwatch");
  EXPECT_EQ(Model(item).State(), TimerViewModel::TimerState::Stopped);
  Board.Hands.Tap("Start");
  Board.Clock.Advance(61s);
  EXPECT_EQ(Time(item), "00:01:01,00");
  Board.Hands.SavePicture("stopwatch");
}

}  // namespace
}  // namespace Ivra::Testing
