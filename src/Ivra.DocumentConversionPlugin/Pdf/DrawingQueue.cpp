#include "Ivra.DocumentConversionPlugin/Pdf/DrawingQueue.h"

#include <unistd.h>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"

namespace Ivra::DocumentConversionPlugin {
namespace {

constexpr Milliseconds longPage = 1s;
// Each may need all of a processor, and hundreds of megabytes. Tiles leave some for what people have opened.
constexpr int mostPages = 4, mostTiles = 2;

/// A higher `niceness` leaves more of the processor to others.
QThreadPool* newThread(int niceness) {
  auto* pool = new QThreadPool;  // Never destroyed: the program's end does not wait for it.
  pool->setMaxThreadCount(1);
  pool->setExpiryTimeout(-1);
  pool->start([niceness] { std::ignore = nice(niceness); });  // Linux counts it for each thread.
  return pool;
}

Task<QImage> drawHere(const DrawingQueue::Drawing& drawing, bool isAwaited) {
  static QThreadPool *const awaited = newThread(0), *const others = newThread(10);
  return RunInBackground(drawing, [isAwaited](QRunnable* job) { (isAwaited ? awaited : others)->start(job); });
}

}  // namespace

Task<QImage> DrawingQueue::DrawAsync(Drawing drawing, Sdk::Urgency urgency, OwnProcess elsewhere) {
  const auto self = shared_from_this();
  Subscription turn = co_await _turns.WaitAsync(urgency);
  const bool isAwaited = urgency && *urgency > 0;
  const Task<QImage> page = elsewhere && _pages > 0 ? elsewhere() : drawHere(drawing, isAwaited);
  ++_pages;
  page.WhenDone([self] { --self->_pages; });
  Safe::Forget(passOnAsync(std::move(turn), elsewhere ? WithTimeout(page, longPage, {}) : page));
  co_return co_await page;
}

Task<> DrawingQueue::passOnAsync(Subscription turn, Task<QImage> page) {
  const auto self = shared_from_this();
  co_await FailureOf(page);
  while (_pages >= (_turns.IsAwaited() ? mostPages : mostTiles)) co_await Delay(100ms);
  turn = {};
}

}  // namespace Ivra::DocumentConversionPlugin
