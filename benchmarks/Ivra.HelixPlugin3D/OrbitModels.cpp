/*
 * Measures how smoothly a board runs with 3D models on it. One benchmark compares a dragged photo
 * alone with the same photo beside an orbited model; the other checks that models nobody orbits
 * draw no scenes, even while they are dragged. Both get their frame rates or finger movements from
 * `Count`.
 */
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.HelixPlugin3D/Obj3D/Obj3DPlugin.h"
#include "SceneBoard.h"
#include "Support/Promise.h"
#include "Terrain.h"

namespace Ivra::Benchmarking {
namespace {

using HelixPlugin3D::SceneView;

struct ModelBoard : SceneBoard {
  ModelBoard() {
    Project.Register<HelixPlugin3D::Obj3DPlugin>();
    Project.Write("large.obj", MakeTerrain(500));
    Project.Write("small.obj", MakeTerrain(100));
  }
};

constexpr QPointF left(480, 540), right(1430, 540);

void Orbit(benchmark::State& state) {
  // Benchmarks share a process and its container, so each starts from an empty one.
  Ioc::Instance().Clear();
  ModelBoard board;
  board.ShowAt("photo.png", left);
  for (auto _ : state) {
    // The yardstick: window frames a second while only the photo is dragged.
    const double dragged = board.Count({left}).first;
    UI::BoardItem& small = board.ShowAt("small.obj", right);
    ModelBoard::Navigate(small);
    // Scenes drawn against that yardstick: 20 scenes beside 60 frames give 0.333.
    state.counters["follows"] = board.Count({right}).second / dragged;
    // The large model takes the same place next.
    board.Project->RemoveFromWorkspace(board.Project->Workspace().Snapshot().back());

    UI::BoardItem& large = board.ShowAt("large.obj", right);
    ModelBoard::Navigate(large);
    // Here the window's frames count, with one finger on the photo and one on the model.
    state.counters["beside"] = board.Count({left, right}).first / dragged;
    state.counters["dragged"] = dragged;
  }
}

void Rest(benchmark::State& state) {
  Ioc::Instance().Clear();
  ModelBoard board;
  std::vector<QPointF> places;
  for (int i = 0; i < 4; ++i) {
    // Gives a grid of two by two, with centres at x 400 and 1100, y 300 and 750.
    places.emplace_back(400 + i % 2 * 700, 300 + i / 2 * 450);
    board.ShowAt("small.obj", places.back(), {600, 400});
  }
  board.Rest();
  // Scenes still being drawn after the models appear must not count.
  IdleFor(2s);
  for (auto _ : state) {
    const int before = SceneView::DrawnFrames();
    IdleFor(1s);
    // Only the movement matters here. Navigation was not started, so the fingers drag the items.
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
