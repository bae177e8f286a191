#include "Ivra.Framework/Core/Async/AsyncAtomic.h"

#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::Framework {
namespace {

constexpr Logger logger{"AtomicBase"};

}  // namespace

Task<> AsyncAtomic::DoAsync() {
  const auto self = shared_from_this();
  for (const auto& action : _actions) {
    if (const auto failure = co_await FailureOf(InvokeAsync([&] { return action->DoAsync(); }))) {
      logger.Warn(_context + " > Failed during Do action. Revert all previous actions.", failure);
      co_await RevertAsync();
      std::rethrow_exception(failure);
    }
    _done.push_back(action);
  }
  if (AfterDoOrRevert) AfterDoOrRevert();
}

Task<> AsyncAtomic::RevertAsync() {
  const auto self = shared_from_this();
  for (; !_done.empty(); _done.pop_back()) {
    try {
      co_await _done.back()->RevertAsync();
    } catch (...) {
      logger.Error(_context + " > Failed during revert action", std::current_exception());
    }
  }
  if (AfterDoOrRevert) AfterDoOrRevert();
}

}  // namespace Ivra::Framework
