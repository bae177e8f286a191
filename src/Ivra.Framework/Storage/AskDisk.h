#pragma once
#include "Ivra.Framework/Core/Async/HomeTurns.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"

namespace Ivra::Framework {

/// `RunInBackground` for a look at a disk that may never answer, as a share whose server is gone. It holds up no other
/// work, and fails with a `TimeoutException`. A disk that sleeps needs some seconds.
template <class Look>
Task<std::invoke_result_t<Look&>> AskDisk(Look look, Milliseconds limit = 10s) {
  const auto answer = std::make_shared<std::optional<std::invoke_result_t<Look&>>>();
  co_await WithTimeout(RunUrgently([=] { answer->emplace(look()); }), limit, "The disk does not answer.");
  co_return std::move(**answer);
}

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::AskDisk;
}
