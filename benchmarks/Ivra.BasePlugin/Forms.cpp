/*
 * Measures forms on a board: opening short and long ones, showing a question that depends on an
 * answer, and opening a list filled from a table. The function questions generates the XML,
 * FormBoard shows it, and measureNewQuestion does the timing for three benchmarks that differ only
 * in what surrounds the question. Samples are taken with FrameWatch::Draw, from the action to the
 * drawn frame, and their median becomes the manual time. Most promises compare a large case with a
 * small one, so they limit growth rather than absolute speed.
 */
#include <QPainter>

#include "Ivra.BasePlugin/Form/FormPlugin.h"
#include "Ivra.BasePlugin/Form/FormViewModel.h"
#include "Ivra.BasePlugin/Form/Items/ComboboxViewModel.h"
#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.Core/Items/Item.h"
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

// Odd, so that the median is one of the samples.
constexpr int rounds = 21;

/// One that appears with the answer "yes" to the first, among questions that wait for other answers.
QByteArray questions(int count, bool haveRules) {
  QByteArray xml =
      "<form><input type='singlechoice' text='More?' valuekey='more'><choice text='yes'/></input>"
      "<input type='singlelinetext' text='New' valuekey='new' visiblewhen='more=yes'/>";
  const char* types[] = {"singlelinetext", "number", "slider", "datepicker", "singlechoice"};
  // Starts at 2 because the two questions above count as well. Question 7, for example, is a
  // slider, as 7 % 5 = 2.
  for (int i = 2; i < count; ++i) {
    const QByteArray number = QByteArray::number(i);
    xml += QByteArray("<input text='Question ") + number + "' valuekey='key" + number + "' type='" + types[i % 5] + "'";
    // Question 7 gets "(more=no)or(key6=x)". Each rule names "more", so the answer "yes" concerns
    // them all, yet this part of the condition stays false and only "New" appears.
    if (haveRules) xml += " visiblewhen='(more=no)or(key" + QByteArray::number(i - 1) + "=x)'";
    xml += "><choice text='a'/><choice text='b'/></input>";
  }
  return xml + "</form>";
}

class FormBoard : public Testing::OpenBoard {
 public:
  ~FormBoard() override { Ioc::Instance().Clear(); }  // For the next.
  FormBoard() : OpenBoard({1920, 1080}) {
    Project.Register<BasePlugin::FormPlugin>();
    Project.Register<BasePlugin::ImagePlugin>();
  }
  // Takes the name without its ending. By default the form lies in the middle and covers x 660 to
  // 1260 and y 240 to 840.
  UI::BoardItem& ShowForm(const QString& name, QPointF centre = {960, 540}) {
    return Show(name + ".form", {centre, {600, 600}});
  }
};

void OpenForm(benchmark::State& state) {
  FormBoard board;
  // Writes one form more than there are rounds. Number 0 is opened untimed as a warm-up, and each
  // round then opens one that hasn't been shown before.
  for (int i = 0; i <= rounds; ++i)
    board.Project.Write(QString("%1.form/_questions.xml").arg(i), questions(static_cast<int>(state.range()), false));
  board.ShowForm("0");
  FrameWatch watch(board.Hands.Window());
  for (auto _ : state) {
    std::vector<double> times, memory;
    for (int i = 1; i <= rounds; ++i) {
      // Read anew in each round, so that the memory of earlier forms, which are hidden but not
      // removed, isn't counted again.
      const double before = Testing::ResidentMegabytes();
      UI::BoardItem* form = nullptr;
      times.push_back(watch.Draw([&] { form = &board.ShowForm(QString::number(i)); }).Whole);
      memory.push_back(Testing::ResidentMegabytes() - before);
      // Hidden outside the timed call, so that the next frame doesn't have to draw this form too.
      form->setVisible(false);
    }
    state.SetIterationTime(Median(times));
    state.counters["more"] = Median(memory);
  }
}
BENCHMARK(OpenForm)->Arg(20)->Arg(200)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

/// From a tap to the frame with the new question.
void measureNewQuestion(benchmark::State& state, FormBoard& board) {
  FrameWatch watch(board.Hands.Window());
  // Looked up once and tapped in all rounds, so the answer must stay in its place when the new
  // question appears. The form must already be on the board.
  const QPointF answer = board.Hands.CentreOf("yes");
  for (auto _ : state) {
    std::vector<double> times;
    for (int i = 0; i < rounds; ++i) {
      times.push_back(watch.Draw([&] { board.Hands.Tap(answer); }).Whole);
      if (!board.Hands.TryFind("New")) state.SkipWithError("no question has appeared");
      // The second tap takes the answer back, so that the next round starts without the question.
      // The rest keeps the work of this out of the next sample.
      board.Hands.Tap(answer);
      board.Rest();
    }
    state.SetIterationTime(Median(times));
  }
}

void ShowQuestionAmong(benchmark::State& state) {
  FormBoard board;
  board.Project.Write("A.form/_questions.xml", questions(static_cast<int>(state.range()), true));
  board.ShowForm("A");
  measureNewQuestion(state, board);
}
BENCHMARK(ShowQuestionAmong)->Arg(10)->Arg(200)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

void showAround(FormBoard& board, const QString& name) {
  // Two rows of five: item 7 lies at x = 200 + 2 * 380 = 960 and y = 880. The middle ones reach
  // under the form, which is therefore shown last and stays on top.
  for (int i = 0; i < 10; ++i) board.Show(name, {{200.0 + i % 5 * 380, i < 5 ? 200.0 : 880.0}, {300, 300}});
  board.ShowForm("A");
  board.Rest();
}

void ShowQuestionBesideForms(benchmark::State& state) {
  FormBoard board;
  board.Project.Write("A.form/_questions.xml", questions(10, true));
  // The neighbours keep their rules but depend on the key "less". Their choice is called "no", so
  // "yes" is found in form A alone. Their second question still waits for "less=yes", which they
  // don't offer, so "New" can't come from them either.
  board.Project.Write("B.form/_questions.xml", questions(10, true).replace("more", "less").replace("'yes'", "'no'"));
  showAround(board, "B.form");
  measureNewQuestion(state, board);
}
BENCHMARK(ShowQuestionBesideForms)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

// The counterpart of the previous benchmark: the same form and the same ten places, but with
// pictures that have no rules.
void ShowQuestionBesidePictures(benchmark::State& state) {
  QImage pixels(600, 600, QImage::Format_RGB32);
  pixels.fill(Qt::darkCyan);
  FormBoard board;
  board.Project.Write("A.form/_questions.xml", questions(10, true));
  board.Project.Write("B.png", EncodePng(pixels));
  showAround(board, "B.png");
  measureNewQuestion(state, board);
}
BENCHMARK(ShowQuestionBesidePictures)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

/// A list from a table of so many rows.
void OpenList(benchmark::State& state) {
  FormBoard board;
  QByteArray rows = "Id;Place\n";
  // The places are all different and not in the order of their text: row 1 is "Place 7919" and row
  // 2 "Place 15838", which sorts before it.
  for (int i = 0; i < state.range(); ++i)
    rows += QByteArray::number(i) + ";Place " + QByteArray::number(i * 7919) + "\n";
  board.Project.Write("_data.csv", rows);
  board.Project.Write("A.form/_questions.xml",
                      "<form><input type='dropdown' text='Where' dataSource='data' dataKey='Place'/></form>");
  UI::BoardItem& form = board.ShowForm("A");
  auto& model = dynamic_cast<BasePlugin::FormViewModel&>(*form.Instance().ExtensionView());
  const auto definition = form.Instance().Item()->Extension<BasePlugin::FormExtension>()->ImportedForm();
  // A second model for the same question, made by hand, as the one in the form began its work when
  // the form was shown. This one can be watched from its first step.
  const auto another = MakeShared<BasePlugin::ComboboxViewModel>(definition->Content[0], model);
  {
    // The watch covers this block only: the start, the wait until the choices arrive, and one more
    // pass for events that their arrival has queued.
    const HomeThreadWatch watch;
    another->Initialize();
    while (another->Choices().isEmpty()) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    QCoreApplication::processEvents();
    state.counters["hold"] = watch.LongestHoldInMs();
  }
  board.Rest();
  FrameWatch watch(board.Hands.Window());
  const QPointF list = board.Hands.CentreOf("Where");
  for (auto _ : state) {
    std::vector<double> times;
    for (int i = 0; i < rounds; ++i) {
      times.push_back(watch.Draw([&] { board.Hands.Tap(list); }).Whole);
      // Closes the list again, untimed, so that each sample is an opening.
      board.Hands.Tap(list);
    }
    state.SetIterationTime(Median(times));
  }
}
BENCHMARK(OpenList)->Arg(20)->Arg(20000)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

// Ten times the questions may take at most twice the time. For the lists below, it is a thousand
// times the rows.
const Promise opening("a form of 200 questions beside one of 20", Ratio("OpenForm/200", "OpenForm/20"), AtMost(2));
const Promise memory("memory for a form of 200 questions", Counter("OpenForm/200", "more", "MB"), AtMost(30));
const Promise rules("a new question among 200 with rules beside 10",
                    Ratio("ShowQuestionAmong/200", "ShowQuestionAmong/10"), AtMost(1.5));
const Promise neighbours("a new question beside ten forms, beside ten pictures",
                         Ratio("ShowQuestionBesideForms", "ShowQuestionBesidePictures"), AtMost(1.5));
const Promise lists("a list of 20,000 rows beside one of 20", Ratio("OpenList/20000", "OpenList/20"), AtMost(2));
const Promise sorting("longest hold of the home thread by 20,000 rows", Counter("OpenList/20000", "hold", "ms"),
                      AtMost(16));

}  // namespace
}  // namespace Ivra::Benchmarking
