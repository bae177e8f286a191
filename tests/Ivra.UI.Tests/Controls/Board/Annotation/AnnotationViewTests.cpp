#include <semaphore>

#include "Ivra.Ink/Format/InkFormat.h"
#include "Ivra.Platform/OpenGLTurn.h"
#include "Ivra.UI/Controls/Board/Input/PenDisplay.h"
#include "Paper.h"
#include "Support/LogRecorder.h"

namespace Ivra::UI {
namespace {

using Ink::InkStroke, Ink::Pen;
using Testing::WaitFor;

/// Across the paper, at that height of the window.
InkStroke ruleAt(float y) { return {{{100, 2 * (y - 100)}, {900, 2 * (y - 100)}}, {.Size = {12, 12}}}; }

class Drawing : public Paper {
 protected:
  std::shared_ptr<InkAnnotation> addPage(const QString& id, const QString& ink) {
    return ItemInstance::From(_instance.Instance())
        ->GetOrCreatePage(id, MakeShared<InkAnnotation>(ink), {})
        ->Annotation();
  }
  std::shared_ptr<InkAnnotation> addPage(const QString& id, const InkStroke& stroke) {
    return addPage(id, Ink::WriteInkText({&stroke, 1}));
  }
};

TEST_F(Drawing, AStrokeShowsAtOnceAndIsStoredInTheItemsOwnUnits) {
  _instance.SetCurrentInk({Pen::Thick(), Ink::InkColor::Red});
  _hands.PenTo({150, 150}, 1.0 / 3);
  _hands.PenTo({400, 150}, 1);
  EXPECT_EQ(_hands.Window().grabWindow().pixelColor(395, 150), QColor(Qt::red));
  _hands.LiftPen();
  EXPECT_EQ(_hands.Window().grabWindow().pixelColor(395, 150), QColor(Qt::red)) << "no frame is without it";

  const InkStroke stroke = strokes().at(0);
  EXPECT_TRUE(std::ranges::equal(stroke.Points(), std::vector<Ink::InkPoint>{{100, 100, 0.5f}, {600, 100, 1}}));
  EXPECT_EQ(stroke.DrawingAttributes().Size, QSizeF(12, 12));
  EXPECT_EQ(siteOf(_paper).StrokeContainer()->ById().size(), 1u);
  _board.Clock.Advance(10s);
  EXPECT_EQ(Ink::ReadInk(_instance.Annotation()->CachedData().toLatin1()).size(), 1u);
}

TEST_F(Drawing, PensWriteAndEraseTogetherWhileAFingerMovesAnotherItem) {
  BoardItem& other = show({{900, 500}, {300, 150}});
  write({{300, 280}, {300, 340}});
  write({{290, 300}, {200, 300}});
  const Testing::WindowDriver::Pen first{1}, second{2}, eraser{.Number = 3, .IsEraser = true};
  _hands.Press(0, {900, 500});
  for (int step = 0; step <= 10; ++step) {
    _hands.PenTo(first, {150.0 + 30 * step, 150});
    _hands.PenTo(second, {150.0 + 30 * step, 200}, 1);
    _hands.PenTo(eraser, {step < 5 ? 250.0 : 350.0, 330});
    _hands.Move(0, {900.0 + 10 * step, 500});
  }
  _hands.LiftPen(first);
  EXPECT_TRUE(isInked({300, 150}) && isInked({300, 200}));
  _hands.LiftPen(second);
  _hands.LiftPen(eraser);
  _hands.Pause(1s);
  _hands.Lift(0);

  EXPECT_GT(other.Geometry().Center.x(), 950);
  ASSERT_EQ(strokes().size(), 3u);
  EXPECT_EQ(strokes()[2].Points().size(), 11u);
  EXPECT_FALSE(isInked({300, 320}));
  EXPECT_TRUE(isInked({289, 300})) << "the erased stroke's neighbour";
}

TEST_F(Drawing, FingersDrawAndEraseWhereTheInkSaysSo) {
  _instance.SetCurrentInk({.Input = Ink::InkInput::Touch});
  _hands.Drag({150, 200}, {500, 200});
  EXPECT_TRUE(isInked({300, 200}));

  _instance.SetCurrentInk({.Pen = Pen::Eraser(), .Input = Ink::InkInput::Touch});
  const quint64 revision = _instance.Annotation()->Revision();
  _hands.Tap(QPointF(300, 200));
  _hands.Drag({150, 250}, {500, 250});
  EXPECT_EQ(_instance.Annotation()->Revision(), revision);
  _hands.Drag({300, 150}, {300, 250});
  EXPECT_TRUE(_instance.Annotation()->IsEmpty());
  EXPECT_FALSE(isInked({300, 200}));
}

TEST_F(Drawing, WithoutAGraphicsCardInkShowsBeforeItsFrameAndStays) {
  show({{500, 150}, {100, 50}});  // Lies above the paper.
  QQuickWindow& window = _hands.Window();
  std::binary_semaphore isDrawing{0}, mayShow{0}, isShown{0};
  const auto once = static_cast<Qt::ConnectionType>(Qt::DirectConnection | Qt::SingleShotConnection);
  const auto holdNextFrame = [&] {
    const auto hold = [&] {
      Platform::OpenGLTurn::LookAtDriver();
      isDrawing.release();
      std::ignore = mayShow.try_acquire_for(Testing::Patience);
      QObject::connect(&window, &QQuickWindow::frameSwapped, &window, [&] { isShown.release(); }, once);
    };
    QObject::connect(&window, &QQuickWindow::beforeRendering, &window, hold, once);
    window.update();
    Testing::WaitUntil([&] { return isDrawing.try_acquire(); });
  };
  const auto showFrame = [&] {
    mayShow.release();
    return isShown.try_acquire_for(Testing::Patience);
  };
  const auto isOnScreen = [&](int x) {
    return qGray(window.screen()->grabWindow(window.winId(), x, 150, 1, 1).toImage().pixel(0, 0)) < 128;
  };

  holdNextFrame();
  ASSERT_TRUE(showFrame());
  auto& ink = *_paper.InkSurface();
  ink.StartStrokeInput({.ScenePosition = {150, 150}});
  ink.UpdateStrokeInput({.ScenePosition = {200, 150}});

  holdNextFrame();
  ink.UpdateStrokeInput({.ScenePosition = {300, 150}});
  EXPECT_FALSE(isOnScreen(250)) << "the frame that comes would take it away again";
  ASSERT_TRUE(showFrame());
  EXPECT_TRUE(isOnScreen(175) && isOnScreen(250));

  ink.UpdateStrokeInput({.ScenePosition = {400, 150}});
  ink.UpdateStrokeInput({.ScenePosition = {500, 150}});
  EXPECT_TRUE(isOnScreen(350));
  EXPECT_FALSE(isOnScreen(475)) << "it passes below the other card";
  ink.EndStrokeInput({});
}

TEST_F(Drawing, ATapLeavesADotThatCanBeErasedUnlessItDoesSomethingElse) {
  BoardItem& cover = show({{600, 300}, {300, 150}});
  _instance.SetCurrentInk({.Pen = Pen::Thick(), .Input = Ink::InkInput::Touch});
  _hands.Tap(QPointF(200, 150));
  EXPECT_FALSE(isInked({200, 150})) << "it has brought the paper to the front";
  cover.Discard();
  _hands.Press(0, {250, 150});
  _hands.CancelTouches();
  EXPECT_FALSE(isInked({250, 150})) << "the desktop has taken the finger";

  _hands.Tap(QPointF(300, 200));
  EXPECT_TRUE(isInked({300, 200}));
  EXPECT_EQ(strokes().size(), 1u);

  _instance.SetCurrentInk({.Pen = Pen::Eraser(), .Input = Ink::InkInput::Touch});
  _hands.Drag({300, 150}, {300, 250});
  EXPECT_TRUE(strokes().empty());
}

TEST_F(Drawing, InkTurnsAndGrowsWithItsItemAndStaysSharp) {
  write({{330, 205}, {370, 205}});
  picture();
  for (const int zoom : {4, 16}) {  // At the latter, only a part of the page has pixels.
    const double size = zoom * 500 / _paper.width();
    _paper.Interaction().Animate({.Scale = {size, size}, .Rotation = 90 - _paper.Geometry().Angle},
                                 AnimationStyle::Zoom);
    _board.Rest();
    const QImage seen = picture();
    int dark = 0, grey = 0;
    for (int x = 350 + 16 * zoom; x < 350 + 24 * zoom; ++x) {
      dark += qGray(seen.pixel(x, 225)) < 20;
      grey += qGray(seen.pixel(x, 225)) >= 20 && qGray(seen.pixel(x, 225)) < 235;
    }
    EXPECT_NEAR(dark, 2.62 * zoom, 2) << zoom;
    EXPECT_LE(grey, 3) << zoom;
  }
}

TEST_F(Drawing, InkIsAsSharpOnAnItemThatLiesBetweenTwoPixels) {
  write({{150, 200}, {550, 200}});
  const auto greysAcross = [&] {
    const QImage seen = picture();
    int greys = 0;
    for (int y = 150; y < 250; ++y) greys += qGray(seen.pixel(300, y)) >= 20 && qGray(seen.pixel(300, y)) < 235;
    return greys;
  };
  const int before = greysAcross();
  _paper.SetPosition(_paper.Geometry().Center + QPointF(0.4, 0.4));
  EXPECT_EQ(greysAcross(), before);
}

TEST_F(Drawing, WhatChangesWhileThePoolDrawsIsNotLost) {
  const auto page = WaitFor(_instance.Annotation()->GetStrokeContainerAsync());
  const Ink::StrokeId first = page->AddStroke(ruleAt(150)), second = page->AddStroke(ruleAt(200));
  page->AddStroke(ruleAt(250));
  page->Remove(first);
  const Task<> drawing = dynamic_cast<AnnotationView&>(*_paper.InkSurface()).DrawAsync();
  ASSERT_FALSE(drawing.IsDone());
  page->Remove(second);
  page->AddStroke(ruleAt(300));
  WaitFor(drawing);
  for (const int y : {150, 200, 250, 300}) EXPECT_EQ(isInked({300, y}), y >= 250) << y;
}

TEST_F(Drawing, InkShowsOnlyWithinTheMask) {
  siteOf(_paper).setProperty("mask", "<Ellipse Width='10' Height='10'/>");
  write({{110, 120}, {590, 120}});
  EXPECT_TRUE(isInked({350, 120}));
  EXPECT_FALSE(isInked({150, 120}));
}

TEST_F(Drawing, AStrokeKeepsToItsPageAndTheLatestPageWins) {
  const auto start = _instance.Annotation();
  const auto slow = addPage("slow", ruleAt(150));
  const auto quick = addPage("quick", ruleAt(200));
  WaitFor(quick->GetStrokeContainerAsync());

  _hands.PenTo({150, 300});
  _hands.PenTo({500, 300});
  _instance.ChangeCurrentPage("slow");
  _hands.PenTo({500, 320});
  _hands.LiftPen();
  auto& view = dynamic_cast<AnnotationView&>(*_paper.InkSurface());
  _instance.ChangeCurrentPage("quick");
  const auto loading = addPage("loading", ruleAt(150));
  _instance.ChangeCurrentPage("loading");
  view.StartStrokeInput({.ScenePosition = {150, 250}});  // No event loop turns here: its page is still loading.
  view.UpdateStrokeInput({.ScenePosition = {500, 250}});
  view.EndStrokeInput({});
  _instance.ChangeCurrentPage("quick");

  for (const int y : {150, 200, 250, 300}) EXPECT_EQ(isInked({300, y}), y == 200) << y;
  const auto countOf = [](const auto& page) { return WaitFor(page->GetStrokesAsync()).size(); };
  EXPECT_EQ((std::array{countOf(start), countOf(slow), countOf(quick), countOf(loading)}),
            (std::array<size_t, 4>{1, 1, 1, 2}));
  _instance.ChangeCurrentPage("loading");
  WaitFor(view.SharpenAsync());
  EXPECT_EQ(_hands.Window().grabWindow().pixelColor(300, 150), QColor(Qt::black));
}

TEST_F(Drawing, DamagedInkShowsWhatItCanAndIsLeftAlone) {
  const Testing::LogRecorder log;
  write({{150, 300}, {500, 300}});
  const QString damaged = Ink::WriteInk(std::vector{ruleAt(150), ruleAt(200)}).chopped(2).toBase64();
  const auto page = addPage("damaged", damaged);
  _instance.ChangeCurrentPage("damaged");
  EXPECT_TRUE(isInked({300, 150}));
  EXPECT_FALSE(isInked({300, 300})) << "the previous page's";
  write({{150, 250}, {500, 250}});
  write({{300, 120}, {300, 180}}, {.IsEraser = true});

  EXPECT_EQ(WaitFor(page->EnsureSerializedAsync()), damaged);
  EXPECT_FALSE(_paper.InkSurface()->IsInputEnabled());
  EXPECT_TRUE(log.Contains("setAnnotation"));
}

TEST_F(Drawing, StrokesFromOutsideComeAndGo) {
  const auto ids = WaitFor(_instance.Annotation()->AddStrokesAsync({ruleAt(150), ruleAt(200)}));
  WaitFor(_instance.Annotation()->RemoveStrokesAsync({ids[0], ids[0]}));
  EXPECT_EQ(strokes().size(), 1u);
  EXPECT_FALSE(isInked({300, 150}));
  EXPECT_TRUE(isInked({300, 200}));
}

class PenDisplay : public Paper {
 protected:
  struct Devices final : Platform::IHidWatcher {
    void Watch(Listener listener) override { Report = std::move(listener); }
    Listener Report;
  };
  static constexpr Platform::HidInterface first{0xFF01, 0x00F1, 0x25B5, 0x0054}, second{0xD, 0x4, 0x25B5, 0x0054};

  PenDisplay() { Ioc::Instance().RegisterInstance(std::make_shared<SamsungFlipWatcher>(_devices)); }

  std::shared_ptr<Devices> _devices = std::make_shared<Devices>();
};

TEST_F(PenDisplay, TellsPenWiperAndFingerByTheirWidth) {
  _devices->Report(first, true);
  _devices->Report(second, false);  // Not the one that was detected.
  for (const double wiper : {4, 50, 7}) {
    _hands.FingerWidth = 2;
    _hands.Drag({150, 200}, {500, 200});
    EXPECT_EQ(strokes().size(), 1u);
    _hands.FingerWidth = wiper;
    _hands.Drag({300, 150}, {300, 250});
    EXPECT_EQ(strokes().size(), 0u) << wiper;
  }
  EXPECT_EQ(_paper.Geometry().Center, QPointF(350, 225));
  _hands.FingerWidth = 8;
  drag({150, 200}, {300, 200});
  EXPECT_GT(_paper.Geometry().Center.x(), 450);
}

TEST_F(PenDisplay, AContactEndsWithItsReleaseThoughTheDisplayVanished) {
  _devices->Report(first, true);
  _hands.FingerWidth = 2;
  _hands.Press(0, {150, 200});
  _devices->Report(first, false);
  _hands.Slide({{0, {300, 200}}});
  _hands.Lift(0);
  drag({150, 250}, {300, 250});
  EXPECT_EQ(strokes().size(), 1u);
  EXPECT_GT(_paper.Geometry().Center.x(), 450);
}

TEST_F(PenDisplay, TheSecondModelsPressureIsIgnored) {
  _devices->Report(second, true);
  _hands.PenTo({150, 200}, 0.1);
  _hands.PenTo({300, 200}, 1);
  _hands.LiftPen();
  EXPECT_EQ(strokes().at(0).Points()[0].Pressure, strokes().at(0).Points()[1].Pressure);
}

}  // namespace
}  // namespace Ivra::UI
