/*
 * Measures what a frame costs while fingers move pictures on a board, and compares it with bare Qt
 * Quick scenes that go through similar motions. layout and motionAt describe places and movement
 * as plain functions of a count and a frame number, so the board and the bare scene get the same
 * ones. measure passes a move callback to MedianFrame and reports the whole frame and the home
 * thread's part of it. Frames checks behaviour instead of time: whether an item keeps up with its
 * finger, and whether an untouched board stops drawing.
 */
#include <QPainter>
#include <QRandomGenerator>

#include "FrameWatch.h"
#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/UI/Controls/Pictures/ImageEx.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "Support/App/PresentedProject.h"
#include "Support/Board/OpenBoard.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {
namespace {

using UI::Placement;

constexpr QSize screen(1920, 1080), wall(3840, 2160);
// Both are 3:2, like the pictures of 720 × 480 pixels.
constexpr QSizeF pictureSize(360, 240), wallPictureSize(1080, 720);
constexpr int moved = 5;
constexpr int differentPictures = 20;

/// Scattered; the last five, which lie on top, side by side.
std::vector<Placement> layout(int count) {
  // The fixed seed gives the same places in each run, and to Board and Bare alike.
  QRandomGenerator random(1);
  std::vector<Placement> places;
  while (std::ssize(places) < count - moved)
    places.push_back({{random.bounded(1920.0), random.bounded(1080.0)}, pictureSize, random.bounded(30.0) - 15});
  // Centres at 200, 580, 960, 1340 and 1720 leave gaps of 20 between pictures 360 wide. They are
  // added even if the count is below five.
  for (int i = 0; i < moved; ++i) places.push_back({{200.0 + 380 * i, 400}, pictureSize});
  return places;
}

/// What two fingers have done to each of those five by that frame.
UI::Motion motionAt(int frame) {
  // Frame 0 is no motion at all. Frame 100 is 300 units down, 1.2 times the size and turned by 30
  // degrees; negative frames lie before the start.
  const double scale = 1 + 0.002 * frame;
  return {{0, 3.0 * frame}, {scale, scale}, 0.3 * frame};
}

QImage picture(int number) {
  QImage pixels(720, 480, QImage::Format_RGB32);
  QLinearGradient colors({}, pixels.rect().bottomRight());
  // Steps of 18 degrees give 20 hues from 0 to 342. More pictures would pass 359, the highest hue
  // that Qt accepts.
  colors.setColorAt(0, QColor::fromHsv(number * 18, 200, 230));
  QPainter(&pixels).fillRect(pixels.rect(), colors);
  return pixels;
}

void measure(benchmark::State& state, QQuickWindow& window, const std::function<void(int frame)>& move) {
  for (auto _ : state) {
    // MedianFrame calls move with the number of each frame. Its times are in seconds, as
    // SetIterationTime wants them, while the counter is in milliseconds.
    const FrameWatch::Times frame = MedianFrame(window, move);
    state.SetIterationTime(frame.Whole);
    state.counters["home"] = frame.Home * 1000;
  }
}

struct Photo final : Sdk::IItemExtension {
  void Setup(Core::Item& item) override { item.InitialAspectRatio = pictureSize.width() / pictureSize.height(); }
};

// Has nothing to load; the view calls itself initialized. It is a QObject because the view
// requires a viewModel of that type.
struct PhotoViewModel final : QObject, Sdk::IItemInstanceExtensionView {
  void Initialize(const std::shared_ptr<IWorkspaceItemInstance>&) override {}
};

/// A board of pictures that nobody has touched for a while.
class PictureBoard : public Testing::OpenBoard {
 public:
  explicit PictureBoard(int count) : OpenBoard(screen), Places(layout(count)) {
    const auto kind = std::make_shared<Sdk::ItemExtensionInfo>();
    const FilePath view = Project.Files.Write("views/Photo.qml",
                                              "import QtQuick; import Ivra.Framework.UI\n"
                                              "ItemView { required property QtObject viewModel; isInitialized: true\n"
                                              "Picture { anchors.fill: parent } }");
    kind->SetExtension<Photo, PhotoViewModel>("file:" + view.ToString());
    std::vector<PictureSource> pictures;
    // Encoded once and shared among the items, so 1,000 items still hold 20 different pictures.
    for (int i = 0; i < differentPictures; ++i) pictures.emplace_back(EncodePng(picture(i)));

    // The bare scene has no backdrop either.
    Get().findChild<QQuickItem*>("backdrop")->setVisible(false);
    Get().setVisible(false);  // Or each new picture costs a frame.
    for (const Placement& place : Places) {
      // The size is read below after this push, so the first item gets picture 1. The bare scene
      // counts in the same way with (index + 1) % 20.
      Items.push_back(&Show(Project.MakeItem(kind), place));
      FindChildrenImplementing<ImageEx>(Items.back())
          .front()
          ->SetSource(QVariant::fromValue(pictures[Items.size() % differentPictures]));
    }
    // Advance moves the test's clock at once, while IdleFor really waits, so that the work that
    // has come due gets done. Both are needed before the board is at rest.
    Clock.Advance(6s);
    Get().setVisible(true);
    IdleFor(1s);
    Clock.Advance(1s);  // Pictures sharpen.
    IdleFor(2s);
  }

  /// Two on each of the five top items.
  std::map<int, QPointF> FingersAt(int frame) const {
    std::map<int, QPointF> fingers;
    for (int finger = 0; finger < 2 * moved; ++finger) {
      // Finger 7 belongs to the fourth of the five (7 / 2 = 3) and, being odd, sits at 0.8 of its
      // width. The point is taken on the moved placement, so a finger stays on the same spot of
      // its picture.
      const Placement place = Places[Places.size() - moved + finger / 2].After(motionAt(frame));
      fingers[finger] = place.ToParent().map(UI::PointIn(place.Size, {finger % 2 ? 0.8 : 0.2, 0.5}));
    }
    return fingers;
  }

  /// Leaves the dead zone, and lets the buttons fade.
  void TakeHold() {
    // Frame −2 lies 6 units above frame 0, so the first move is already a real drag.
    for (const auto& [finger, point] : FingersAt(-2)) Hands.Press(finger, point);
    Hands.Move(FingersAt(0));
    IdleFor(1s);
  }

  // Places and Items have the same order: Items[i] was shown at Places[i], and the last five are
  // those that the fingers hold.
  std::vector<Placement> Places;
  std::vector<UI::BoardItem*> Items;
};

void Board(benchmark::State& state) {
  // The benchmarks share a process, so services that an earlier one registered have to go before a
  // new board is set up.
  Ioc::Instance().Clear();
  PictureBoard board(static_cast<int>(state.range()));
  // Before measure, so that the start of the gesture is not in the frames.
  board.TakeHold();
  measure(state, board.Hands.Window(), [&](int frame) { board.Hands.Move(board.FingersAt(frame)); });
}

void Bare(benchmark::State& state) {
  const Testing::TempFolder files;
  for (int i = 0; i < differentPictures; ++i) files.Write(QString("%1.png").arg(i), EncodePng(picture(i)));
  Testing::WindowDriver driver(screen);
  const std::vector<Placement> places = layout(200);
  // The model has to be as long as the layout above, because pictures and places are matched by
  // index.
  const QString scene = R"(Item { Repeater { model: 200; Image {
      width: 360; height: 240; sourceSize: Qt.size(width, height); antialiasing: true
      source: "file:%1/" + (index + 1) % 20 + ".png" } } })";
  const QList<QQuickItem*> pictures =
      driver.ShowQml(QString(scene).replace("%1", files.Path().ToString()))->childItems();
  const auto place = [&](size_t index, const UI::Motion& motion) {
    // Qt Quick turns and scales an item about its centre, so the position is that of the upright
    // box: a centre of (960, 400) gives (780, 280).
    pictures[index]->setPosition(places[index].Center + motion.Translation - places[index].Bounds().center());
    pictures[index]->setRotation(places[index].Angle + motion.Rotation);
    // One side is enough, as motionAt scales both alike.
    pictures[index]->setScale(motion.Scale.width());
  };
  for (size_t i = 0; i < places.size(); ++i) place(i, {});
  IdleFor(1s);
  measure(state, driver.Window(), [&](int frame) {
    for (size_t i = places.size() - moved; i < places.size(); ++i) place(i, motionAt(frame));
  });
}

/// Counts the frames that show an item anywhere but under its finger, and those drawn after everybody has left.
void Frames(benchmark::State& state) {
  Ioc::Instance().Clear();
  PictureBoard board(40);
  board.TakeHold();
  FrameWatch watch(board.Hands.Window());
  const UI::BoardItem& item = *board.Items.back();
  // The highest finger, 9, holds the right part of the last item. Its spot is kept in the item's
  // own coordinates, to see later where that spot has gone.
  const QPointF grip = item.mapFromScene(board.FingersAt(0).rbegin()->second);
  QPointF shown;
  // Qt emits this just before it takes over the items' state for the frame, while the main thread
  // waits. The direct connection reads the place at that moment; a queued one would run later,
  // perhaps after the next move.
  QObject::connect(
      &board.Hands.Window(), &QQuickWindow::beforeSynchronizing, &watch, [&] { shown = item.mapToScene(grip); },
      Qt::DirectConnection);

  for (auto _ : state) {
    state.counters["late"] = 0;
    for (int frame = 1; frame <= MeasuredFrames; ++frame) {
      watch.Draw([&] { board.Hands.Move(board.FingersAt(frame)); });
      // Adds 1 for a late frame. Fingers go about 3 units per frame, so lagging by one frame is
      // well above the half unit allowed for rounding.
      state.counters["late"] += UI::Length(shown - board.FingersAt(frame).rbegin()->second) > 0.5;
    }
    for (int finger = 0; finger < 2 * moved; ++finger) board.Hands.Lift(finger);
    board.Clock.Advance(10s);
    IdleFor(1s);
    // Reset only after the board has had time to settle from the release, so those frames do not
    // count against the idle minute.
    watch.Count = 0;
    board.Clock.Advance(1min);
    IdleFor(2s);
    state.counters["untouched"] = watch.Count.load();
  }
}

/// The whole program on a wall, with one photo that a finger drags.
void Wall(benchmark::State& state) {
  Ioc::Instance().Clear();
  Testing::PresentedProject app({.Size = wall});
  app.Project.Register<BasePlugin::ImagePlugin>();
  app.Project.Write("photo.png", EncodePng(picture(0)));
  app.Open();
  app.ShowAt("photo.png", {{1920, 900}, wallPictureSize});
  const auto fingerAt = [](int frame) { return QPointF(1920, 900 + 5.0 * frame); };
  // Pressed at y = 800 and moved to 900, so the drag is under way before the first measured frame.
  app.Press(0, fingerAt(-20));
  app.Move(0, fingerAt(0));
  IdleFor(2s);  // The buttons fade.
  measure(state, app.Window(), [&](int frame) { app.Move(0, fingerAt(frame)); });
  app.Lift(0);
}

/// One opaque picture that fills the window, and that photo.
void BareWall(benchmark::State& state) {
  const Testing::TempFolder files;
  files.Write("ground.jpg", EncodeJpeg(picture(1)));
  files.Write("photo.png", EncodePng(picture(0)));
  Testing::WindowDriver driver(wall);
  const QString scene = R"(Item {
      Image { width: 3840; height: 2160; source: "file:%1/ground.jpg" }
      Image { width: 1080; height: 720; source: "file:%1/photo.png" } })";
  // The photo is declared last, so it is the last child and lies on top of the ground.
  QQuickItem* photo = driver.ShowQml(QString(scene).replace("%1", files.Path().ToString()))->childItems().back();
  // 1920 − 1080 / 2, and 900 − 720 / 2 gives the 540 below: the place where Wall shows its photo.
  // It also goes down 5 units per frame.
  photo->setX(1380);
  IdleFor(1s);
  measure(state, driver.Window(), [&](int frame) { photo->setY(540 + 5 * frame); });
}

BENCHMARK(Board)->Arg(200)->Arg(1000)->Iterations(1)->Repetitions(2)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Bare)->Iterations(1)->Repetitions(2)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Wall)->Iterations(1)->Repetitions(5)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(BareWall)->Iterations(1)->Repetitions(5)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Frames)->Iterations(1)->Unit(benchmark::kMillisecond);

// Defined above the promises, which copy home200 during initialization. The values themselves are
// fetched later, through Value().
const Figure home200 = Counter("Board/200", "home", "ms"), home1000 = Counter("Board/1000", "home", "ms");
// The limit of 1.5 on the third promise lets the work grow by half while the pictures become five
// times as many.
const Promise promises[] = {
    {"the home thread's work for a frame, ten fingers on 200 pictures", home200, AtMost(2)},
    {"that whole frame, against a bare scene", Ratio("Board/200", "Bare"), AtMost(1.25)},
    {"the home thread's work with 1,000 pictures, against 200",
     {[] { return home1000.Value() / home200.Value(); }, "×"},
     AtMost(1.5)},
    {"a frame of a drag at 3840 × 2160, to a bare scene of a background and a photo", Ratio("Wall", "BareWall"),
     AtMost(1.2)},
    {"frames that lag behind the finger", Counter("Frames", "late", "frames"), AtMost(0)},
    {"frames that an untouched board draws", Counter("Frames", "untouched", "frames"), AtMost(0)},
};

}  // namespace
}  // namespace Ivra::Benchmarking
