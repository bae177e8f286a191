#include <malloc.h>
#include <QEventLoop>
#include <QFile>
#include <QRandomGenerator>

#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Imaging/PictureCache.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {
namespace {

constexpr QSize photoSize(6000, 4000);

/// Soft shapes under a sensor's grain: a JPEG of about 6 MB, as cameras write them.
const QByteArray& photo() {
  static const QByteArray jpeg = [] {
    QRandomGenerator random(1);
    QImage shapes(photoSize / 24, QImage::Format_RGB32);
    random.fillRange(reinterpret_cast<quint32*>(shapes.bits()), shapes.sizeInBytes() / 4);
    QImage image = shapes.scaled(photoSize, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    for (QRgb& pixel : std::span(reinterpret_cast<QRgb*>(image.bits()), image.sizeInBytes() / 4))
      pixel = (pixel & 0xF8F8F8) | 0xFF000000 | random.bounded(8) * 0x010101;
    return EncodeJpeg(image);
  }();
  return jpeg;
}

double statusInBytes(const QByteArray& name) {
  QFile status("/proc/self/status");
  status.open(QIODevice::ReadOnly);
  const QByteArray text = status.readAll();
  return std::strtod(text.constData() + text.indexOf(name) + name.size(), nullptr) * 1024;
}

void forgetPeakMemory() {
  malloc_trim(0);
  QFile marks("/proc/self/clear_refs");
  marks.open(QIODevice::WriteOnly);
  marks.write("5");
}

void Tile(benchmark::State& state) {
  const PictureSource source(photo());
  forgetPeakMemory();
  const double before = statusInBytes("VmRSS:");
  while (state.KeepRunning()) {
    Framework::PictureCache cache(1 << 20);
    QEventLoop loop;
    const auto tile = cache.GetAsync(source, {.Box = {300, 300}, .Covers = true});
    tile.WhenDone([&] { loop.quit(); });
    loop.exec();
    if (tile.Result().Pixels.height() != 300) state.SkipWithError("The tile has the wrong size.");
  }
  state.counters["memory"] = (statusInBytes("VmHWM:") - before) / (4.0 * photoSize.width() * photoSize.height());
  state.counters["fileMB"] = static_cast<double>(photo().size()) / 1e6;
}

void Whole(benchmark::State& state) {
  const QByteArray jpeg = photo();
  while (state.KeepRunning()) benchmark::DoNotOptimize(QImage::fromData(jpeg));
}

BENCHMARK(Tile)->UseRealTime()->Repetitions(3);
BENCHMARK(Whole)->UseRealTime()->Repetitions(3);
const Promise speed("a 24-megapixel photo as a tile", Ratio("Tile", "Whole"), AtMost(0.35));
const Promise memory("the memory for that tile", Counter("Tile", "memory", "× whole"), AtMost(0.25));

}  // namespace
}  // namespace Ivra::Benchmarking
