#include "Ivra.DocumentConversionPlugin/Pdf/DrawingQueue.h"

#include <malloc.h>
#include <future>

#include "Ivra.Framework/Core/Async/Safe.h"

namespace Ivra::DocumentConversionPlugin {
namespace {

QByteArray onDrawingThread(const DrawingQueue::Drawing& drawing) {
  static QThreadPool* const thread = [] {
    // For the whole process: large blocks go back to the system when they are freed. Else the allocator learns the size
    // of a page's pixels, and keeps some of them in reserve for each thread that ever had one: 300 MB in all.
    mallopt(M_MMAP_THRESHOLD, 2 << 20);
    auto* pool = new QThreadPool;  // Never destroyed: the program's end does not wait for it.
    pool->setMaxThreadCount(1);
    pool->setExpiryTimeout(-1);
    return pool;
  }();
  const auto job = std::make_shared<std::packaged_task<QByteArray()>>(drawing);
  std::future<QByteArray> result = job->get_future();
  thread->start([job] { (*job)(); });
  return result.get();
}

}  // namespace

Task<QByteArray> DrawingQueue::DrawAsync(Drawing drawing, Sdk::Urgency urgency) {
  const TaskSource<QByteArray> result;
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
    const Task<QByteArray> drawing = RunInBackground([draw = job.Draw] { return onDrawingThread(draw); });
    co_await FailureOf(drawing);
    job.Result.Follow(drawing);
  }
  _isWorking = false;
}

}  // namespace Ivra::DocumentConversionPlugin
