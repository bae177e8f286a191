#pragma once
#include <QCoreApplication>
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

/// Runs the event loop until the condition holds, which some event has to bring about.
inline void WaitUntil(const std::function<bool()>& condition) {
  while (!condition()) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

}  // namespace Ivra::Benchmarking
