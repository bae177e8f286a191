#include "Ivra.DocumentConversionPlugin/Pdf/DrawingQueue.h"

#include <unistd.h>
#include <future>

#include "Ivra.Framework/Core/Async/Safe.h"

namespace Ivra::DocumentConversionPlugin {
namespace {

/// A higher `niceness` leaves more of the processor to others.
QThreadPool* newThread(int niceness) {
  auto* pool = new QThreadPool;  // Never destroyed: the program's end does not wait for it.
  pool->setMaxThreadCount(1);
  pool->setExpiryTimeout(-1);
  pool->start([niceness] { std::ignore = nice(niceness); });  // Linux counts it for each thread.
  return pool;
}

QImage drawOnThread(const DrawingQueue::Drawing& drawing, bool isAwaited) {
  static QThreadPool *const awaited = newThread(0), *const others = newThread(10);
  const auto job = std::make_shared<std::packaged_task<QImage()>>(drawing);
  std::future<QImage> result = job->get_future();
  (isAwaited ? awaited : others)->start([job] { (*job)(); });
  return result.get();
}

}  // namespace

Task<QImage> DrawingQueue::DrawAsync(Drawing drawing, Sdk::Urgency urgency) {
  const TaskSource<QImage> result;
  _waiting.push_back({std::move(drawing), std::move(urgency), result});
  if (!_isWorking) Safe::Forget(workAsync());
  return result.GetTask();
}

Task<> DrawingQueue::workAsync() {
  const auto self = shared_from_this();
  _isWorking = true;
  while (!_waiting.empty()) {
    const auto urgencyOf = [](const Job& job) { return job.Urgency ? *job.Urgency : 0; };
    const auto next = std::ranges::max_element(_waiting, {}, urgencyOf);
    const Job job = std::move(*next);
    _waiting.erase(next);
    const Task<QImage> drawing =
        RunInBackground([draw = job.Draw, isAwaited = urgencyOf(job) > 0] { return drawOnThread(draw, isAwaited); });
    co_await FailureOf(drawing);
    job.Result.Follow(drawing);
  }
  _isWorking = false;
}

}  // namespace Ivra::DocumentConversionPlugin
