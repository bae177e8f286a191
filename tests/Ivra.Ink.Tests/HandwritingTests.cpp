/*
 * Tests the way from strokes to text in three stages: GroupIntoLines sorts strokes into lines,
 * TesseractRecognizer reads lines, and IvraInkLineAnalyzer takes strokes off a page once their
 * text is known. The first two work on block letters made by written. The Analysis fixture puts a
 * recognizer in place whose answer each test gives by hand, and a manual clock, so that a test
 * decides what happens while an analysis is under way.
 */
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Ink/Handwriting/InkLines.h"
#include "Ivra.Ink/Handwriting/IvraInkLineAnalyzer.h"
#include "Ivra.Ink/Handwriting/TesseractRecognizer.h"
#include "Ivra.Ink/Strokes/InkStrokeContainer.h"
#include "Strokes.h"
#include "Support/Handwriting.h"
#include "Support/LogRecorder.h"
#include "Support/ManualClock.h"
#include "Support/Waiting.h"

namespace Ivra::Ink {
namespace {

using Testing::WaitFor;

InkLine written(const QString& text, QPointF topLeft, double height = 50, const InkDrawingAttributes& pen = {}) {
  InkLine line;
  for (const QPolygonF& stroke : Testing::BlockLetters(text, topLeft, height))
    line.push_back(StrokeThrough(stroke, pen));
  return line;
}

TEST(InkLines, GoByPlaceNotByTheOrderOfWriting) {
  const std::vector<InkStroke> strokes{
      written("V", {10, 165})[0],                                         // The second line comes first,
      written("L", {10, 100})[0],                                         // then the first,
      written("N", {60, 170})[0],                                         // more of the second,
      written("V", {60, 120}, 30)[0],                                     // a small letter in the first
      StrokeThrough({{66, 92}, {72, 88}}),                                // with an accent,
      StrokeThrough({{0, 0}, {300, 150}, {0, 300}}),                      // a bracket around it all,
      StrokeThrough({{0, 125}, {99, 125}}, {.DrawAsHighlighter = true}),  // and a highlighter.
  };
  // The results are indices into strokes. The accent, 4, joins the first line although it lies
  // above the L, which begins at 100. The bracket, 5, and the highlighter, 6, belong to no line
  // and are missing.
  EXPECT_EQ(GroupIntoLines(strokes), (std::vector<std::vector<size_t>>{{1, 3, 4}, {0, 2}}));
}

TEST(TesseractRecognizer, ReadsBlockLettersOfAnySizeAndColour) {
  // Heights of 12 and 200, a hair-thin pen and white ink: neither size nor colour may decide
  // whether a line can be read.
  const std::vector lines{written("THE TIME", {10, 10}, 12, {.Size = {0.5, 0.5}}),
                          written("ELEVEN MEN", {-40, 300}, 200, {.Color = Qt::white})};
  for (const QLocale::Language language : {QLocale::German, QLocale::French})
    EXPECT_EQ(WaitFor(TesseractRecognizer().RecognizeAsync(lines, language, {})),
              (QStringList{"THE TIME", "ELEVEN MEN"}));
}

TEST(TesseractRecognizer, LeavesDrawingsAlone) {
  const InkLine house{StrokeThrough({{0, 60}, {0, 120}, {90, 120}, {90, 60}, {0, 60}}),
                      StrokeThrough({{0, 60}, {45, 20}, {90, 60}}),
                      StrokeThrough({{35, 120}, {35, 85}, {55, 85}, {55, 120}})};
  const InkLine sun{StrokeThrough({{20, 0}, {34, 6}, {40, 20}, {34, 34}, {20, 40}, {6, 34}, {0, 20}, {6, 6}, {20, 0}})};
  // A drawing gives an empty text rather than no entry, so that texts and lines still match by
  // index.
  EXPECT_EQ(WaitFor(TesseractRecognizer().RecognizeAsync({house, sun}, QLocale::English, {})), (QStringList{"", ""}));
}

class Analysis : public testing::Test {
 protected:
  // Leaves the analysis waiting until a test sets Answer; the lines, the language and the stop
  // token are ignored.
  struct Recognizer final : IInkRecognizer {
    Task<QStringList> RecognizeAsync(std::vector<InkLine>, QLocale::Language, std::stop_token) override {
      return Answer.GetTask();
    }
    Framework::TaskSource<QStringList> Answer;
  };

  /// Of three lines: two red strokes, one black, three black.
  Task<bool> start() {
    for (const InkLine& line :
         {written("T", {0, 0}, 50, {.Color = Qt::red}), written("L", {0, 100}), written("H", {0, 200})})
      for (const InkStroke& stroke : line) _page->AddStroke(stroke);
    _analyzer->Initialize();
    const Task<bool> analysis = _analyzer->AnalyzeInkStrokesAsync(_page);
    // Lets the analysis run up to the point where it waits for the recognizer, which the state
    // then confirms.
    Testing::Settle();
    EXPECT_EQ(_analyzer->State(), IvraInkAnalyzerState::Analyzing);
    return analysis;
  }
  // The six strokes are those that start put on the page: two, one and three.
  void expectNoChange(const Task<bool>& analysis) {
    EXPECT_FALSE(WaitFor(analysis));
    EXPECT_EQ(_page->ById().size(), 6u);
    EXPECT_TRUE(_analyzer->TakenStrokes().empty());
    EXPECT_EQ(_analyzer->RecognizedLines(), QStringList());
    EXPECT_EQ(_analyzer->State(), IvraInkAnalyzerState::Ready);
  }

  // Members are built in this order and destroyed in reverse, so the clock is there before the
  // analyzer and outlives it. The recognizer has to precede the analyzer, which is built from it.
  Testing::ManualClock _clock;
  std::shared_ptr<InkStrokeContainer> _page = std::make_shared<InkStrokeContainer>();
  std::shared_ptr<Recognizer> _recognizer = std::make_shared<Recognizer>();
  std::shared_ptr<IvraInkLineAnalyzer> _analyzer = std::make_shared<IvraInkLineAnalyzer>(_recognizer);
};

TEST_F(Analysis, TakesOnlyTheLinesThatGaveAText) {
  const Task<bool> analysis = start();
  _page->AddStroke(written("V", {60, 0})[0]);  // Drawn meanwhile.
  // The blank text in the middle means that the L was not read, so its stroke has to stay.
  _recognizer->Answer.SetResult(QStringList{"T", " ", "H"});
  EXPECT_TRUE(WaitFor(analysis));
  EXPECT_EQ(_analyzer->RecognizedLines(), (QStringList{"T", " ", "H"}));
  // Of seven strokes, the two of the T and the three of the H are taken. The L and the V drawn
  // meanwhile remain.
  EXPECT_EQ(_page->ById().size(), 2u);

  ASSERT_EQ(_analyzer->TakenStrokes().size(), 5u);
  EXPECT_EQ(_analyzer->TakenStrokes()[0].DrawingAttributes().Color, QColor(Qt::red));
}

TEST_F(Analysis, ATextThatTookStrokesIsNotLostWhenThePageIsLeftAtOnce) {
  const Task<bool> analysis = start();
  // Each removed stroke posts an Initialize, which then competes with the coroutine below. The
  // coroutine must still find the texts when it goes on after the analysis.
  const Subscription leaving =
      _page->StrokeRemoved.Subscribe([this](const auto&) { PostHome([this] { _analyzer->Initialize(); }); });
  const Task<QStringList> texts = InvokeAsync([&]() -> Task<QStringList> {
    co_await analysis;
    co_return _analyzer->RecognizedLines();
  });
  _recognizer->Answer.SetResult(QStringList{"T", "L", "H"});
  EXPECT_EQ(WaitFor(texts), (QStringList{"T", "L", "H"}));
}

TEST_F(Analysis, BlankTextsChangeNothing) {
  const Task<bool> analysis = start();
  _recognizer->Answer.SetResult(QStringList{"", " ", ""});
  // If no line gave a text, the analysis ends with false and the page keeps its strokes.
  expectNoChange(analysis);
}

TEST_F(Analysis, GivesUpAfterFiveSeconds) {
  // Stands before start so that it records from the beginning.
  const Testing::LogRecorder log;
  const Task<bool> analysis = start();
  // The recognizer never answers here. The two steps add up to 5000 ms, and one millisecond
  // earlier the analysis must still be waiting.
  _clock.Advance(4999ms);
  EXPECT_FALSE(analysis.IsDone());
  _clock.Advance(1ms);
  expectNoChange(analysis);
  EXPECT_TRUE(log.Contains("Ink analysis timed out"));
}

TEST_F(Analysis, APageThatWasLeftKeepsItsStrokes) {
  const Task<bool> analysis = start();
  _recognizer->Answer.SetResult(QStringList{"T", "L", "H"});
  // Follows the answer without any wait between them. The texts must be dropped all the same, as
  // they belong to a page that was left.
  _analyzer->Initialize();
  expectNoChange(analysis);
}

}  // namespace
}  // namespace Ivra::Ink
