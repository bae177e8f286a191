/*
 * Measures the export of 100 inked pictures as separate files, with its time, its longest hold of
 * the home thread and its memory, against a plain loop that paints and encodes the same pages.
 * Both benchmarks take their page from slide and their ink from handwriting, which return the same
 * on each call, so the ratio compares equal pictures. Export prepares project, ink and services
 * before its timed loop and checks the number of files after it.
 */
#include <QPainter>
#include <QRandomGenerator>

#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Ink/Drawing/PaintInk.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Sdk/Export/DefaultShareTargets.h"
#include "Ivra.UI/Services/Export/ExportHelper.h"
#include "Ivra.UI/Services/Export/ExportService.h"
#include "Ivra.UI/Services/Render/RenderService.h"
#include "Support/FakePickers.h"
#include "Support/HomeThreadWatch.h"
#include "Support/Memory.h"
#include "Support/Project/ServedProject.h"
#include "Support/Promise.h"
#include "Support/TempFolder.h"

namespace Ivra::Benchmarking {
namespace {

constexpr int pages = 100;

QImage slide() {
  QImage pixels(1920, 1080, QImage::Format_RGB32);
  QLinearGradient colors({}, pixels.rect().bottomRight());
  colors.setColorAt(0, Qt::darkCyan);
  // The temporary painter ends with this statement, so the picture is finished before it is
  // returned.
  QPainter(&pixels).fillRect(pixels.rect(), colors);
  return pixels;
}

/// A few sentences of handwriting.
std::vector<Ink::InkStroke> handwriting() {
  // The fixed seed makes each call return the same 100 strokes of 50 points, for every page and in
  // both benchmarks.
  QRandomGenerator random(1);
  std::vector<Ink::InkStroke> strokes;
  for (int i = 0; i < 100; ++i) {
    std::vector<Ink::InkPoint> points;
    const QPointF start(random.bounded(900), random.bounded(500));
    for (int step = 0; step < 50; ++step)
      points.push_back(
          {static_cast<float>(start.x() + step), static_cast<float>(start.y() + 15 * std::sin(step / 3.0)), 0.5});
    strokes.emplace_back(points, Ink::InkDrawingAttributes{.Color = Qt::black, .Size = {3, 3}});
  }
  return strokes;
}

/// The whole way: reading each picture, its ink, a file for each, and their copies in the folder that was picked.
void Export(benchmark::State& state) {
  const Testing::TempFolder folder;
  // Answers the picker with the temporary folder, so that the export runs through without a
  // dialog.
  Testing::FakePickers::Install()->Answer = {folder.Path()};
  const Testing::ServedProject project;
  project.Register<BasePlugin::ImagePlugin>();
  const QByteArray jpeg = EncodeJpeg(slide());
  for (int i = 0; i < pages; ++i) project.Write(QString("%1.jpg").arg(i), jpeg);
  // One file for each page, which the count after the loop relies on.
  ExportArgs args{.ConcatInPdf = false};
  for (int i = 0; i < pages; ++i) {
    const auto instance = project.Show(QString("%1.jpg").arg(i))->Instance();
    // Each stroke is waited for, so the ink is complete before the export is timed.
    for (const auto& stroke : handwriting()) WaitFor(instance->CurrentPage()->Annotation()->AppendAsync(stroke));
    args.ItemInstances.push_back(instance);
  }
  const auto service = MakeShared<UI::ExportService>(MakeShared<UI::ExportHelper>(MakeShared<UI::RenderService>()));

  for (auto _ : state) {
    std::vector<double> peaks{Testing::ResidentMegabytes()};
    QTimer sampling;
    // Each entry is the highest value so far, so the list never falls. The timer needs the event
    // loop of this thread and samples only while WaitFor lets events through.
    sampling.callOnTimeout([&] { peaks.push_back(std::max(peaks.back(), Testing::ResidentMegabytes())); });
    sampling.start(20);
    const HomeThreadWatch watch;
    WaitFor(service->ExportContentAsync(DefaultShareTargets::WindowsFilePickerTarget, project.Get(), args));
    state.counters["hold"] = watch.LongestHoldInMs();
    state.counters["more"] = peaks.back() - peaks.front();
    // The rise of that maximum since the middle sample. With 100, 300, 320 and 330 MB, "more" is
    // 230 and "growth" is 330 - 320 = 10.
    state.counters["growth"] = peaks.back() - peaks[peaks.size() / 2];
  }
  if (folder.Tree().size() != pages) state.SkipWithError("Pages are missing.");
}

// The yardstick: the same drawing and encoding one after the other on this thread, without reading
// or writing files.
void Painter(benchmark::State& state) {
  const QImage page = slide();
  const std::vector<Ink::InkStroke> strokes = handwriting();
  for (auto _ : state)
    for (int i = 0; i < pages; ++i) {
      // Starts with undefined pixels, which the page then covers entirely, as both have the same
      // size.
      QImage picture(page.size(), QImage::Format_RGB32);
      QPainter painter(&picture);
      painter.drawImage(0, 0, page);
      Ink::PaintInk(painter, strokes, picture.rect());
      // The painter must let go of the picture before it is encoded.
      painter.end();
      benchmark::DoNotOptimize(EncodeJpeg(picture));
    }
}

// Wall time, as the processor time of this thread would leave out what other threads do.
BENCHMARK(Export)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Painter)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

const Promise duration("exporting 100 inked pages, against QPainter", Ratio("Export", "Painter"), AtMost(2));
const Promise hold("the home thread's longest hold in that export", Counter("Export", "hold", "ms"), AtMost(16));
// At first each thread of the pool sets room aside. A page has 8 MB, so keeping those of the second half would add 400.
const Promise memory("memory that the second half of this export adds", Counter("Export", "growth", "MB"), AtMost(25));

}  // namespace
}  // namespace Ivra::Benchmarking
