/*
 * Checks how ink is kept as text and how strokes are erased. The InkAnnotation tests interleave
 * loading, appending, clearing and serializing, partly with tasks that are deliberately not
 * awaited yet, and compare the text that would be stored. The InkStrokeContainer tests try the
 * eraser on chosen paths, and then on random ones against a plain search.
 */
#include <random>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Ink/Format/InkFormat.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Ink/Strokes/InkStrokeContainer.h"
#include "Strokes.h"
#include "Support/LogRecorder.h"
#include "Support/Waiting.h"

namespace Ivra::Ink {
namespace {

using Testing::WaitFor;

/// One red stroke, packed as we would never pack it.
const QString foreignInk = "ACYDCUgQRP8BRTVGNQUBOBEAAIA/ChEDChkSxLAKMgyHCAs/6vAAAA==";

InkStroke dash() { return StrokeThrough({{10, 10}, {20, 10}}); }
size_t strokesIn(const QString& text) { return ReadInk(text.toLatin1()).size(); }

TEST(InkAnnotation, InkThatNobodyChangedKeepsItsText) {
  const auto annotation = std::make_shared<InkAnnotation>(foreignInk);
  annotation->Invalidate();
  EXPECT_EQ(WaitFor(annotation->EnsureSerializedAsync()), foreignInk) << "never loaded";

  // Both loads start before either is awaited, and still have to share one container.
  const auto first = annotation->GetStrokeContainerAsync(), second = annotation->GetStrokeContainerAsync();
  EXPECT_EQ(WaitFor(first), WaitFor(second));
  // Invalidate alone does not bring a new text, even after loading, as long as the strokes are the
  // same.
  annotation->Invalidate();
  EXPECT_EQ(WaitFor(annotation->EnsureSerializedAsync()), foreignInk);
  EXPECT_FALSE(annotation->IsEmpty());
}

TEST(InkAnnotation, InkThatCannotBeReadIsNeverErased) {
  const Testing::LogRecorder log;
  // Two bytes are missing at the end, so the first stroke is readable and the second is not.
  // Storing only what was read would lose the rest, hence the refused append and the unchanged
  // text.
  const QString damaged = WriteInk(std::vector{dash(), dash()}).chopped(2).toBase64();
  const auto annotation = std::make_shared<InkAnnotation>(damaged);
  EXPECT_THROW(WaitFor(annotation->AppendAsync(dash())), DamagedInkException);
  EXPECT_EQ(WaitFor(annotation->GetStrokesAsync()).size(), 1u);
  annotation->Invalidate();
  EXPECT_EQ(WaitFor(annotation->EnsureSerializedAsync()), damaged);
  // The damage is reported once, although several calls came upon it.
  EXPECT_EQ(log.Troubles().size(), 1);
}

TEST(InkAnnotation, AStrokeDrawnDuringASaveReachesTheNext) {
  const auto annotation = std::make_shared<InkAnnotation>(foreignInk);
  // Not awaited: the stroke has to wait for the load and join the foreign one, which makes two.
  const Task<> beforeTheLoad = annotation->AppendAsync(dash());
  EXPECT_EQ(strokesIn(WaitFor(annotation->EnsureSerializedAsync())), 2u);

  WaitFor(annotation->AppendAsync(dash()));
  const Task<QString> saving = annotation->EnsureSerializedAsync();
  const Task<> meanwhile = annotation->AppendAsync(dash());
  EXPECT_EQ(strokesIn(WaitFor(saving)), 3u);
  // The save took its strokes before the last one was added, so it may not clear the flag for that
  // stroke. Only the next save, with all four, does.
  annotation->ResetModified();
  EXPECT_TRUE(annotation->Modified());

  EXPECT_EQ(strokesIn(WaitFor(annotation->EnsureSerializedAsync())), 4u);
  annotation->ResetModified();
  EXPECT_FALSE(annotation->Modified());
}

TEST(InkAnnotation, APageThatWasWipedStoresNothingEvenDuringASave) {
  const auto annotation = std::make_shared<InkAnnotation>();
  WaitFor(annotation->AppendAsync(dash()));
  const Task<QString> saving = annotation->EnsureSerializedAsync();
  annotation->GetStrokeContainerAsync().Result()->Clear();
  annotation->Invalidate();
  EXPECT_TRUE(annotation->IsEmpty());
  // The save that began with one stroke ends after the page was cleared. Its text must not replace
  // the empty one.
  WaitFor(saving);
  EXPECT_EQ(annotation->CachedData(), "");
}

TEST(InkStrokeContainer, TheEraserTakesWhatItsWayMeets) {
  // The stroke is an L, 10 wide, so it reaches 5 to either side of its line: a path at y = 4
  // touches it and one ending at y = 6 does not. The last path lies inside the bounding box, but
  // 20 away from the nearest line.
  const struct {
    const char* Why;
    QLineF Way;
    bool Erases;
  } cases[] = {
      {"leaps across", {50, -300, 50, 300}, true},
      {"grazes its width", {50, 4, 60, 4}, true},
      {"ends short of it", {50, 30, 50, 6}, false},
      {"stays within its bounds", {20, 50, 80, 90}, false},
  };
  for (const auto& c : cases) {
    // A new page for each case, since erasing changes it.
    InkStrokeContainer page(std::vector{StrokeThrough({{0, 0}, {100, 0}, {100, 100}}, {.Size = {10, 10}})});
    EXPECT_EQ(page.EraseAlong(c.Way), c.Erases) << c.Why;
    EXPECT_EQ(page.IsEmpty(), c.Erases) << c.Why;
  }
}

TEST(InkStrokeContainer, ItsIndexFindsWhatLookingAtEachStrokeFinds) {
  // A fixed seed repeats the same strokes in every run.
  std::mt19937 random(1);
  const auto segment = [&] {
    std::uniform_real_distribution<double> place(-500, 1500), exponent(0, 11), angle(0, 360);
    // The exponent is drawn evenly, so lengths from 1 to 2048 are equally likely in each power of
    // two, and short strokes are not crowded out by long ones.
    return QLineF::fromPolar(std::exp2(exponent(random)), angle(random)).translated(place(random), place(random));
  };
  InkStrokeContainer page;
  for (int i = 0; i < 1000; ++i) {
    const QLineF line = segment();
    page.AddStroke(StrokeThrough({line.p1(), line.p2()}));
  }
  for (int i = 0; i < 100; ++i) {
    const QLineF way = segment();
    // Taken before EraseAlong changes the page. The page is not refilled, so later rounds search
    // an index from which strokes have already been removed.
    std::vector<InkStroke> left = page.GetStrokes();
    std::erase_if(left, [&](const InkStroke& stroke) { return stroke.IsCrossedBy(way); });
    page.EraseAlong(way);
    ASSERT_EQ(page.ById().size(), left.size());
  }
}

}  // namespace
}  // namespace Ivra::Ink
