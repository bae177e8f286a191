/*
 * Measures the universe editor inside the running application: its first rows, a frame of
 * scrolling, the memory that stepping through photos takes, and what repeated visits leave on the
 * heap. Author writes the photos while it is constructed and then enters and leaves the editor or
 * the project; an entry has to be followed by its own way out before the next. The benchmarks put
 * their figures into counters or the iteration time. The promises look these up by name, so a
 * renamed benchmark or counter has to be renamed there too.
 */
#include <malloc.h>
#include <QPainter>

#include "FrameWatch.h"
#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.CorePlugin/PluginRegistar.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.UI.Editor.Model/EditorService.h"
#include "Ivra.UI.Editor/Page/EditUniverse.h"
#include "Ivra.UI.Editor/Page/MainViewModel.h"
#include "Ivra.UI/Pages/ProjectLoading/ProjectLoadingPageViewModel.h"
#include "Support/App/PresentedProject.h"
#include "Support/Memory.h"
#include "Support/Promise.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

using UI::Editor::MainViewModel;

QByteArray photo(QSize size) {
  QImage pixels(size, QImage::Format_RGB32);
  QLinearGradient colors({}, pixels.rect().bottomRight());
  colors.setColorAt(0, Qt::darkCyan);
  // The painter is a temporary that ends with this statement, so the image is free again when it
  // is encoded.
  QPainter(&pixels).fillRect(pixels.rect(), colors);
  return WaitFor(ToJpegAsync(pixels, std::nullopt, 0.8));
}

/// The application on a universe of so many photos, which lie side by side.
class Author : public Testing::PresentedProject {
 public:
  explicit Author(qint64 photos, QSize size = {72, 48}) : PresentedProject({.Size = {1920, 1080}}) {
    Resolve<PluginService>()->RegisterPlugins<CorePlugin::PluginRegistar>("Core");
    Project.Register<BasePlugin::ImagePlugin>();
    QDir(Project.Folder().ToString()).removeRecursively();
    const QByteArray file = photo(size);
    // One encoded file serves for all photos. The names count from 1, so i = 0 writes "1 - Photo
    // 1.jpg"; Stepping relies on row n being "Photo n".
    for (qint64 i = 0; i < photos; ++i) Project.Write(QString("%1 - Photo %1.jpg").arg(i + 1), file);
    _universe = Project.Universe();
  }

  void DrawFrame() { WaitFor(Shell().NextFrameAsync()); }

  MainViewModel& Edit() {
    WaitFor(UI::Editor::EditUniverseAsync(_universe));
    // The page may not be there yet, hence the test for null before IsLoaded. The frame drawn
    // afterwards belongs to the time that FirstRows takes.
    WaitUntil([&] { return Page<MainViewModel>() && Page<MainViewModel>()->IsLoaded(); });
    DrawFrame();
    return *Page<MainViewModel>();
  }
  void Leave() {
    Page<MainViewModel>()->OnBackRequested();
    WaitUntil([] { return !Resolve<IEditorService>()->CurrentUniverse(); });
    // Leaves time for work that follows the closing, so that it does not run into the next
    // measurement.
    IdleFor(300ms);
  }

  void OpenProject() {
    Project.App().OpenNewProject(_universe);
    Shell().NavigateTo<UI::ProjectLoadingPageViewModel>();
    // The class name is needed: the using-declaration below brings in RunningApp's Page, which
    // hides this one.
    PresentedProject::Page();
    DrawFrame();
  }
  void CloseProject() {
    WaitFor(PresentedProject::Page().RequestCloseProjectAsync({}, true));
    IdleFor(300ms);
  }

  using RunningApp::Page;

 private:
  std::shared_ptr<IUniverseInfo> _universe;
};

double secondsOf(const std::function<void()>& work) {
  const auto start = Stopwatch::now();
  work();
  return std::chrono::duration<double>(Stopwatch::now() - start).count();
}

/// From "Edit" to the first rows of 5,000 items.
void FirstRows(benchmark::State& state) {
  Author author(5000);
  double editing = INFINITY, opening = INFINITY;
  for (auto _ : state) {
    // The fastest of the five rounds counts, and closing and leaving stay outside both times. If
    // editing takes 0.6 s and opening 0.5 s at best, the ratio is 1.2.
    opening = std::min(opening, secondsOf([&] { author.OpenProject(); }));
    author.CloseProject();
    editing = std::min(editing, secondsOf([&] { author.Edit(); }));
    author.Leave();
  }
  state.counters.insert({{"editing", editing}, {"opening", opening}, {"ratio", editing / opening}});
}
BENCHMARK(FirstRows)->Iterations(5)->Unit(benchmark::kMillisecond);
const Promise firstRows("the editor's first rows, beside opening a project", Counter("FirstRows", "ratio", ""),
                        AtMost(1.5));

/// Scrolls and selects in each frame.
void Browsing(benchmark::State& state) {
  Author author(state.range());
  MainViewModel& page = author.Edit();
  QQuickItem* const list = author.Find("tree");
  FrameWatch watch(author.Window());
  int row = 1;
  for (auto _ : state) {
    const FrameWatch::Times times = watch.Draw([&] {
      // Stays within 1 and the number of rows: of 50, row 1 leads to 19, then 37, then 5.
      row = (row + 17) % static_cast<int>(state.range()) + 1;
      page.Tree()->Select(row);
      // Row 19 scrolls to 512; row 5 would give -160 and is held at 0.
      list->setProperty("contentY", std::max(0, row * 48 - 400));
    });
    // Only this share of the frame is reported; DrawPlanned runs outside the manual time.
    state.SetIterationTime(times.Home);
    watch.DrawPlanned();
  }
  author.Leave();
}
BENCHMARK(Browsing)->Arg(50)->Arg(5000)->Iterations(300)->UseManualTime()->Unit(benchmark::kMillisecond);
const Promise browsing("a frame of scrolling and selecting among 5,000 rows, beside 50",
                       Ratio("Browsing/5000", "Browsing/50"), AtMost(1.3));

/// Through 200 photos of 12 megapixels.
void Stepping(benchmark::State& state) {
  Author author(200, {4000, 3000});
  MainViewModel& page = author.Edit();
  // Lets the loading that follows the opening settle, or it would count as growth.
  IdleFor(2s);
  const double before = Testing::ResidentMegabytes();
  double most = before;
  for (auto _ : state) {
    for (int row = 1; row <= 200; ++row) {
      page.Tree()->Select(row);
      author.DrawFrame();
      // An error makes Collector drop the run, so the promise has no figure and falls short.
      if (author.Property("itemName", "text") != QString("Photo %1").arg(row))
        state.SkipWithError("The properties did not follow in the next frame.");
      IdleFor(50ms);
      // Sampled after each step, because memory could have fallen again by the end.
      most = std::max(most, Testing::ResidentMegabytes());
    }
  }
  state.counters["growth"] = most - before;
  author.Leave();
}
BENCHMARK(Stepping)->Iterations(1)->Unit(benchmark::kMillisecond);
const Promise stepping("memory for stepping through 200 large photos", Counter("Stepping", "growth", "MB"),
                       AtMost(150));

/// Twenty, after some that fill the caches.
void Visits(benchmark::State& state) {
  Author author(50);
  const auto visit = [&](int times) {
    for (int i = 0; i < times; ++i) {
      author.Edit();
      author.Leave();
    }
    malloc_trim(0);
    const struct mallinfo2 heap = mallinfo2();
    // Bytes in use in the heap plus blocks that malloc mapped separately, so freed memory that it
    // still keeps does not count.
    return static_cast<double>(heap.uordblks + heap.hblkhd) / 1e6;
  };
  for (auto _ : state) {
    // The first five visits set the level: 60 MB after them and 67 MB after twenty more leave 7.
    const double before = visit(5);
    state.counters["left"] = visit(20) - before;
  }
}
BENCHMARK(Visits)->Iterations(1)->Unit(benchmark::kMillisecond);
const Promise visits("what twenty visits to the editor leave behind", Counter("Visits", "left", "MB"), AtMost(10));

}  // namespace
}  // namespace Ivra::Benchmarking
