/*
 * Measures what large 3D models cost a project. Two benchmarks open a project of 20 models or 20
 * photos and wait until each item is prepared; the models' run also counts meshes that were read
 * on the way. A third shows and closes one model again and again and reports how much memory stays
 * behind.
 */
#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.HelixPlugin3D/Obj3D/Obj3DPlugin.h"
#include "Ivra.HelixPlugin3D/Obj3D/Project/Obj3DModelsPool.h"
#include "Ivra.HelixPlugin3D/Obj3D/Project/Obj3DProjectServicePlugin.h"
#include "Ivra.UI/Controls/Board/BoardItem.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "Support/Board/OpenBoard.h"
#include "Support/Memory.h"
#include "Support/Promise.h"
#include "Support/Waiting.h"
#include "Terrain.h"

namespace Ivra::Benchmarking {
namespace {

constexpr int items = 20;

void open(benchmark::State& state, const QString& extension, const QByteArray& content) {
  Testing::OpenProject project;
  project.Register<BasePlugin::ImagePlugin>();
  project.Register<HelixPlugin3D::Obj3DPlugin>();
  // The same bytes go into "0.obj" to "19.obj", or "0.jpg" to "19.jpg", before the timing starts.
  for (int i = 0; i < items; ++i) project.Write(QString("%1.%2").arg(i).arg(extension), content);
  for (auto _ : state) {
    project.Open();
    for (int i = 0; i < items; ++i)
      WaitFor(project.Find(QString("%1.%2").arg(i).arg(extension))->EnsurePreparedAsync());
    state.PauseTiming();
    // A model with groups has had its mesh read. This must be counted before the project closes,
    // and outside the timing.
    state.counters["read"] = static_cast<double>(std::ranges::count_if(
        HelixPlugin3D::Obj3DModelsPool::Instance().Models, [](const auto& model) { return !model->Groups().empty(); }));
    project.Close();
    state.ResumeTiming();
  }
}

void Models(benchmark::State& state) { open(state, "obj", MakeTerrain(500)); }

void Photos(benchmark::State& state) {
  // Twelve million pixels, one colour.
  QImage photo(4000, 3000, QImage::Format_RGB32);
  photo.fill(Qt::darkCyan);
  open(state, "jpg", EncodeJpeg(photo));
}

void Closed(benchmark::State& state) {
  // Else a driver that draws in software keeps the triangles of as many drawings as were once under way together.
  qputenv("LP_NUM_THREADS", "0");
  Testing::OpenBoard board({1920, 1080});
  board.Project.Register<HelixPlugin3D::Obj3DPlugin>();
  board.Project.Write("large.obj", MakeTerrain(500));
  const auto showAndClose = [&] {
    {
      UI::BoardItem& item = board.Show("large.obj", {{900, 500}, {900, 600}});
      // Sleeps until there are events instead of spinning, and looks again after each batch.
      while (!item.Content().View() || !item.Content().View()->IsInitialized())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
      board.Rest();
      board.Hands.Picture();
    }
    board.Project->RemoveFromWorkspace(board.Project->Workspace().Snapshot().back());
    // Jobs in the pool may still hold parts of the model. Once they are done, the events that they
    // posted home are delivered too.
    QThreadPool::globalInstance()->waitForDone();
    QCoreApplication::processEvents();
  };
  // Runs the event loop for a second before reading, so that delayed clean-up has a chance to
  // happen.
  const auto memoryAtRest = [] {
    QEventLoop loop;
    QTimer::singleShot(1s, &loop, &QEventLoop::quit);
    loop.exec();
    return Testing::ResidentMegabytes();
  };
  // The first showing pays for what is set up once and then stays, so it belongs to the baseline
  // and not to the growth.
  showAndClose();
  for (auto _ : state) {
    const double once = memoryAtRest();
    for (int i = 0; i < 20; ++i) showAndClose();
    // If 400 MB were held after the first showing and 425 MB after 20 more, this would be 25.
    state.counters["more"] = memoryAtRest() - once;
  }
}

BENCHMARK(Models)->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(Photos)->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(Closed)->Iterations(1)->Unit(benchmark::kMillisecond);

const Promise promises[] = {
    {"opening a universe of 20 large models, against 20 photos", Ratio("Models", "Photos"), AtMost(1.2)},
    {"models whose meshes that has read", Counter("Models", "read", "models"), AtMost(0)},
    {"memory that showing and closing a large model 20 times adds to the first", Counter("Closed", "more", "MB"),
     AtMost(30)},
};

}  // namespace
}  // namespace Ivra::Benchmarking
