#include "Ivra.DocumentConversionPlugin/Pdf/DrawingQueue.h"

#include <future>

#include "Ivra.Framework/Core/Async/Safe.h"

namespace Ivra::DocumentConversionPlugin {
namespace {

QImage onDrawingThread(const DrawingQueue::Drawing& drawing) {
  static QThreadPool* const thread = [] {
    auto* pool = new QThreadPool;  // Never destroyed: the program's end does not wait for it.
    pool->setMaxThreadCount(1);
    pool->setExpiryTimeout(-1);
    return pool;
  }();
  const auto job = std::make_shared<std::packaged_task<QImage()>>(drawing);
  std::future<QImage> result = job->get_future();
  thread->start([job] { (*job)(); });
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
    const auto next =
        std::ranges::max_element(_waiting, {}, [](const Job& job) { return job.Urgency ? *job.Urgency : 0; });
    const Job job = std::move(*next);
    _waiting.erase(next);
    const Task<QImage> drawing = RunInBackground([draw = job.Draw] { return onDrawingThread(draw); });
    co_await FailureOf(drawing);
    job.Result.Follow(drawing);
  }
  _isWorking = false;
}

}  // namespace Ivra::DocumentConversionPlugin
