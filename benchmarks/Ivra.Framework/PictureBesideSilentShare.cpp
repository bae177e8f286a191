/*
 * Times how long the picture cache takes to fetch a 1600 x 1200 JPEG from a temporary folder at
 * 800 x 600. Both benchmarks run the same loop; the second does so beside a `SilentDrive` and may
 * take at most 1.5 times as long.
 */
#include "../../tests/Support/Waiting.h"  // Benchmarks have another of that name, which hides it.

#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Imaging/PictureCache.h"
#include "Support/Promise.h"
#include "Support/SilentDrive.h"
#include "Support/TempFolder.h"

namespace Ivra::Benchmarking {
namespace {

void show(benchmark::State& state) {
  QImage colors(1600, 1200, QImage::Format_RGB32);
  colors.fill(Qt::darkCyan);
  const Testing::TempFolder disk;
  disk.Write("a.jpg", EncodeJpeg(colors));
  Framework::PictureCache cache(0);
  while (state.KeepRunning())
    Testing::WaitFor(cache.GetAsync(PictureSource(disk.File("a.jpg")), {{800, 600}}, {}, /*keep=*/false));
}

void Usual(benchmark::State& state) { show(state); }

void BesideASilentShare(benchmark::State& state) {
  // Lives until `show` returns, so it is there for the whole loop, while setting it up stays
  // untimed.
  const Testing::SilentDrive share;
  show(state);
}

BENCHMARK(Usual)->UseRealTime()->Repetitions(3);
BENCHMARK(BesideASilentShare)->UseRealTime()->Repetitions(3);
const Promise promise("a picture of this computer, beside a silent share", Ratio("BesideASilentShare", "Usual"),
                      AtMost(1.5));

}  // namespace
}  // namespace Ivra::Benchmarking
