/*
 * Turns a sequence of 360 photos once round in two seconds, as a finger would, and measures how
 * well the shown picture keeps up. While the loop sets the position from the time that has passed,
 * a signal handler counts the pictures that appear, and the loop notes the highest memory use. The
 * picture rate and the final delay are then divided by what this machine can decode and draw, so
 * that their limits suit slow and fast machines alike.
 */
#include <malloc.h>
#include <QBuffer>
#include <QRandomGenerator>

#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.BasePlugin/Sequence/SequencePlugin.h"
#include "Ivra.BasePlugin/Sequence/SequenceViewModel.h"
#include "Ivra.BasePlugin/Sequence/TurningImage.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Imaging/PictureCache.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "Ivra.UI/FrameWatch.h"
#include "Support/Board/OpenBoard.h"
#include "Support/Memory.h"
#include "Support/Promise.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

constexpr QSize photoSize(1920, 1080), shownSize(1440, 810);
constexpr int photos = 360;
constexpr double turn = 2;  // Seconds. The finger passes more pictures than there are frames.

// Each seed gives its own picture, and the same seed the same one, so no decoded photo can stand
// in for another. RGB32 has four bytes a pixel, so 8160 numbers fill the 120 by 68 pixels, which
// are then scaled up smoothly.
QByteArray photo(quint32 seed) {
  QImage grain(120, 68, QImage::Format_RGB32);
  QRandomGenerator(seed).fillRange(reinterpret_cast<quint32*>(grain.bits()), grain.sizeInBytes() / 4);
  return EncodeJpeg(grain.scaled(photoSize, Qt::IgnoreAspectRatio, Qt::SmoothTransformation), {}, 0.8);
}

/// One thread's time for a picture at the size shown, in seconds.
double decodingTime() {
  // Measured at the first call and then kept, as the results ask for it three times. That first
  // call comes after the drag, so the two do not compete for the processor.
  static const double seconds = [] {
    std::vector<double> times;
    for (quint32 i = 0; i < 15; ++i) {
      // The photo is made when the lambda is created, so its encoding is not timed.
      const auto decode = [bytes = photo(i)]() mutable {
        const auto start = Stopwatch::now();
        QBuffer buffer(&bytes);
        buffer.open(QIODevice::ReadOnly);
        DecodeImage(buffer, shownSize.width());
        return std::chrono::duration<double>(Stopwatch::now() - start).count();
      };
      times.push_back(WaitFor(RunInBackground(decode)));  // Elsewhere Qt scales on all threads of the pool.
    }
    return Median(times);
  }();
  return seconds;
}

void DragThrough(benchmark::State& state) {
  // By default glibc may open many arenas, depending on the number of cores, and each can keep
  // freed memory, which would raise the peak.
  mallopt(M_ARENA_MAX, 2);  // As in the program.
  Testing::OpenBoard board({1920, 1080});
  board.Project.Register<BasePlugin::ImagePlugin>();
  board.Project.Register<BasePlugin::SequencePlugin>();
  for (int i = 0; i < photos; ++i) board.Project.Write(QString("Chair.sequence/%1.jpg").arg(i), photo(i));
  UI::BoardItem& item = board.Show("Chair.sequence", {{960, 540}, shownSize});
  auto& chair = dynamic_cast<BasePlugin::SequenceViewModel&>(*item.Instance().ExtensionView());
  auto* const view = item.Content().View()->findChild<BasePlugin::TurningImage*>();
  const auto arrive = [&] {
    while (!view->IsCurrent()) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  };
  arrive();
  IdleFor(500ms);

  const double before = Testing::ResidentMegabytes();
  double most = before, seconds = 0, late = 0;
  int pictures = 0;
  PictureSource last;
  // A signal may come without a new picture. The exchange stores the current one and gives back
  // the former, and only a difference counts.
  QObject::connect(view, &BasePlugin::TurningImage::shownChanged, view, [&] {
    if (std::exchange(last, view->Shown()) != view->Shown()) ++pictures;
  });
  FrameWatch frames(board.Hands.Window());
  for (auto _ : state) {
    const auto start = Stopwatch::now();
    const auto elapsed = [start] { return std::chrono::duration<double>(Stopwatch::now() - start).count(); };
    while ((seconds = elapsed()) < turn) {
      // After 0.5 seconds this is picture 90. As the loop ends at two seconds, the highest
      // possible is 359. In the 8 ms of a step the finger passes 1.44 pictures.
      chair.Turn(static_cast<int>(photos * seconds / turn));
      IdleFor(8ms);
      most = std::max(most, Testing::ResidentMegabytes());
    }
    const auto stop = Stopwatch::now();
    arrive();
    // From the finger's stop until the view has caught up with the last position.
    late = std::chrono::duration<double>(Stopwatch::now() - stop).count();
  }
  const double frame = seconds / std::max(1, frames.Count.load());  // Drawn in software, it may take long.
  // The slower of the two sets the bound: with 10 ms to decode and 20 ms a frame it is 50 pictures
  // a second, and 60 shown would give a rate of 1.2.
  const double possible = std::min(1 / decodingTime(), 1 / frame);
  state.counters["rate"] = pictures / seconds / possible;
  // With the same numbers, 60 ms are allowed, and a delay of 45 ms gives 0.75.
  state.counters["late"] = late / (2 * decodingTime() + 2 * frame);
  state.counters["added"] = most - before;
  state.counters["a_second"] = pictures / seconds;
  state.counters["frames"] = 1 / frame;
  state.counters["decoded"] = 1 / decodingTime();
  Ioc::Instance().Clear();
}
BENCHMARK(DragThrough)->Iterations(1)->Unit(benchmark::kMillisecond);

const Promise rate("pictures that a drag shows, against what one thread decodes or the frames",
                   Counter("DragThrough", "rate", "×"), AtLeast(1));
const Promise last("the last picture after the finger's stop, against two decodings and two frames",
                   Counter("DragThrough", "late", "×"), AtMost(1));
const Promise memory("a turn through 360 pictures adds", Counter("DragThrough", "added", "MB"), AtMost(150));

}  // namespace
}  // namespace Ivra::Benchmarking
