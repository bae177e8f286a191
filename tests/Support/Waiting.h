#pragma once
#include <functional>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Support/Printing.h"

// Only tests wait by spinning the event loop.
namespace Ivra::Testing {

/// Runs the event loop until the condition holds. Throws after a minute of real time.
void WaitUntil(const std::function<bool()>& condition);

/// Runs the event loop until the pool is idle and nothing is posted. No time passes on a `ManualClock`.
void Settle();

/// The task's result, or its failure thrown.
template <class T>
T WaitFor(Task<T> task) {
  WaitUntil([&] { return task.IsDone(); });
  return task.Result();
}

}  // namespace Ivra::Testing
