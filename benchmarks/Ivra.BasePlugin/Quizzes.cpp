/*
 * Measures quizzes on a board: how long one takes to open, how soon a tap on an answer shows, and
 * what playing 200 pages costs in memory and in holds of the home thread. Each benchmark builds
 * its own QuizzBoard, which writes quizzes of a chosen length into the project and shows them. The
 * tap benchmarks differ only in the page or the neighbours they prepare, and then share one
 * measuring loop. Three of the promises compare two runs as a ratio, the other three bound a
 * counter from playing.
 */
#include <QFile>
#include <QPainter>

#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.BasePlugin/Quizz/Pages/QuizzAnswersPageViewModelBase.h"
#include "Ivra.BasePlugin/Quizz/QuizzPlugin.h"
#include "Ivra.BasePlugin/Quizz/QuizzViewModel.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.UI/Controls/Board/BoardItem.h"
#include "Ivra.UI/FrameWatch.h"
#include "Support/Board/OpenBoard.h"
#include "Support/HomeThreadWatch.h"
#include "Support/Memory.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {
namespace {

constexpr int rounds = 21;
constexpr int photosOnAPage = 4;

QByteArray photo() {
  QImage pixels(1600, 1200, QImage::Format_RGB32);
  QLinearGradient colors({}, pixels.rect().bottomRight());
  colors.setColorAt(0, Qt::darkCyan);
  QPainter(&pixels).fillRect(pixels.rect(), colors);
  return EncodeJpeg(pixels);
}

/// 1 once a film has been played, or is about to.
double loadedPlayers() {
  // Linux lists here the files mapped into this process, so a loaded library shows by its name. If
  // the list cannot be opened, the answer is 0.
  QFile maps("/proc/self/maps");
  return maps.open(QIODevice::ReadOnly) && maps.readAll().contains("libmpv") ? 1 : 0;
}

class QuizzBoard : public Testing::OpenBoard {
 public:
  QuizzBoard() : OpenBoard({1920, 1080}) {
    Project.Register<BasePlugin::QuizzPlugin>();
    Project.Register<BasePlugin::ImagePlugin>();
  }
  ~QuizzBoard() override { Ioc::Instance().Clear(); }  // For the next.

  // Writes a quiz folder with one question for each page and four photo answers for each question.
  // Every answer has a file of its own, such as 2-3.jpg for the last answer of the third page, so
  // 200 pages refer to 800 files, though all have the same bytes.
  void Define(const QString& name, int pages) {
    QByteArray xml = "<quizz><pages>";
    for (int page = 0; page < pages; ++page) {
      xml += "<questionPage text='Which?' valueKey='k" + QByteArray::number(page) + "'>";
      for (int i = 0; i < photosOnAPage; ++i) {
        const QString file = QString("%1-%2.jpg").arg(page).arg(i);
        xml += "<imageAnswer visual='" + file.toUtf8() + "'>Answer " + QByteArray::number(i) + "</imageAnswer>";
        Project.Write(name + ".quiz/" + file, _photo);
      }
      xml += "</questionPage>";
    }
    Project.Write(name + ".quiz/_questions.xml", xml + "</pages></quizz>");
  }
  UI::BoardItem& ShowQuiz(const QString& name, QPointF centre = {960, 540}) {
    return Show(name + ".quiz", {centre, {800, 450}});
  }
  static BasePlugin::QuizzViewModel& ModelOf(UI::BoardItem& quiz) {
    return dynamic_cast<BasePlugin::QuizzViewModel&>(*quiz.Instance().ExtensionView());
  }
  // Checks the first answer and turns the page through the view models, without a tap or a frame.
  // The current page is asked for at each call, since Next replaces it. The page must have at
  // least one answer, and the cast throws if that is of another kind.
  static void AnswerAndGoOn(BasePlugin::QuizzViewModel& quiz) {
    const auto* answers = quiz.CurrentPage()->property("answers").value<Framework::UI::ViewModelListModel*>();
    dynamic_cast<BasePlugin::QuizzAnswerViewModel&>(*answers->Get(0)).Check();
    quiz.Next();
  }

 private:
  // Encoded once for each board, before the constructor's body runs, and written by Define as
  // often as needed.
  const QByteArray _photo = photo();
};

void OpenQuiz(benchmark::State& state) {
  QuizzBoard board;
  constexpr int quizzes = 7;
  // Eight quizzes: number 0 is opened before the timing and takes the cost of the first opening, 1
  // to 7 are timed.
  for (int i = 0; i <= quizzes; ++i) board.Define(QString::number(i), static_cast<int>(state.range()));
  board.ShowQuiz("0");
  FrameWatch watch(board.Hands.Window());
  for (auto _ : state) {
    std::vector<double> times;
    for (int i = 1; i <= quizzes; ++i) {
      UI::BoardItem* quiz = nullptr;
      times.push_back(watch.Draw([&] { quiz = &board.ShowQuiz(QString::number(i)); }).Whole);
      // All quizzes take the same place. Hidden after its own measurement, this one is not drawn
      // again in the next one's frame.
      quiz->setVisible(false);
    }
    state.SetIterationTime(Median(times));
  }
}
BENCHMARK(OpenQuiz)->Arg(3)->Arg(200)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

/// At the pace of somebody who only taps, with a frame and a rest for each page.
void PlayAll(benchmark::State& state) {
  QuizzBoard board;
  board.Define("A", 200);
  auto& quiz = board.ModelOf(board.ShowQuiz("A"));
  board.Rest();
  board.Hands.Picture();
  // Read after the first page was drawn, so the counter shows only what going through the pages
  // adds.
  const double before = Testing::ResidentMegabytes();
  std::vector<double> holds;
  for (auto _ : state) {
    // The index counts from 0, so the loop makes 199 page changes and stops on the last page
    // without leaving it.
    while (quiz.CurrentPage()->Index() < 199) {
      IdleFor(30ms);
      // A new watch for each page, so that each value is the longest hold of one page change.
      const HomeThreadWatch watch;
      board.AnswerAndGoOn(quiz);
      IdleFor(60ms);
      board.Clock.Advance(300ms);  // The next page gets ready.
      IdleFor(60ms);
      holds.push_back(watch.LongestHoldInMs());
    }
    state.counters["more"] = Testing::ResidentMegabytes() - before;
    // Of 199 values, about ten may be longer than this one.
    state.counters["hold"] = Percentile(holds, 0.95);  // The longest is that of the machine's other work.
    state.counters["players"] = loadedPlayers();
  }
}
BENCHMARK(PlayAll)->Iterations(1)->Unit(benchmark::kMillisecond);

/// From a tap on an answer to the frame that shows it.
void measureTap(benchmark::State& state, QuizzBoard& board) {
  board.Rest();
  // Work that the opening left behind gets time to end, or it would slow the first taps.
  IdleFor(500ms);
  FrameWatch watch(board.Hands.Window());
  const QPointF answer = board.Hands.CentreOf("Answer 1");
  for (auto _ : state) {
    std::vector<double> times;
    for (int i = 0; i < 3 * rounds; ++i) {
      times.push_back(watch.Draw([&] { board.Hands.Tap(answer); }).Whole);
      // What a tap sets off after its first frame is finished and drawn here, so that it does not
      // fall into the next tap's time.
      board.Rest();
      IdleFor(5ms);
      watch.DrawPlanned();
    }
    state.SetIterationTime(Median(times));
  }
}

void TapOnPage(benchmark::State& state) {
  QuizzBoard board;
  // One page more than the largest argument, so that page 200, like page 2, still has a page after
  // it.
  board.Define("A", 201);
  auto& quiz = board.ModelOf(board.ShowQuiz("A"));
  while (quiz.CurrentPage()->Index() < state.range() - 1) board.AnswerAndGoOn(quiz);
  measureTap(state, board);
}
BENCHMARK(TapOnPage)->Arg(2)->Arg(200)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

void TapBesideQuizzes(benchmark::State& state) {
  QuizzBoard board;
  board.Define("A", 3);
  board.Define("B", 3);
  // With 800 by 450 each, three quizzes fill three corners without overlapping: the first spans 20
  // to 820 across and 25 to 475 down. The fourth corner is for the quiz that is tapped.
  for (const QPointF centre : {QPointF(420, 250), QPointF(1500, 250), QPointF(420, 830)}) board.ShowQuiz("B", centre);
  board.ShowQuiz("A", {1500, 830});
  measureTap(state, board);
}
BENCHMARK(TapBesideQuizzes)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

// Has the same layout as TapBesideQuizzes, with photos of the same size in place of the three
// neighbours, so the ratio of both shows what quizzes cost as neighbours.
void TapBesidePictures(benchmark::State& state) {
  QuizzBoard board;
  board.Define("A", 3);
  board.Project.Write("B.jpg", photo());
  for (const QPointF centre : {QPointF(420, 250), QPointF(1500, 250), QPointF(420, 830)})
    board.Show("B.jpg", {centre, {800, 450}});
  board.ShowQuiz("A", {1500, 830});
  measureTap(state, board);
}
BENCHMARK(TapBesidePictures)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

const Promise opening("a quiz of 200 pages beside one of 3", Ratio("OpenQuiz/200", "OpenQuiz/3"), AtMost(1.5));
const Promise memory("memory that playing 200 pages adds", Counter("PlayAll", "more", "MB"), AtMost(100));
const Promise hold("the home thread's longest hold in 19 of 20 page changes", Counter("PlayAll", "hold", "ms"),
                   AtMost(30));
const Promise players("players that a quiz without films loads", Counter("PlayAll", "players", ""), AtMost(0));
const Promise late("a tap on page 200 beside one on page 2", Ratio("TapOnPage/200", "TapOnPage/2"), AtMost(1.5));
const Promise neighbours("a tap beside three quizzes, beside three pictures",
                         Ratio("TapBesideQuizzes", "TapBesidePictures"), AtMost(1.5));

}  // namespace
}  // namespace Ivra::Benchmarking
