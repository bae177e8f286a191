/*
 * Measures guestbooks with many handwritten pages: opening them, turning and saving pages, and
 * exporting them as a PDF. BookBoard stores copies of one generated page in the project's data and
 * opens the book, waiting until its page has loaded. Opening is timed by hand, turning and saving
 * are judged by the longest hold of the home thread, and the export is set against mere JPEG
 * encoding. Random content comes from fixed seeds, so runs and benchmarks work on the same data.
 */
#include <QRandomGenerator>
#include <cmath>

#include "Ivra.BasePlugin/Guestbook/GuestbookPlugin.h"
#include "Ivra.BasePlugin/Guestbook/GuestbookViewModel.h"
#include "Ivra.DocumentConversionPlugin/Export/GuestbookExporter.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/Streams/FileStream.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Ink/Strokes/InkStrokeContainer.h"
#include "Ivra.UI/FrameWatch.h"
#include "Support/Board/OpenBoard.h"
#include "Support/HomeThreadWatch.h"
#include "Support/Memory.h"
#include "Support/Promise.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

using BasePlugin::GuestbookService::SerializePage;

// Serves both as the key of the stored pages and as the name by which the book is shown.
constexpr auto name = "guests.guestbook";

/// Ten lines of joined writing, as a pen reports it.
std::vector<Ink::InkStroke> writing() {
  std::vector<Ink::InkStroke> strokes;
  QRandomGenerator random(1);
  for (int line = 0; line < 10; ++line)
    for (int word = 0; word < 6; ++word) {
      // One word is one stroke of 60 points and about 83 pixels wide, so it fits the step of 100.
      // A page has 10 * 6 = 60 strokes, or 3600 points.
      std::vector<Ink::InkPoint> points;
      for (int i = 0; i < 60; ++i) {
        const double t = i / 4.0;
        points.push_back({static_cast<float>(40 + word * 100 + i * 1.4 + 6 * std::sin(t)),
                          static_cast<float>(90 + line * 80 + 14 * std::cos(t) + random.bounded(3)),
                          static_cast<float>(0.4 + 0.2 * random.generateDouble())});
      }
      strokes.emplace_back(std::move(points), Ink::InkDrawingAttributes{.Color = Qt::darkBlue, .Size = {3, 3}});
    }
  return strokes;
}

// Serializes the page once and repeats the text, so that preparing 500 pages costs little more
// than preparing five.
QStringList pagesWith(int count) { return QStringList(count, SerializePage(writing())); }

class BookBoard : public Testing::OpenBoard {
 public:
  explicit BookBoard(int pages) : OpenBoard({1920, 1080}) {
    Project.Register<BasePlugin::GuestbookPlugin>();
    Project.Write("Guests.guestbook/_meta.json", "{}");
    // All pages are stored as one text with ';' between them, before the book is first shown.
    Project->Data().SetValue(name, pagesWith(pages).join(';'));
    Get();
  }
  ~BookBoard() override { Ioc::Instance().Clear(); }  // For the next.

  // Returns only when the page has loaded. Each call shows the book anew and points Item at the
  // latest one; hiding the previous one is left to the caller.
  BasePlugin::GuestbookViewModel& OpenBook() {
    Item = &Show(name, {{960, 540}, {1200, 800}});
    auto& book = dynamic_cast<BasePlugin::GuestbookViewModel&>(*Item->Instance().ExtensionView());
    Await(book);
    return book;
  }
  // Sleeps between events instead of spinning. It has no time limit and returns at once if nothing
  // is loading.
  static void Await(const BasePlugin::GuestbookViewModel& book) {
    while (book.IsLoadingPage()) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  }

  // Null until OpenBook has been called. The board owns the item.
  UI::BoardItem* Item = nullptr;
};

void OpenBook(benchmark::State& state) {
  BookBoard board(static_cast<int>(state.range()));
  // An untimed first opening, so that one-time loading isn't part of the samples.
  board.OpenBook();
  std::vector<double> times;
  for (auto _ : state) {
    for (int i = 0; i < 15; ++i) {
      // The old book is hidden before the clock starts. The time then runs from Show until the
      // page is there.
      board.Item->setVisible(false);
      const auto start = Stopwatch::now();
      board.OpenBook();
      times.push_back(std::chrono::duration<double>(Stopwatch::now() - start).count());
    }
    state.SetIterationTime(Median(times));
  }
}
BENCHMARK(OpenBook)->Arg(5)->Arg(500)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

void TurnAndSave(benchmark::State& state) {
  BookBoard board(500);
  auto& book = board.OpenBook();
  IdleFor(500ms);
  std::vector<double> turns, saves;
  // Collects the longest hold for one command. The pause lets work that the command has queued
  // begin before Await asks whether a page is loading.
  const auto watch = [&](std::vector<double>& holds, RelayCommand* command) {
    const HomeThreadWatch home;
    command->Execute();
    IdleFor(100ms);
    board.Await(book);
    holds.push_back(home.LongestHoldInMs());
  };
  for (auto _ : state)
    for (int i = 0; i < 40; ++i) {
      watch(turns, book.PreviousAnnotationCommand());
      // The strokes are added and settled between the two watches, so their cost counts neither as
      // turning nor as saving.
      for (const Ink::InkStroke& stroke : writing()) WaitFor(board.Item->Instance().Annotation()->AppendAsync(stroke));
      IdleFor(200ms);
      watch(saves, book.SaveAnnotationCommand());
    }
  // With 40 samples, about two may lie above this value without breaking a promise. The medians
  // and maxima are reported but not bound.
  state.counters["turn"] = Percentile(turns, 0.95);  // The longest is that of the machine's other work.
  state.counters["save"] = Percentile(saves, 0.95);
  state.counters["median_turn"] = Median(turns);
  state.counters["median_save"] = Median(saves);
  state.counters["longest_turn"] = std::ranges::max(turns);
  state.counters["longest_save"] = std::ranges::max(saves);
}
BENCHMARK(TurnAndSave)->Iterations(1)->Unit(benchmark::kMillisecond);

QImage background() {
  QImage grain(250, 125, QImage::Format_RGB32);
  // Fills 250 * 125 = 31250 pixels of four bytes each with noise. Scaled up eight times, it
  // becomes a grain that gives the JPEG encoder real work, unlike a plain colour.
  QRandomGenerator(1).fillRange(reinterpret_cast<quint32*>(grain.bits()), grain.sizeInBytes() / 4);
  return grain.scaled(2000, 1000, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

void ExportBook(benchmark::State& state) {
  const Testing::TempFolder files;
  const auto book = FileAt(files.Write("book.jpg", EncodeJpeg(background())));
  const QStringList pages = pagesWith(200);
  // Gives each export a file name of its own, as the stream is opened with CreateNew: 1.pdf for
  // the warm-up, then 2.pdf to 4.pdf for the three iterations.
  int written = 0;
  const auto write = [&](const QStringList& some) {
    const auto output = WaitFor(Framework::FileStream::OpenAsync(files / QString("%1.pdf").arg(++written),
                                                                 Framework::Disk::OpenFile::Mode::CreateNew));
    WaitFor(DocumentConversionPlugin::GuestbookExporter().ExportGuestbookToPdfAsync(
        some, book, {.Stream = output}, BasePlugin::GuestbookService::AddGuestbookNotesToImage));
  };
  write(pages.first(2));  // Loads the engine.
  // Read after the warm-up, so that the memory of the engine itself isn't counted as added.
  const double before = Testing::ResidentMegabytes();
  double most = before;
  QTimer watch;
  // Samples every 5 ms while WaitFor lets events through, and keeps the highest value of all three
  // exports.
  watch.callOnTimeout([&] { most = std::max(most, Testing::ResidentMegabytes()); });
  watch.start(5);
  for (auto _ : state) write(pages);
  state.counters["added"] = most - before;
}
BENCHMARK(ExportBook)->Iterations(3)->UseRealTime()->Unit(benchmark::kMillisecond);

// The yardstick: the same background encoded 100 times on this thread, without ink or a PDF.
void EncodeJpegs(benchmark::State& state) {
  const QImage picture = background();
  for (auto _ : state)
    for (int i = 0; i < 100; ++i) benchmark::DoNotOptimize(EncodeJpeg(picture));
}
BENCHMARK(EncodeJpegs)->Iterations(3)->UseRealTime()->Unit(benchmark::kMillisecond);

const Promise opening("a guestbook of 500 pages opens, against one of 5", Ratio("OpenBook/500", "OpenBook/5"),
                      AtMost(2));
// 16 ms is about one frame at 60 Hz, so a hold within it costs hardly more than a single frame.
const Promise turning("the home thread's hold by 95 % of the turns in 500 pages", Counter("TurnAndSave", "turn", "ms"),
                      AtMost(16));
const Promise saving("the home thread's hold by 95 % of the pages saved to 500", Counter("TurnAndSave", "save", "ms"),
                     AtMost(16));
// There are twice as many pages as pictures, so 1.5 allows each page the time of 0.75 encodings.
// Encoding the background anew for every page would already exceed that on a single thread.
const Promise leaving("200 pages leave as a PDF, against encoding 100 such pictures",
                      Ratio("ExportBook", "EncodeJpegs"), AtMost(1.5));
const Promise memory("exporting 200 pages adds", Counter("ExportBook", "added", "MB"), AtMost(150));

}  // namespace
}  // namespace Ivra::Benchmarking
