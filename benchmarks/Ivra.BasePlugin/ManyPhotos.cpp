/*
 * Measures how much resident memory grows while 200 large photos lie on one board. The project
 * gets 200 files with the same JPEG bytes, and an empty board is drawn once before the base
 * reading, so that the window's own memory does not count. Then all photos are shown, drawn and
 * left to settle, and the growth goes to the counter that the promise bounds.
 */
#include <QPainter>

#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.UI/Controls/Board/BoardItem.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "Support/Board/OpenBoard.h"
#include "Support/Memory.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {
namespace {

constexpr int photos = 200;

QByteArray twelveMegapixels() {
  QImage pixels(4000, 3000, QImage::Format_RGB32);
  QLinearGradient colors({}, pixels.rect().bottomRight());
  colors.setColorAt(0, Qt::darkCyan);
  // The temporary painter ends with this statement, so the image is finished before it is encoded.
  QPainter(&pixels).fillRect(pixels.rect(), colors);
  return EncodeJpeg(pixels);
}

void Photos(benchmark::State& state) {
  Testing::OpenBoard board({1920, 1080});
  board.Project.Register<BasePlugin::ImagePlugin>();
  const QByteArray photo = twelveMegapixels();
  for (int i = 0; i < photos; ++i) board.Project.Write(QString("%1.jpg").arg(i), photo);
  board.Get();
  board.Hands.Picture();
  const double empty = Testing::ResidentMegabytes();

  for (auto _ : state) {
    board->setVisible(false);  // Or each new photo costs a frame.
    for (int i = 0; i < photos; ++i) {
      // Twenty photos to a row: photo 45 has column 5 and row 2, so its centre is at (580, 304).
      // At 300 by 225 they overlap, yet all centres lie on the board.
      const QPointF centre(160 + i % 20 * 84, 120 + i / 20 * 92);
      const QQuickItem* view = board.Show(QString("%1.jpg").arg(i), {centre, {300, 225}}).Content().View();
      while (!view->property("isInitialized").toBool()) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }
    board->setVisible(true);
    for (int pass = 0; pass < 2; ++pass) board.Hands.Picture(), board.Rest();  // Pictures sharpen.
    // Work still running in the pool would blur the reading below.
    QThreadPool::globalInstance()->waitForDone();
    state.counters["more"] = Testing::ResidentMegabytes() - empty;
  }
}

BENCHMARK(Photos)->Iterations(1)->Unit(benchmark::kMillisecond);

// One photo decoded at full size would take 48 MB, so the limit of 1.25 MB a photo holds only if
// they are kept much smaller.
const Promise promise("memory for 200 photos of 12 megapixels", Counter("Photos", "more", "MB"), AtMost(250));

}  // namespace
}  // namespace Ivra::Benchmarking
