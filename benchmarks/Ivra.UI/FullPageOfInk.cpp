/*
 * Measures what ink costs the home thread and the memory when a sheet holds ten, 10,000 or 100,000
 * strokes. `writing` generates the strokes, `Sheet` stores them on a page that is not yet shown,
 * `Open` brings that page to the screen, and `PenTo` then writes or erases on it with tablet
 * events. Crowded pages are compared with nearly empty ones, and opening is compared with QPainter
 * drawing the same lines.
 */
#include <malloc.h>
#include <QPainter>
#include <cmath>

#include "FrameWatch.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Ink/Format/InkFormat.h"
#include "Ivra.UI/Controls/Board/Annotation/AnnotationView.h"
#include "Support/Board/OpenBoard.h"
#include "Support/HomeThreadWatch.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {
namespace {

using Ink::InkStroke;

constexpr QSize screen(1920, 1080), paper(1600, 900);
constexpr double pixelsPerUnit = 1.6, penWidth = 2 / pixelsPerUnit;
// `columns` times `rows` has to equal `fullPage`, one cell for each stroke: 125 x 80 = 10,000.
constexpr int fullPage = 10'000, crowdedPage = 100'000, pointsEach = 100, columns = 125, rows = 80;

/// In units. The first ten lie side by side in the middle of the page.
QPointF centreOf(int stroke) {
  // The shift moves stroke 0 to the middle: (0 + 5000 + 62) % 10,000 is cell 5062, in column 62
  // and row 40, centred at (500, 284.5). Stroke 10,000 wraps round to the same cell, so a crowded
  // page has ten strokes in each.
  const int cell = (stroke + fullPage / 2 + columns / 2) % fullPage;
  const int column = cell % columns, row = cell / columns;
  return {(column + 0.5) * 1000 / columns, (row + 0.5) * 562 / rows};
}

/// Tiny loops of writing, which cover the page when there are 10,000, and then each other.
std::vector<InkStroke> writing(qint64 count) {
  std::vector<InkStroke> strokes;
  for (int i = 0; i < count; ++i) {
    std::vector<Ink::InkPoint> points;
    // 100 steps of 0.13 make about two turns. The loop stays within 3 units sideways and 2.5 up
    // and down of its centre, inside a cell of 8 x 7, so neighbours do not touch. Adding `i` to
    // the angle makes the strokes differ.
    for (double t = 0; points.size() < pointsEach; t += 0.13) {
      const QPointF place = centreOf(i) + QPointF(0.3 * t - 2 + std::cos(t + i), 2.5 * std::sin(t + i));
      points.push_back({float(place.x()), float(place.y()), float(0.5 + 0.2 * std::sin(t))});
    }
    strokes.emplace_back(std::move(points), Ink::InkDrawingAttributes{.Size = {penWidth, penWidth}});
  }
  return strokes;
}

struct PaperViewModel final : QObject, Sdk::IItemInstanceExtensionView {
  void Initialize(const std::shared_ptr<IWorkspaceItemInstance>&) override {}
};

struct Paper final : Sdk::IItemExtension {
  void Setup(Core::Item& item) override { item.InitialAspectRatio = 16.0 / 9; }
};

/// A board with one large sheet, whose stored ink is about to be opened.
class Sheet : public Testing::OpenBoard {
 public:
  explicit Sheet(qint64 strokeCount) : OpenBoard(screen) {
    const auto kind = std::make_shared<Sdk::ItemExtensionInfo>();
    const FilePath view = Project.Files.Write("views/Paper.qml", R"(import QtQuick; import Ivra.Framework.UI
        ItemView { required property QtObject viewModel; color: "white"; isInitialized: true
                   AnnotationSite { anchors.fill: parent; disableAnimations: true } })");
    kind->SetExtension<Paper, PaperViewModel>("file:" + view.ToString());
    Item = &Show(Project.MakeItem(kind), {{960, 540}, paper});
    // The ink goes to a page of its own, which is not made current here, so that showing it is
    // left to `Open`.
    ItemInstance::From(Item->Instance().Instance())
        ->GetOrCreatePage("written", MakeShared<InkAnnotation>(Ink::WriteInkText(writing(strokeCount))), {});
    Clock.Advance(6s);
    IdleFor(500ms);
  }

  // Throws if the ink surface is of another type, rather than measuring something else.
  UI::AnnotationView& View() const { return dynamic_cast<UI::AnnotationView&>(*Item->InkSurface()); }

  /// Returns when the ink is on the screen.
  void Open() {
    // Sharpening finishes before the window has drawn its result. The watch is therefore created
    // afterwards and waits for a frame that was handed over and shown since then; an earlier frame
    // cannot satisfy it.
    Item->Instance().ChangeCurrentPage("written");
    QEventLoop loop;
    View().SharpenAsync().WhenDone([&] { loop.quit(); });
    loop.exec();
    FrameWatch frames(Hands.Window());
    Hands.Window().update();
    while (!frames.HasShownAFrame()) IdleFor(1ms);
  }

  /// Unlike the driver, it lets no event loop turn.
  void PenTo(QPointF units, Qt::MouseButtons buttons = Qt::LeftButton) {
    // From units to pixels of the view, and from there to the window's scene.
    const QPointF place = View().mapToScene(units * pixelsPerUnit);
    // The first call presses the pen and all later ones move it, since `exchange` returns the old
    // state. The pen is never lifted, so a sheet sees one continuous stroke or one pass of the
    // eraser.
    QTabletEvent event(std::exchange(_isDown, true) ? QEvent::TabletMove : QEvent::TabletPress, &_pen, place, place,
                       0.5, 0, 0, 0, 0, 0, {}, Qt::NoButton, buttons);
    QCoreApplication::sendEvent(&Hands.Window(), &event);
  }

  UI::BoardItem* Item;

 private:
  QPointingDevice _pen{"pen", 99, QInputDevice::DeviceType::Stylus, QPointingDevice::PointerType::Pen, {}, 1, 2};
  bool _isDown = false;
};

/// The median of `homeSeconds`, which a busy machine disturbs least.
void measure(benchmark::State& state, const std::function<double(int step)>& homeSeconds) {
  for (auto _ : state) {
    std::vector<double> times;
    // Steps begin at 1, because callers use step 0 to put the pen down before the measurement.
    for (int step = 1; step <= 60; ++step) times.push_back(homeSeconds(step));
    state.SetIterationTime(Median(times));
  }
}

void NewPoint(benchmark::State& state) {
  Ioc::Instance().Clear();
  Sheet sheet(state.range());
  sheet.Open();
  sheet.Item->Instance().SetCurrentInk({Ink::Pen::Thick(), Ink::InkColor::Red});
  // A wave from left to right: step 0 is at (100, 280), step 60 at x = 580 and step 80 at x = 740,
  // so the line stays on the page.
  const auto pointAt = [](int step) { return QPointF(100 + 8 * step, 280 + 60 * std::sin(step * 0.2)); };
  sheet.PenTo(pointAt(0));
  IdleFor(1s);
  FrameWatch watch(sheet.Hands.Window());
  // `Home` and not `Whole`: what counts is how long the home thread is busy until it hands over
  // the scene.
  measure(state, [&](int step) { return watch.Draw([&] { sheet.PenTo(pointAt(step)); }).Home; });

  // Goes on with the same line after the measured steps. The window is grabbed right after each
  // event, with no turn of the event loop between, and the pixel under the pen must already be
  // pure red. Each miss adds one, so the worst result is 20.
  state.counters["late"] = 0;
  for (int step = 61; step <= 80; ++step) {
    sheet.PenTo(pointAt(step));
    const QPoint tip = sheet.View().mapToScene(pointAt(step) * pixelsPerUnit).toPoint();
    state.counters["late"] += sheet.Hands.Window().grabWindow().pixelColor(tip) != Qt::red;
  }
}

/// Each move erases one stroke. Its frame counts, and the later ones until what the pool drew is shown.
void EraserMove(benchmark::State& state) {
  Ioc::Instance().Clear();
  Sheet sheet(state.range());
  sheet.Open();
  const auto strokes = sheet.Item->Instance().Annotation()->GetStrokeContainerAsync().Result();
  // A copy, kept to put the stroke back after each step.
  const InkStroke erased = strokes->GetStrokes()[5];
  // Jumps between 2.5 units below and above the centre of stroke 5, so that each move crosses it.
  // The right button, held as well, sets this apart from writing.
  const auto move = [&](int step) {
    sheet.PenTo(centreOf(5) + QPointF(0, step % 2 ? 2.5 : -2.5), Qt::LeftButton | Qt::RightButton);
  };
  move(0);
  IdleFor(1s);
  FrameWatch watch(sheet.Hands.Window());
  const auto frameAfter = [&](const std::function<void()>& change) {
    return watch.Draw([&] { change(), sheet.Hands.Window().update(); }).Home;
  };
  measure(state, [&](int step) {
    double home = frameAfter([&] { move(step); });
    // Erasing none, or a neighbour too, would make the times meaningless, so the step must leave
    // exactly one stroke fewer.
    if (std::ssize(strokes->ById()) != state.range() - 1) state.SkipWithError("Not one stroke was erased.");
    // The sleep is not counted, only the home thread's part of the frames drawn while the pool
    // works.
    for (Task<> drawing = sheet.View().DrawAsync(); !drawing.IsDone();) {
      QThread::msleep(20);
      home += frameAfter([] {
        // Delivers posted events within the timed change, so that what the home thread does to
        // take over the pool's drawing counts as well.
        for (int turn = 0; turn < 8; ++turn) QCoreApplication::sendPostedEvents();
      });
    }
    // The next step needs the full number of strokes again. The frame that shows the stroke's
    // return is drawn here, unmeasured, so that it does not fall into the next step.
    strokes->AddStroke(erased);
    frameAfter([] {});
    return home;
  });
}

void Open(benchmark::State& state) {
  Ioc::Instance().Clear();
  Sheet sheet(fullPage);
  for (auto _ : state) {
    // Created before the page opens, to catch the longest hold of the whole opening.
    const HomeThreadWatch watch;
    sheet.Open();
    state.counters["held"] = watch.LongestHoldInMs();
  }
}

void Painter(benchmark::State& state) {
  // The points are scaled in advance, so that the loop measures nothing but clearing and drawing.
  std::vector<QPolygonF> lines;
  for (const InkStroke& stroke : writing(fullPage)) {
    lines.emplace_back();
    for (const Ink::InkPoint& point : stroke.Points()) lines.back() << point.Position() * pixelsPerUnit;
  }
  QImage image(paper, QImage::Format_ARGB32_Premultiplied);
  for (auto _ : state) {
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    // The same 2 pixels as the pen of the strokes, on an image as large as the sheet.
    painter.setPen(QPen(Qt::black, 2, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    for (const QPolygonF& line : lines) painter.drawPolyline(line);
  }
}

void Memory(benchmark::State& state) {
  const QByteArray stored = Ink::WriteInk(writing(fullPage));
  // Large blocks are mapped outside malloc's heap and counted apart, so both numbers are needed.
  const auto used = [] { return static_cast<double>(mallinfo2().uordblks + mallinfo2().hblkhd); };
  for (auto _ : state) {
    const double before = used();
    // Must still be alive when memory is read again. The divisor is 1,000,000 points, so a growth
    // of 40 MB means 40 bytes for each.
    const Ink::InkStrokeContainer page(Ink::ReadInk(stored));
    state.counters["bytes"] = (used() - before) / (fullPage * pointsEach);
  }
}

BENCHMARK(NewPoint)->Arg(10)->Arg(crowdedPage)->Iterations(1)->Repetitions(5)->UseManualTime();
BENCHMARK(EraserMove)->Arg(10)->Arg(fullPage)->Iterations(1)->Repetitions(3)->UseManualTime();
// One iteration for each new sheet: in a second one, the page would already be open.
BENCHMARK(Open)->Iterations(1)->Repetitions(3)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Painter)->Iterations(1)->Repetitions(2)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Memory)->Iterations(1)->Unit(benchmark::kMillisecond);

const Promise promises[] = {
    {"pen points that miss the next frame", Counter("NewPoint/100000", "late", "points"), AtMost(0)},
    {"a new point among 100,000 strokes and among ten", Ratio("NewPoint/100000", "NewPoint/10"), AtMost(1.2)},
    {"an eraser's move among 10,000 strokes and among ten", Ratio("EraserMove/10000", "EraserMove/10"), AtMost(1.5)},
    {"opening 10,000 strokes, against QPainter drawing them", Ratio("Open", "Painter"), AtMost(1)},
    {"the longest hold of the home thread meanwhile", Counter("Open", "held", "ms"), AtMost(8)},
    {"memory for a point of ink", Counter("Memory", "bytes", "bytes"), AtMost(40)},
};

}  // namespace
}  // namespace Ivra::Benchmarking
