#pragma once
#include <QCoreApplication>
#include <QScopeGuard>
#include <future>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"

namespace Ivra::Framework {

/// For a pool job that needs something from home: runs `work` there, and waits for its result or failure.
/// The job gives up its seat in the pool meanwhile, since the work may need one, and is cancelled when the program
/// ends.
template <class Work>
auto AskHome(Work work) {
  using Result = typename decltype(InvokeAsync(work))::ResultType;
  if (IsHomeThread()) throw InvalidOperationException("The home thread cannot wait for itself.");

  const auto promise = std::make_shared<std::promise<Result>>();
  std::future<Result> answer = promise->get_future();
  PostHome([promise, work = std::move(work)] {
    const Task<Result> task = InvokeAsync(work);
    task.WhenDone([promise, task] {
      if (const auto failure = task.Failure())
        promise->set_exception(failure);
      else if constexpr (std::is_void_v<Result>)
        promise->set_value();
      else
        promise->set_value(task.Result());
    });
  });

  if (answer.wait_for(std::chrono::milliseconds(2)) == std::future_status::ready) return answer.get();
  QThreadPool* const pool = QThreadPool::globalInstance();
  if (!pool) throw OperationCanceledException();
  pool->releaseThread();
  const QScopeGuard seat([pool] { pool->reserveThread(); });
  while (answer.wait_for(std::chrono::milliseconds(100)) != std::future_status::ready)
    if (QCoreApplication::closingDown()) throw OperationCanceledException();
  return answer.get();
}

}  // namespace Ivra::Framework
