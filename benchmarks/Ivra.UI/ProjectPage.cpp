/*
 * Measures the project page with many files: opening a large project, opening it again and again,
 * importing pictures, and scrolling a folder's card. `Gallery` runs the application and writes
 * photos into its universe; `LargeProject` adds a stored board that can be opened and left
 * repeatedly. Times are taken around work that waits until its result has been drawn, and the
 * promises compare them with a smaller case or with a simpler task.
 */
#include <malloc.h>
#include <QPainter>

#include "FrameWatch.h"
#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.Core/Sources/ItemUniverseSource.h"
#include "Ivra.CorePlugin/PluginRegistar.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/UI/Controls/Pictures/ImageEx.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "Ivra.UI/Pages/ProjectLoading/ProjectLoadingPageViewModel.h"
#include "Support/App/PresentedProject.h"
#include "Support/Promise.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

constexpr QSize screen(1920, 1080);
constexpr int filesInAFolder = 20;
constexpr int picturesOnBoard = 200;

QByteArray photo(int number) {
  QImage pixels(720, 480, QImage::Format_RGB32);
  QLinearGradient colors({}, pixels.rect().bottomRight());
  // Twenty numbers give hues from 0 to 342, within the 359 that HSV allows.
  colors.setColorAt(0, QColor::fromHsv(number * 18, 200, 230));
  // The temporary painter ends with this statement, so the image is complete when it is encoded.
  QPainter(&pixels).fillRect(pixels.rect(), colors);
  return WaitFor(ToJpegAsync(pixels, std::nullopt, 0.8));
}

// Measures until `work` returns, so `work` itself has to wait for whatever it starts.
double secondsOf(const std::function<void()>& work) {
  const auto start = Stopwatch::now();
  work();
  return std::chrono::duration<double>(Stopwatch::now() - start).count();
}

/// The application, with an empty universe for photos.
class Gallery : public Testing::PresentedProject {
 public:
  Gallery() : PresentedProject({.Size = screen}) {
    Resolve<PluginService>()->RegisterPlugins<CorePlugin::PluginRegistar>("Core");
    Project.Register<BasePlugin::ImagePlugin>();
    // Begins with an empty folder, so that the number of files is exactly what a benchmark fills
    // in.
    QDir(Project.Folder().ToString()).removeRecursively();
    for (int i = 0; i < filesInAFolder; ++i) _photos << photo(i);
  }

  void Fill(int count, const std::function<QString(int)>& pathOf) {
    // Repeats the 20 photos encoded beforehand: 10,000 files need only 20 encodings, and file 20
    // has the content of file 0.
    for (int i = 0; i < count; ++i) Project.Write(pathOf(i), _photos[i % filesInAFolder]);
  }
  void Leave() { WaitFor(Page().RequestCloseProjectAsync({}, true)); }
  void DrawFrame() { WaitFor(Shell().NextFrameAsync()); }

 private:
  QList<QByteArray> _photos;
};

/// A project of 200 pictures in a universe of 10,000.
class LargeProject : public Gallery {
 public:
  LargeProject() {
    Fill(10'000, pathOf);
    // Twenty columns and ten rows of overlapping pictures, the last centred at (1720, 775). The
    // step of 49 spreads them over the universe, up to photo 9751 of 10,000, and still uses all 20
    // images.
    for (int i = 0; i < picturesOnBoard; ++i) {
      const UI::Placement at{{200.0 + i % 20 * 80, 100.0 + i / 20 * 75}, {240, 160}};
      const QString place = at.ToRecord(screen).Serialize();
      Project.Show(pathOf(i * 49), {{"board.position", place}, {"board.zindex", i}});
    }
    // Closed after saving, so that each opening starts from the stored project.
    _stored = Project.Save();
    Project.Close();
  }

  void OpenToFirstFrame() {
    Project.App().OpenProject(_stored);
    Shell().NavigateTo<UI::ProjectLoadingPageViewModel>();
    Page();
    // Having all items on the canvas is not enough, as they also have to be drawn; hence the frame
    // afterwards.
    WaitUntil([&board = Board()] { return board.Canvas().Items().size() == picturesOnBoard; });
    DrawFrame();
  }

 private:
  // 20 photos in a section and 20 sections in a chapter: photo 9751 is "Chapter 24/Section
  // 487/Photo 9751.jpg".
  static QString pathOf(int i) { return QString("Chapter %1/Section %2/Photo %3.jpg").arg(i / 400).arg(i / 20).arg(i); }

  ProjectInfo _stored;
};

void Open(benchmark::State& state) {
  LargeProject project;
  const auto buildTree = [&] {
    // A new source each time, since one that is already initialized would have no tree left to
    // build. Creating it is not timed.
    const auto source = std::make_shared<ItemUniverseSource>("Universe", FolderAt(project.Project.Folder()));
    return secondsOf([&] { WaitFor(source->EnsureInitializedAsync()); });
  };
  std::vector<double> trees, openings;
  for (auto _ : state) {
    trees.push_back(buildTree());
    openings.push_back(secondsOf([&] { project.OpenToFirstFrame(); }));
    // Leaving is not part of the opening's time, but the next opening needs the project closed.
    project.Leave();
    IdleFor(300ms);
  }
  // A tree of 0.2 s and an opening of 0.6 s give a ratio of 3.
  const double tree = Median(trees), opening = Median(openings);
  state.counters.insert({{"tree", tree}, {"opening", opening}, {"ratio", opening / tree}});
}

void Reopen(benchmark::State& state) {
  LargeProject project;
  std::vector<double> heap;
  // What only a page at rest shows makes the graphics driver keep 20 MB more, once.
  project.OpenToFirstFrame();
  IdleFor(2s);
  project.Leave();
  IdleFor(2s);
  for (auto _ : state) {
    project.OpenToFirstFrame();
    project.Leave();
    IdleFor(300ms);
    // Read while the project is closed, so what remains from one opening to the next shows up as
    // growth. Mapped blocks are added, as large pictures may lie there.
    heap.push_back(static_cast<double>(mallinfo2().uordblks + mallinfo2().hblkhd));
  }
  // The median of the five readings that end with this opening: 7 takes the third to the seventh,
  // 50 the 46th to the 50th. The benchmark therefore needs its 50 iterations, or this reads past
  // the end.
  const auto beforeThe = [&](int opening) { return Median({heap.begin() + opening - 5, heap.begin() + opening}); };
  // In percent: 105 MB against 100 MB gives 5.
  state.counters["growth"] = 100 * (beforeThe(50) / beforeThe(7) - 1);
}

/// Puts so many pictures from outside on an empty board, until all of them are shown.
void Import(benchmark::State& state) {
  Gallery gallery;
  const Testing::TempFolder outside;
  std::vector<std::shared_ptr<IIvraFile>> files;
  // The number appended to the JPEG data makes each file's content unique, although the 20 photos
  // repeat.
  for (int i = 0; i < state.range(); ++i)
    files.push_back(
        FileAt(outside.Write(QString("Photo %1.jpg").arg(i), photo(i % filesInAFolder) + QByteArray::number(i))));
  const auto isShown = [](const UI::BoardItem* item) {
    return std::ranges::any_of(FindChildrenImplementing<ImageEx>(item->Content().View()), &ImageEx::HasPicture);
  };
  for (auto _ : state) {
    gallery.Open();  // Closes the one before.
    // Taken after `Open`, which brings a new board.
    const auto& items = gallery.Board().Canvas().Items();
    state.SetIterationTime(secondsOf([&] {
      gallery.Project.App().ImportFiles(files);
      // The size is checked first, so that `items[shown]` is not read before it exists. Pictures
      // may appear in any order; the loop ends when the last of them is there.
      for (size_t shown = 0; shown < files.size(); ++shown)
        WaitUntil([&] { return items.size() == files.size() && isShown(items[shown]); });
      gallery.DrawFrame();
    }));
  }
}

/// Opens the card of a folder with so many photos, and scrolls it for 30 frames.
void Folder(benchmark::State& state) {
  Gallery gallery;
  gallery.Fill(static_cast<int>(state.range()), [](int i) { return QString("Photos/Photo %1.jpg").arg(i); });
  gallery.Open();
  // Preparation still running from the opening would otherwise be counted with the card.
  WaitUntil([&] { return !gallery.Page().ItemPreparation(); });
  for (auto _ : state) {
    UI::BoardItem* card = nullptr;
    state.SetIterationTime(secondsOf([&] {
      card = &gallery.ShowAt("Photos", {{960, 440}, {600, 420}});
      QQuickItem* tiles = card->Content().View()->findChild<QQuickItem*>("tiles");
      // 31 positions from 0 to 450, with a drawn frame awaited after each, so that scrolling
      // cannot run ahead of the drawing.
      for (int frame = 0; frame <= 30; ++frame) {
        tiles->setProperty("contentY", 15 * frame);
        gallery.DrawFrame();
      }
    }));
    // The next iteration has to open the card anew; closing it is not timed.
    WaitFor(card->ViewModel().CloseAsync());
    IdleFor(300ms);
  }
}

BENCHMARK(Open)->Iterations(9)->Unit(benchmark::kMillisecond);
BENCHMARK(Reopen)->Iterations(50)->Unit(benchmark::kMillisecond);
BENCHMARK(Import)->Arg(30)->Arg(300)->Iterations(1)->Repetitions(5)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Folder)->Arg(50)->Arg(5000)->Iterations(4)->UseManualTime()->Unit(benchmark::kMillisecond);

// The ratios leave little room for growth: ten times the pictures may take 12 times as long, but a
// hundred times the tiles only 1.5 times.
const Promise promises[] = {
    {"opening 200 pictures in a universe of 10,000, against its tree alone", Counter("Open", "ratio", "×"),
     AtMost(3.5)},
    {"300 imported pictures are all shown, against 30", Ratio("Import/300", "Import/30"), AtMost(12)},
    {"a folder of 5,000 tiles, against one of 50", Ratio("Folder/5000", "Folder/50"), AtMost(1.5)},
    {"memory after the 50th opening, above that after the 5th", Counter("Reopen", "growth", "%"), AtMost(5)},
};

}  // namespace
}  // namespace Ivra::Benchmarking
