#pragma once
#include <chrono>
#include <functional>
#include <source_location>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Support/Printing.h"

// Only tests wait by spinning the event loop.
namespace Ivra::Testing {

/// In real time, with other builds and tests on every core.
constexpr std::chrono::milliseconds Patience = std::chrono::minutes(3);

/// Runs the event loop until the condition holds. Out of patience it throws, and names who waited.
void WaitUntil(const std::function<bool()>& condition, std::source_location caller = std::source_location::current());

/// Runs the event loop until the pool is idle and what it has posted is done. No time passes on a `ManualClock`.
void Settle();

/// The task's result, or its failure thrown.
template <class T>
T WaitFor(Task<T> task, std::source_location caller = std::source_location::current()) {
  WaitUntil([&] { return task.IsDone(); }, caller);
  return task.Result();
}

}  // namespace Ivra::Testing
