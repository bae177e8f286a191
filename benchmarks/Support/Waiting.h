#pragma once
#include <QEventLoop>

#include "Ivra.Framework/Core/Async/Task.h"

namespace Ivra::Benchmarking {

/// Runs the event loop until the task has ended, and gives its result.
template <class T>
T WaitFor(Task<T> task) {
  QEventLoop loop;
  task.WhenDone([&] { loop.quit(); });
  loop.exec();
  return task.Result();
}

}  // namespace Ivra::Benchmarking
