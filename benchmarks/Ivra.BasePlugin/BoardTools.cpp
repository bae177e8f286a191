/*
 * Measures what tool items cost: frames while fingers move sliders or drag items, the wake-ups of
 * idle timers, and the opening of a universe of tool folders. A benchmark builds its own
 * ToolBoard; those that show items let the board rest before they measure, so that loading stays
 * out of the figures. The timed ones repeat their work themselves and hand a median to
 * SetIterationTime, while ShowTimers fills counters. The promises at the end find their results by
 * the benchmark's function name, plus "/0" or "/1" for its argument, so renaming a function or a
 * counter means changing them too.
 */
#include <QFile>

#include "Ivra.BasePlugin/Calculator/CalculatorPlugin.h"
#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.BasePlugin/ScaleRuler/ScaleRulerPlugin.h"
#include "Ivra.BasePlugin/Simulators/Loan/LoanSimulatorPlugin.h"
#include "Ivra.BasePlugin/Simulators/Loan/LoanSimulatorViewModel.h"
#include "Ivra.BasePlugin/Simulators/Savings/SavingsPlanSimulatorPlugin.h"
#include "Ivra.BasePlugin/Timer/TimerPlugin.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.UI/Controls/Board/BoardItem.h"
#include "Ivra.UI/FrameWatch.h"
#include "Support/Board/OpenBoard.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {
namespace {

// Both counts are odd, so that the median is a measured sample and not the mean of two.
constexpr int frames = 201;
constexpr int openings = 41;
// The centres of the four quarters of a 1920 by 1080 board. An item of 900 by 490 around the first
// covers x 30 to 930 and y 25 to 515, so four of them lie side by side without overlapping.
const QPointF corners[] = {{480, 270}, {1440, 270}, {480, 810}, {1440, 810}};

class ToolBoard : public Testing::OpenBoard {
 public:
  // This body runs before the base class is destroyed, so the container is emptied while the board
  // still exists.
  ~ToolBoard() override { Ioc::Instance().Clear(); }  // For the next.
  ToolBoard() : OpenBoard({1920, 1080}) {
    Project.Register<BasePlugin::ImagePlugin>();
    Project.Register<BasePlugin::LoanSimulatorPlugin>();
    Project.Register<BasePlugin::SavingsPlanSimulatorPlugin>();
    Project.Register<BasePlugin::TimerPlugin>();
    Project.Register<BasePlugin::CalculatorPlugin>();
    Project.Register<BasePlugin::ScaleRulerPlugin>();
    // Plain folders get their kind by hand, without a plugin. OpenFolders/0 needs it for names
    // that have no ending.
    const auto folder = std::make_shared<Sdk::ItemExtensionInfo>();
    folder->Id = Sdk::CoreItemExtensionInfos::Folder;
    folder->SetExtension<Sdk::IItemExtension>();
    Project.Register(folder);
    QImage pixels(900, 490, QImage::Format_RGB32);
    pixels.fill(Qt::darkCyan);
    Project.Write("Picture.png", EncodePng(pixels));
    Project.Write("Loan.simupret/_meta.json", "{}");
    // An hour outlasts the 201 steps of 16 ms, about 3.2 s, by which MoveFingers advances the
    // clock. A timer that was started is thus still running in the last frame.
    Project.Write("Clock.timer/_meta.json", R"({"timer": {"duration": "1h"}})");
  }

  /// The median time of a frame in which these fingers have moved to and fro.
  double MoveFingers(const std::vector<QPointF>& from) {
    FrameWatch watch(Hands.Window());
    // The fingers go down before the first sample and are not lifted at the end. Each benchmark
    // calls this once on a board of its own.
    for (int finger = 0; finger < std::ssize(from); ++finger) Hands.Press(finger, from[finger]);
    std::vector<double> times;
    for (int frame = 0; frame < frames; ++frame) {
      std::map<int, QPointF> fingers;
      // The offset swings between 10 and 110 pixels to the right of where the finger went down: 60
      // in frame 0, almost 110 in frame 16.
      for (int finger = 0; finger < std::ssize(from); ++finger)
        fingers[finger] = from[finger] + QPointF(60 + 50 * std::sin(frame / 10.0), 0);
      Clock.Advance(16ms);
      // What the clock's step has planned is drawn first and not recorded, so that the sample
      // holds the frame with the moves. All fingers move within that one frame.
      watch.DrawPlanned();
      times.push_back(watch.Draw([&] { Hands.Move(fingers); }).Whole);
    }
    return Median(std::move(times));
  }
};

void MoveFourSliders(benchmark::State& state) {
  ToolBoard board;
  std::vector<QPointF> sliders;
  for (const QPointF corner : corners) {
    board.Show("Loan.simupret", {corner, {900, 490}});
    board.Rest();
    // Asked right after each Show, while the newest item is on top. After the loop the same name
    // would give one slider four times.
    sliders.push_back(board.Hands.CentreOf("Amount"));  // The topmost.
  }
  for (auto _ : state) state.SetIterationTime(board.MoveFingers(sliders));
  // Compares the models with the screen once the timing is over: the text of each loan's credit
  // must be found there. Frames that came fast because the figures were left out thus fail the
  // benchmark. The cast throws if an item is no loan.
  for (const UI::BoardItem* item : board->AllItems()) {
    const auto& loan = dynamic_cast<BasePlugin::LoanSimulatorViewModel&>(*item->Instance().ExtensionView());
    if (!board.Hands.TryFind(loan.Credit().Text)) state.SkipWithError("a figure lags behind its slider");
  }
}
// One iteration is enough, as MoveFingers repeats the frame itself. The manual time is that median
// in seconds, which the report shows in milliseconds.
BENCHMARK(MoveFourSliders)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

void DragFourPictures(benchmark::State& state) {
  ToolBoard board;
  for (const QPointF corner : corners) board.Show("Picture.png", {corner, {900, 490}});
  board.Rest();
  for (auto _ : state) state.SetIterationTime(board.MoveFingers({std::begin(corners), std::end(corners)}));
}
BENCHMARK(DragFourPictures)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

bool isMediaEngineLoaded() {
  // Linux lists here what is mapped into the process, shared libraries included. The answer
  // therefore covers the whole process and not just one board, and it is also false where the list
  // can't be opened.
  QFile maps("/proc/self/maps");
  return maps.open(QFile::ReadOnly) && maps.readAll().contains("libmpv");
}

/// Four timers that nobody has started.
void ShowTimers(benchmark::State& state) {
  ToolBoard board;
  for (const QPointF corner : corners) board.Show("Clock.timer", {corner, {426, 240}});
  board.Rest();
  // What the first minute sets off may plan something later, which the second round then uses up.
  for (int i = 0; i < 2; ++i) {  // Until the board has calmed down, also after the last buttons came.
    board.Clock.Advance(1min);
    IdleFor(1s);
  }
  for (auto _ : state) {
    // Created after the calming, so that it counts the frames of the coming second alone. The
    // pending timers are read before that second, as they stand at rest.
    const FrameWatch watch(board.Hands.Window());
    const size_t timersBefore = board.Clock.PendingTimers();
    IdleFor(1s);
    state.counters["frames"] = watch.Count.load();
    state.counters["timers"] = static_cast<double>(timersBefore);
    state.counters["engine"] = isMediaEngineLoaded();
  }
}
BENCHMARK(ShowTimers)->Iterations(1);

/// Drags one picture beside four timers, which run if the argument is 1.
void DragBesideTimers(benchmark::State& state) {
  ToolBoard board;
  for (const QPointF corner : corners) {
    board.Show("Clock.timer", {corner, {426, 240}});
    board.Rest();
    // Tapped inside the loop for the same reason as the sliders: "Start" is then the button of the
    // timer just shown.
    if (state.range()) board.Hands.Tap("Start");
  }
  // The picture covers y 430 to 650, between the timers that end at 390 and those that begin at
  // 690. Moving sideways, it crosses none of them.
  board.Show("Picture.png", {{960, 540}, {400, 220}});
  board.Rest();
  for (auto _ : state) state.SetIterationTime(board.MoveFingers({{960, 540}}));
}
BENCHMARK(DragBesideTimers)->Arg(0)->Arg(1)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

/// Opens a universe of 500 folders, which are tools if the argument is 1.
void OpenFolders(benchmark::State& state) {
  ToolBoard board;
  // Taken in turn by i % 5, so there are 100 of each kind. Folder 7 becomes "Folder 7.countdown",
  // or just "Folder 7" if the argument is 0.
  const char* kinds[] = {".simupret", ".simuinvest", ".countdown", ".calculator", ".scaleruler"};
  for (int i = 0; i < 500; ++i)
    board.Project.Write(QString("Folder %1%2/_meta.json").arg(i).arg(state.range() ? kinds[i % 5] : ""), "{}");
  // The first opening isn't timed, so the samples compare repeated openings only.
  board.Project.Open();
  for (auto _ : state) {
    std::vector<double> times;
    for (int i = 0; i < openings; ++i) {
      const auto start = Stopwatch::now();
      board.Project.Open();
      times.push_back(std::chrono::duration<double>(Stopwatch::now() - start).count());
    }
    state.SetIterationTime(Median(std::move(times)));
  }
  // Guards the ratio: a universe that ignored the folders would open quickly and prove nothing.
  if (board.Project->UniverseRootItem()->Content().Count() < 500) state.SkipWithError("the folders are no items");
}
BENCHMARK(OpenFolders)->Arg(0)->Arg(1)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

const Promise sliders("a frame while four sliders move, beside four pictures",
                      Ratio("MoveFourSliders", "DragFourPictures"), AtMost(1.5));
const Promise timers("a frame of a drag beside four running timers, beside four that stand",
                     Ratio("DragBesideTimers/1", "DragBesideTimers/0"), AtMost(1.25));
// With a limit of 0, a single frame, pending timer or loaded engine breaks these three promises.
const Promise frameless("frames drawn in a second for four timers that stand", Counter("ShowTimers", "frames", ""),
                        AtMost(0));
const Promise asleep("what wakes them", Counter("ShowTimers", "timers", ""), AtMost(0));
const Promise engine("media engines loaded for them", Counter("ShowTimers", "engine", ""), AtMost(0));
const Promise universe("a universe of 500 tools beside one of 500 folders", Ratio("OpenFolders/1", "OpenFolders/0"),
                       AtMost(1.2));

}  // namespace
}  // namespace Ivra::Benchmarking
