#include "Ivra.DocumentConversionPlugin/Pdf/DrawingQueue.h"

#include <unistd.h>

namespace Ivra::DocumentConversionPlugin {
namespace {

/// A higher `niceness` leaves more of the processor to others.
QThreadPool& newThread(int niceness) {
  auto& pool = *new QThreadPool;  // Never destroyed: the program's end does not wait for it.
  pool.setMaxThreadCount(1);
  pool.setExpiryTimeout(-1);
  pool.start([niceness] { std::ignore = nice(niceness); });  // Linux counts it for each thread.
  return pool;
}

}  // namespace

Task<QImage> DrawingQueue::DrawAsync(Drawing drawing, Sdk::Urgency urgency) {
  const auto self = shared_from_this();
  const Subscription turn = co_await _turns.WaitAsync(urgency);
  static QThreadPool &awaited = newThread(0), &others = newThread(10);
  co_return co_await RunInBackground(std::move(drawing), urgency && *urgency > 0 ? awaited : others);
}

}  // namespace Ivra::DocumentConversionPlugin
