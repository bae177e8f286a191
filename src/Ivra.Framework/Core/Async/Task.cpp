#include "Ivra.Framework/Core/Async/Task.h"

#include "Ivra.Framework/Core/Async/HomeTurns.h"
#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::Framework {
namespace {

constexpr Logger logger{"Task"};

std::function<void(std::exception_ptr)> unobservedFailureHandler;

}  // namespace

Task<> CompletedTask() {
  static const Task<> completed = []() -> Task<> { co_return; }();
  return completed;
}

void SetUnobservedFailureHandler(std::function<void(std::exception_ptr)> handler) {
  unobservedFailureHandler = std::move(handler);
}

namespace Internal {

TaskStateBase::~TaskStateBase() {
  if (!_failure || _isObserved || IsCancellation(_failure)) return;
  if (unobservedFailureHandler)
    PostHome([handler = unobservedFailureHandler, failure = _failure] { handler(failure); });
  else
    logger.Error("A task failed and nobody looked.", _failure);
}

void TaskStateBase::Finish(std::exception_ptr failure) {
  Q_ASSERT(!_isDone && IsHomeThread());
  _failure = std::move(failure);
  _isDone = true;
  const UrgentScope none(false);  // Each continuation has the urgency of whoever waits.
  for (auto& continuation : std::exchange(_continuations, {})) PostHome(std::move(continuation));
}

void TaskStateBase::WhenDone(std::function<void()> continuation) {
  continuation = InheritUrgency(std::move(continuation));
  if (_isDone)
    PostHome(std::move(continuation));
  else
    _continuations.push_back(std::move(continuation));
}

}  // namespace Internal
}  // namespace Ivra::Framework
