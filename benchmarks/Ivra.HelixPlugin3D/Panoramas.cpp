/*
 * Measures panoramas on a board: showing a large one, looking around in it, opening and walking
 * through tours, and playing a round film. Most results are set against a simpler job, such as
 * decoding the picture, dragging a photo or playing the film flat. The board writes the folders
 * and shows and closes the items, while frame, memory and time counters are read around each step.
 */
#include <QBuffer>

#include "Ivra.BasePlugin/Video/VideoPlugin.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.HelixPlugin3D/Panoramas/Film/SphereProjection.h"
#include "Ivra.HelixPlugin3D/Panoramas/PanoramaPlugin.h"
#include "Ivra.HelixPlugin3D/Panoramas/PanoramaViewModel.h"
#include "SceneBoard.h"
#include "Support/Clips.h"
#include "Support/FakeDesktop.h"
#include "Support/Memory.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {
namespace {

using HelixPlugin3D::PanoramaViewModel;

constexpr QPointF middle(960, 540);
constexpr QSizeF wide(1280, 720);

/// Not plain, so that it takes as long to read as a photo.
const QByteArray& sphere(QSize size) {
  // Making a picture is slow, so each is kept for later benchmarks. The key is the width alone,
  // which is enough while all sizes are twice as wide as high. The returned reference stays valid,
  // as a map doesn't move its entries.
  static std::map<int, QByteArray> made;
  QByteArray& picture = made[size.width()];
  if (picture.isEmpty())
    picture = Testing::MakeClip("jpg", Format("-f lavfi -i mandelbrot=s=2048x1024 -frames:v 1 -vf scale={0}:{1} -q:v 4",
                                              size.width(), size.height()));
  return picture;
}

/// Each with a picture of its own, and a hotspot to the next.
QByteArray tour(int scenes) {
  // The last scene links back to the first: with 50 scenes, scene 49 leads to (49 + 1) % 50 = 0.
  QByteArray text = "<krpano>";
  for (int i = 0; i < scenes; ++i)
    text += Format(R"(<scene name="s{0}" title="Scene {0}"><image><sphere url="s{0}.jpg"/></image>
      <hotspot name="a" ath="10" linkedscene="s{1}"/></scene>)",
                   i, (i + 1) % scenes)
                .toUtf8();
  return text + "</krpano>";
}

struct PanoramaBoard : SceneBoard {
  PanoramaBoard() { Project.Register<HelixPlugin3D::PanoramaPlugin>(); }

  void WriteTour(const QString& folder, int scenes, QSize size) {
    Project.Write(folder + "/tour.xml", tour(scenes));
    // The names must match the `url` values that `tour` writes.
    for (int i = 0; i < scenes; ++i) Project.Write(Format("{0}/s{1}.jpg", folder, i), sphere(size));
  }
  static PanoramaViewModel& ModelOf(const UI::BoardItem& item) {
    // Casts to a reference, so a view of another type throws instead of giving null.
    return dynamic_cast<PanoramaViewModel&>(*item.Instance().ExtensionView());
  }
  void CloseLast() {
    Project->RemoveFromWorkspace(Project->Workspace().Snapshot().back());
    // Gives the event loop time to finish the closing before the next step.
    IdleFor(200ms);
  }
};

// One large picture

void Decode(benchmark::State& state) {
  // The yardstick for `Show`: the same bytes, decoded from memory.
  QByteArray bytes = sphere({8192, 4096});
  for (auto _ : state) {
    QBuffer buffer(&bytes);
    buffer.open(QBuffer::ReadOnly);
    benchmark::DoNotOptimize(DecodeImage(buffer));
  }
}

void Show(benchmark::State& state) {
  Ioc::Instance().Clear();
  PanoramaBoard board;
  for (const char* small : {"first.panorama/a.jpg", "second.panorama/a.jpg"})
    board.Project.Write(small, sphere({1024, 512}));
  // One panorama for each iteration, so none is shown a second time. The five here and the five
  // iterations at the registration must change together.
  for (int i = 0; i < 5; ++i) board.Project.Write(Format("{0}.panorama/a.jpg", i), sphere({8192, 4096}));
  const auto timeOf = [&](const QString& path) {
    QElapsedTimer watch;
    watch.start();
    board.ShowAt(path, middle, wide);
    // Read before closing, which is not part of the time.
    const auto time = static_cast<double>(watch.elapsed());
    board.CloseLast();
    return time;
  };
  const double first = timeOf("first.panorama");  // Starts the scene thread.
  // Both pictures are small and alike, so the difference is what only the first scene costs: 400
  // ms and then 150 ms give 250.
  state.counters["first"] = first - timeOf("second.panorama");
  int next = 0;
  for (auto _ : state) {
    board.ShowAt(Format("{0}.panorama", next++), middle, wide);
    state.PauseTiming();
    board.CloseLast();
    state.ResumeTiming();
  }
}

// Looking around

void Turn(benchmark::State& state) {
  Ioc::Instance().Clear();
  PanoramaBoard board;
  board.Project.Write("a.panorama/a.jpg", sphere({8192, 4096}));
  for (auto _ : state) {
    board.ShowAt("photo.png", middle, wide);
    // The photo has the same place and size as the panorama that follows, so the two rates can be
    // compared.
    const double dragged = board.Count({middle}).first;
    board.CloseLast();
    UI::BoardItem& panorama = board.ShowAt("a.panorama", middle, wide);
    PanoramaBoard::Navigate(panorama);
    state.counters["follows"] = board.Count({middle}).second / dragged;
    // Lets drawing that follows the last movement end, so that the two seconds after it show a
    // panorama at rest.
    IdleFor(1s);
    const int before = HelixPlugin3D::SceneView::DrawnFrames();
    IdleFor(2s);
    state.counters["rest"] = HelixPlugin3D::SceneView::DrawnFrames() - before;
  }
}

// Tours

void Open(benchmark::State& state) {
  Ioc::Instance().Clear();
  PanoramaBoard board;
  // The number of scenes comes from `Arg`, so it is 2 or 200. The pictures are small, which leaves
  // the tour itself as the main difference.
  board.WriteTour("a.panorama", static_cast<int>(state.range()), {1024, 512});
  board.ShowAt("a.panorama", middle, wide);
  // This first showing is untimed and takes the costs that come only once.
  board.CloseLast();
  for (auto _ : state) {
    // Closing and opening the project is left out; only showing the tour counts.
    state.PauseTiming();
    board.Project.Close();
    board.Project.Open();
    board.ShowAnew();
    state.ResumeTiming();
    board.ShowAt("a.panorama", middle, wide);
  }
}

void Walk(benchmark::State& state) {
  Ioc::Instance().Clear();
  PanoramaBoard board;
  board.WriteTour("a.panorama", 50, {4096, 2048});
  PanoramaViewModel& panorama = PanoramaBoard::ModelOf(board.ShowAt("a.panorama", middle, wide));
  board.Rest();
  IdleFor(1s);
  QElapsedTimer beat;
  qint64 longest = 0;
  QTimer pulse;
  // The timer is due every millisecond, so a long gap between two ticks means that something held
  // the home thread. A step of 40 ms shows up as a gap of about 40.
  pulse.callOnTimeout([&] { longest = std::max(longest, beat.restart()); });
  const auto walkTo = [&](int scene) {
    panorama.ChangeScene(Format("s{0}", scene));
    // Goes on for at least five rounds, and then until the scene is no longer hidden. The board's
    // clock moves only 50 ms a round by this call, so five rounds are 250 ms of its time, whatever
    // the real time.
    for (int i = 0; i < 5 || panorama.IsSceneHidden(); ++i) {
      board.Clock.Advance(50ms);
      IdleFor(20ms);
    }
  };
  for (auto _ : state) {
    walkTo(1);
    IdleFor(500ms);
    // Taken after the second scene, so what the first two need is not counted as growth.
    const double second = Testing::ResidentMegabytes();
    // Must start before the timer, whose first tick already restarts it.
    beat.start();
    pulse.start(1);
    // Walks through scenes 2 to 49, which are 48 more.
    for (int i = 2; i < 50; ++i) walkTo(i);
    pulse.stop();
    IdleFor(500ms);
    state.counters["more"] = Testing::ResidentMegabytes() - second;
    state.counters["held"] = static_cast<double>(longest);
  }
}

// Films

void Film(benchmark::State& state) {
  Ioc::Instance().Clear();
  Testing::InstallFakeDesktop();  // A film that plays keeps the screen on.
  PanoramaBoard board;
  board.Project.Register<BasePlugin::VideoPlugin>();
  // Thirty seconds long, which outlasts the six or so that each showing is watched, and with 30
  // frames a second.
  const QByteArray film = Testing::MakeClip(
      "mp4", "-f lavfi -i testsrc2=s=1920x960:r=30:d=30 -c:v libx264 -preset ultrafast -pix_fmt yuv420p");
  board.Project.Write("flat.mp4", film);
  board.Project.Write("round.panorama/round.mp4", film);
  /// Frames a second, by a count of all so far.
  const auto rateOf = [](const std::function<int()>& count, const std::function<void()>& meanwhile) {
    QElapsedTimer watch;
    watch.start();
    const int before = count();
    meanwhile();
    // Milliseconds to seconds: 150 frames in 5000 ms give 30.
    return 1000.0 * (count() - before) / static_cast<double>(watch.elapsed());
  };
  for (auto _ : state) {
    UI::BoardItem& flat = board.ShowAt("flat.mp4", middle, {1280, 640});
    IdleFor(1s);
    int frames = 0;
    auto* const control = flat.Instance().ExtensionView()->property("control").value<Media::MediaControlViewModel*>();
    // Counts from here on; the rate is taken from differences, so frames before that don't matter.
    const Subscription counting = control->Frames()->NewestChanged.Subscribe([&] { ++frames; });
    const double plain = rateOf([&] { return frames; }, [] { IdleFor(5s); });
    board.CloseLast();
    UI::BoardItem& round = board.ShowAt("round.panorama", middle, {1280, 640});
    PanoramaBoard::Navigate(round);
    IdleFor(1s);
    // `Count` is called for its finger, which turns the view for about five seconds; its own
    // result is dropped. Dividing by the flat rate makes 1 mean that no frames are lost.
    state.counters["shown"] =
        rateOf(&HelixPlugin3D::SphereProjection::ShownFrames, [&] { board.Count({middle}); }) / plain;
    state.counters["flat"] = plain;
  }
}

BENCHMARK(Decode)->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(Show)->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(Turn)->Iterations(1)->Unit(benchmark::kMillisecond);
// Each argument makes a run of its own, and the promise below compares the two.
BENCHMARK(Open)->Arg(2)->Arg(200)->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(Walk)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(Film)->Iterations(1)->Unit(benchmark::kMillisecond);

// The names in quotes must match the functions and counters above.
const Promise promises[] = {
    {"a panorama of 8192 x 4096 on the board, against decoding its picture", Ratio("Show", "Decode"), AtMost(1.5)},
    {"what the first scene of a run takes longer", Counter("Show", "first", "ms"), AtMost(300)},
    {"pictures of a panorama that is looked around in, against a dragged photo's frames",
     Counter("Turn", "follows", "×"), AtLeast(0.5)},
    {"scenes drawn for a panorama at rest", Counter("Turn", "rest", "scenes"), AtMost(0)},
    {"opening a tour of 200 scenes, against one of two", Ratio("Open/200", "Open/2"), AtMost(1.5)},
    {"memory that walking through 50 scenes adds to the second", Counter("Walk", "more", "MB"), AtMost(60)},
    {"the longest that this holds the home thread", Counter("Walk", "held", "ms"), AtMost(50)},
    {"frames of a 360° film that is turned, against the same film shown flat", Counter("Film", "shown", "×"),
     AtLeast(0.8)},
};

}  // namespace
}  // namespace Ivra::Benchmarking
