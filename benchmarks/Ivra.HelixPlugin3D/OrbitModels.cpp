#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.HelixPlugin3D/Obj3D/Obj3DPlugin.h"
#include "Ivra.HelixPlugin3D/Obj3D/Obj3DViewModel.h"
#include "Ivra.HelixPlugin3D/Obj3D/Project/Obj3DProjectServicePlugin.h"
#include "Ivra.HelixPlugin3D/Scenes/SceneView.h"
#include "Ivra.UI/Controls/Board/BoardItem.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "Support/Board/OpenBoard.h"
#include "Support/Promise.h"
#include "Terrain.h"

namespace Ivra::Benchmarking {
namespace {

using HelixPlugin3D::SceneView;

constexpr auto watched = 4s;

void idleFor(Milliseconds time) {
  QEventLoop loop;
  QTimer::singleShot(time, &loop, &QEventLoop::quit);
  loop.exec();
}

/// A photo and models on a board, with a hand on each that is moved to and fro.
struct ModelBoard : Testing::OpenBoard {
  ModelBoard() : OpenBoard({1920, 1080}) {
    Project.Register<BasePlugin::ImagePlugin>();
    Project.Register<HelixPlugin3D::Obj3DPlugin>();
    QImage photo(900, 600, QImage::Format_RGB32);
    photo.fill(Qt::darkCyan);
    Project.Write("photo.png", EncodePng(photo));
    Project.Write("large.obj", MakeTerrain(500));
    Project.Write("small.obj", MakeTerrain(100));
  }

  UI::BoardItem& ShowAt(const QString& path, QPointF center, QSizeF size = {900, 600}) {
    UI::BoardItem& item = Show(path, {center, size});
    while (!item.Content().View() || !item.Content().View()->IsInitialized())
      QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    return item;
  }
  static void Navigate(const UI::BoardItem& item) {
    static_cast<HelixPlugin3D::Obj3DViewModel&>(*item.Instance().ExtensionView())
        .Navigation()
        ->StartNavigationCommand()
        ->Execute();
    idleFor(100ms);
  }

  /// The frames that the window draws in a second, and those of all scenes, while fingers move on these places.
  std::pair<double, double> Count(const std::vector<QPointF>& places) {
    for (size_t i = 0; i < places.size(); ++i) Hands.Press(static_cast<int>(i), places[i]);
    int step = 0, frames = 0;
    QTimer hand;
    hand.callOnTimeout([&] {
      ++step;
      std::map<int, QPointF> fingers;
      for (size_t i = 0; i < places.size(); ++i)
        fingers[static_cast<int>(i)] = places[i] + QPointF(100 * std::sin(step / 10.0), 20 * std::cos(step / 10.0));
      Hands.Move(fingers);
    });
    hand.start(8);
    idleFor(1s);
    QObject counting;
    QObject::connect(&Hands.Window(), &QQuickWindow::frameSwapped, &counting, [&] { ++frames; }, Qt::DirectConnection);
    const int before = SceneView::DrawnFrames();
    idleFor(watched);
    const double seconds = std::chrono::duration<double>(watched).count();
    const std::pair result(frames / seconds, (SceneView::DrawnFrames() - before) / seconds);
    hand.stop();
    for (size_t i = 0; i < places.size(); ++i) Hands.Lift(static_cast<int>(i));
    Rest();
    return result;
  }
};

constexpr QPointF left(480, 540), right(1430, 540);

void Orbit(benchmark::State& state) {
  Ioc::Instance().Clear();
  ModelBoard board;
  board.ShowAt("photo.png", left);
  for (auto _ : state) {
    const double dragged = board.Count({left}).first;
    UI::BoardItem& small = board.ShowAt("small.obj", right);
    ModelBoard::Navigate(small);
    state.counters["follows"] = board.Count({right}).second / dragged;
    board.Project->RemoveFromWorkspace(board.Project->Workspace().Snapshot().back());

    UI::BoardItem& large = board.ShowAt("large.obj", right);
    ModelBoard::Navigate(large);
    state.counters["beside"] = board.Count({left, right}).first / dragged;
    state.counters["dragged"] = dragged;
  }
}

void Rest(benchmark::State& state) {
  Ioc::Instance().Clear();
  ModelBoard board;
  std::vector<QPointF> places;
  for (int i = 0; i < 4; ++i) {
    places.emplace_back(400 + i % 2 * 700, 300 + i / 2 * 450);
    board.ShowAt("small.obj", places.back(), {600, 400});
  }
  board.Rest();
  idleFor(2s);
  for (auto _ : state) {
    const int before = SceneView::DrawnFrames();
    idleFor(1s);
    board.Count(places);
    state.counters["drawn"] = SceneView::DrawnFrames() - before;
  }
}

BENCHMARK(Orbit)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(Rest)->Iterations(1)->Unit(benchmark::kMillisecond);

const Promise promises[] = {
    {"frames of an item dragged beside a model of 500,000 triangles that is orbited, against none beside it",
     Counter("Orbit", "beside", "×"), AtLeast(0.4)},
    {"pictures of an orbited model of 20,000 triangles, against a dragged photo's frames",
     Counter("Orbit", "follows", "×"), AtLeast(0.333)},
    {"scenes drawn for four models at rest, or dragged", Counter("Rest", "drawn", "scenes"), AtMost(0)},
};

}  // namespace
}  // namespace Ivra::Benchmarking
