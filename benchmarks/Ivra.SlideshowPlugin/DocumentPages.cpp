/*
 * Measures how a PDF full of photos behaves on a board: how soon page 1 appears, how turning pages
 * keeps up and what memory it adds, how long it takes to cache all pages, and how smoothly the
 * document can be dragged meanwhile. A stage class holds the board and one document under several
 * names, and opens the next name at each call, so that an opening never meets a document it has
 * seen before. Where there is a counterpart, pdftoppm draws the same generated pages. The times
 * are reported by hand where a median of runs or frames is wanted, and the promises at the end
 * turn the results into limits.
 */
#include <unistd.h>
#include <QFile>
#include <QProcess>
#include <QRandomGenerator>

#include "Ivra.DocumentConversionPlugin/Import/SlideshowImporter.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Slides/Paging/PagedImage.h"
#include "Ivra.SlideshowPlugin/Cache/SlideshowService.h"
#include "Ivra.SlideshowPlugin/Extensions/SlideshowExtensions.h"
#include "Ivra.SlideshowPlugin/Player/SlideshowViewModel.h"
#include "Ivra.SlideshowPlugin/SlideshowPlugins.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "Ivra.UI/FrameWatch.h"
#include "Support/Board/OpenBoard.h"
#include "Support/Memory.h"
#include "Support/Promise.h"
#include "Support/SampleDocuments.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

constexpr QSize screen(1920, 1080);
// Both the number of runs in a median and the number of names a stage has ready, since each run
// uses up one name.
constexpr int openings = 7;
constexpr int documentPages = 200;
constexpr double oneFrame = 1.0 / 60;

/// Slides that a photo fills, each stored anew.
QByteArray pdfWithPhotos(qint64 pages) {
  QImage grain(120, 68, QImage::Format_RGB32);
  // 120 * 68 pixels of 4 bytes are 32,640 bytes, or 8,160 numbers to fill in. The fixed seed makes
  // the same photo each time, so that the board and pdftoppm get equal pages.
  QRandomGenerator(1).fillRange(reinterpret_cast<quint32*>(grain.bits()), grain.sizeInBytes() / 4);
  const QByteArray photo = EncodeJpeg(grain.scaled(screen, Qt::IgnoreAspectRatio, Qt::SmoothTransformation), {}, 0.6);
  return Testing::SamplePdf(std::vector<Testing::SamplePage>(pages, {.Size = {960, 540}, .Photo = photo}));
}

// A base class, and the first one in the stage's list, because bases are built in that order. The
// container is thus emptied before OpenBoard is built; in a constructor's body it would also drop
// whatever that had registered.
struct FreshServices {
  FreshServices() { Ioc::Instance().Clear(); }
};

/// A board, and one document under several names, none of which was ever opened.
class Stage : FreshServices, public Testing::OpenBoard {
 public:
  explicit Stage(qint64 pages) : OpenBoard(screen) {
    Ioc::Instance().Register<Sdk::ISlideshowFileImporter, DocumentConversionPlugin::SlideshowImporter>();
    Ioc::RegisterDefault<SlideshowPlugin::SlideshowService>();
    Project.Register<SlideshowPlugin::SlideshowFilePlugin>();
    // Just this file is written. The names 1.pdf to 6.pdf become hard links to it, so that even
    // 2,000 pages are stored once.
    const FilePath first = Project.Write("0.pdf", pdfWithPhotos(pages));
    for (int i = 1; i < openings; ++i)
      std::filesystem::create_hard_link(first.ToString().toStdString(),
                                        (first.Parent() / nameOf(i)).ToString().toStdString());
    Get();
    IdleFor(300ms);
  }

  /// The next one, as large as the screen. Returns when its first page is there.
  void Open() {
    MetadataContainer stored;
    // For this screen the centre is (960, 540) and the size 1920 by 1080, so the document covers
    // the board completely.
    const UI::Placement place{QRectF({}, screen).center(), screen};
    stored.SetValue(Sdk::BoardTransform::PositionKey, place.ToRecord(screen).Serialize());
    // The first call opens 0.pdf, the seventh 6.pdf. There is no file for an eighth, so a stage
    // allows seven openings.
    Shown = Project->CreateWorkspaceInstance(Project.Find(nameOf(_opened++)),
                                             ItemInstanceShowSource{InitialStateSource::Session},
                                             {.Data = stored.GetInternalStore()});
    // Pages() is null until the view exists, hence the check before asking for the picture.
    WaitUntil([this] { return Pages() && Pages()->HasPicture(); });
    // Draws one frame without changing anything, so that the time runs until the picture has been
    // on the screen and not just in memory. The lateness figure below takes that frame off again.
    Frames.Draw([] {});
  }
  void Close() {
    Project->RemoveFromWorkspace(Shown);
    Rest();
  }

  // Null while the item isn't on the board, has no view yet, or its view holds no paged image. The
  // pointer belongs to the view, so it is looked up anew each time rather than kept.
  Slides::PagedImage* Pages() {
    UI::BoardItem* const item = Get().ItemOf(*Shown);
    return item && item->Content().View() ? item->Content().View()->findChild<Slides::PagedImage*>() : nullptr;
  }

  bool IsInTheCache() const {
    // One slide that isn't ready makes the answer false. The callers ask after Open(), which has
    // waited for the first page.
    const auto& slides = Shown->Item()->Extension<SlideshowPlugin::SlideshowExtensionBase>()->Slides();
    return std::ranges::all_of(
        slides, [](const Slides::Slide& slide) { return slide.Image->State() == Slides::SlideImageState::Ready; });
  }

  // Can use Hands here because the base class that owns it is complete before the members are
  // built.
  FrameWatch Frames{Hands.Window()};
  std::shared_ptr<WorkspaceItemInstance> Shown;

 private:
  static QString nameOf(int number) { return QString("%1.pdf").arg(number); }

  int _opened = 0;
};

/// Reports the median of several runs, and the first, which loads libraries.
void timeMedian(benchmark::State& state, const std::function<void()>& run, const std::function<void()>& tidyUp) {
  // One pass of the benchmark contains all seven runs, which is why its users register it with a
  // single iteration and manual time. Of seven sorted times the median is the fourth, so the slow
  // first run doesn't move it much; that one is reported separately.
  for (auto _ : state) {
    std::vector<double> seconds;
    for (int i = 0; i < openings; ++i) {
      const auto start = Stopwatch::now();
      run();
      seconds.push_back(std::chrono::duration<double>(Stopwatch::now() - start).count());
      // Outside the measured span, so closing a document costs the figure nothing.
      tidyUp();
    }
    state.counters["first_ms"] = seconds.front() * 1000;
    state.SetIterationTime(Median(seconds));
  }
}

void FirstPage(benchmark::State& state) {
  // The argument is the number of pages, 200 or 2,000.
  Stage stage(state.range());
  timeMedian(state, [&] { stage.Open(); }, [&] { stage.Close(); });
}
BENCHMARK(FirstPage)->Arg(200)->Arg(2000)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

void Pdftoppm(benchmark::State& state) {
  const Testing::TempFolder folder;
  const QString file = folder.Write("a.pdf", pdfWithPhotos(200)).ToString();
  // -f 1 -l 1 limits the work to page 1, and -scale-to makes its longer side 1,920 pixels. The
  // second file name is the prefix of the output, so the image lands next to the PDF and goes with
  // the folder.
  const QStringList arguments{"-f", "1", "-l", "1", "-scale-to", QString::number(screen.width()), file, file};
  timeMedian(
      state,
      [&] {
        if (QProcess::execute("pdftoppm", arguments) != 0) state.SkipWithError("pdftoppm failed");
      },
      [] {});
}
BENCHMARK(Pdftoppm)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

void PageThrough(benchmark::State& state) {
  Stage stage(200);
  stage.Open();
  auto& player = static_cast<SlideshowPlugin::SlideshowViewModel&>(*stage.Shown->ExtensionView());
  // Taken after the first page is there, so the memory for opening the document isn't part of what
  // paging adds.
  const double before = Testing::ResidentMegabytes();
  double most = before;
  int late = 0;
  for (auto _ : state)
    for (int page = 1; page < 200; ++page) {
      // Waits until the next page's picture is at hand. A turn that is late after that missed its
      // frame by itself and not for lack of a drawn page.
      WaitUntil([&] { return stage.Pages()->Holds(player.SlideAt(page)->Picture()); });
      stage.Frames.Draw([&] { player.NextCommand()->Execute(); });
      // Checked right after the one frame in which the command ran. There are 199 turns, from page
      // 0 to page 199.
      if (stage.Pages()->Shown() != player.SlideAt(page)->Picture()) ++late;
      most = std::max(most, Testing::ResidentMegabytes());
    }
  state.counters["late"] = late;
  // The highest value seen after any turn, not the last, less the value from before the first.
  state.counters["added"] = most - before;
}
BENCHMARK(PageThrough)->Iterations(1)->Unit(benchmark::kMillisecond);

/// All pages of a new document, from its opening until the cache has them.
void WholeDocument(benchmark::State& state) {
  // The stage is made outside the loop, so writing the PDF and setting up the board don't count.
  Stage stage(documentPages);
  for (auto _ : state) {
    stage.Open();
    WaitUntil([&] { return stage.IsInTheCache(); });
  }
}
BENCHMARK(WholeDocument)->Iterations(1)->Repetitions(3)->UseRealTime()->Unit(benchmark::kMillisecond);

void PdftoppmAll(benchmark::State& state) {
  const Testing::TempFolder folder;
  const QString file = folder.Write("a.pdf", pdfWithPhotos(documentPages)).ToString();
  // Draws all pages to JPEG files, with a longer side of 2,560 pixels.
  for (auto _ : state)
    if (QProcess::execute("pdftoppm", {"-jpeg", "-scale-to", "2560", file, file}) != 0)
      state.SkipWithError("pdftoppm failed");
}
BENCHMARK(PdftoppmAll)->Iterations(1)->Repetitions(3)->UseRealTime()->Unit(benchmark::kMillisecond);

/// A frame in which the document follows a finger. Its argument: whether its pages are being drawn meanwhile.
void Drag(benchmark::State& state) {
  Stage stage(documentPages);
  stage.Open();
  // Argument 0 waits until all pages are cached, so the drag has the machine to itself. Argument 1
  // goes on at once, while the pages are still being prepared.
  if (!state.range()) WaitUntil([&] { return stage.IsInTheCache(); });
  const QPointF start = QRectF({}, screen).center();
  stage.Hands.Press(0, start);
  stage.Hands.Move(0, start + QPointF(50, 0));  // Leaves the dead zone.
  IdleFor(1s);
  for (auto _ : state) {
    std::vector<double> frames;
    // Each step moves the finger by one pixel, from 51 to 170 pixels right of where it was
    // pressed, so no frame is without a change.
    for (int step = 1; step <= 120; ++step)
      frames.push_back(stage.Frames
                           .Draw([&] {
                             QCoreApplication::processEvents();  // What the pool brings home is a part of the frame.
                             stage.Hands.Move(0, start + QPointF(50 + step, 0));
                           })
                           .Whole);
    // Had the work ended during the drag, some frames would have been measured without it, and the
    // comparison with argument 0 would mean little.
    if (state.range() && stage.IsInTheCache()) state.SkipWithError("All pages were drawn too soon.");
    state.SetIterationTime(Median(frames));
  }
}
BENCHMARK(Drag)->Arg(0)->Arg(1)->Iterations(1)->Repetitions(3)->UseManualTime()->Unit(benchmark::kMillisecond);

// A function, because the results don't exist yet when this constant is built. One frame is 16,667
// µs: if page 1 takes 116,667 µs and pdftoppm 80,000 µs, the figure is 100,000 / 80,000 = 1.25.
const Figure lateness{
    [] { return (Microseconds("FirstPage/200").Value() - oneFrame * 1e6) / Microseconds("Pdftoppm").Value(); }, "×"};
const Promise first("page 1 of 200 is on the board, less a frame, against pdftoppm", lateness, AtMost(1.5));
const Promise large("page 1 of 2,000 against page 1 of 200", Ratio("FirstPage/2000", "FirstPage/200"), AtMost(2));
// With a limit of 0, a single late turn breaks the promise.
const Promise turn("turns to a prepared neighbour that miss the next frame", Counter("PageThrough", "late", "turns"),
                   AtMost(0));
const Promise whole("all 200 pages of a new document in the cache, against pdftoppm",
                    Ratio("WholeDocument", "PdftoppmAll"), AtMost(1.5));
const Promise drag("a frame of a drag meanwhile, to one without that work", Ratio("Drag/1", "Drag/0"), AtMost(1.25));
const Promise memory("paging through 200 pages adds", Counter("PageThrough", "added", "MB"), AtMost(150));

}  // namespace
}  // namespace Ivra::Benchmarking
