#pragma once
#include "Ivra.Framework/Core/Async/Task.h"

namespace Ivra::Framework {

/// What the task gives, or `otherwise` where it fails or is cancelled.
template <class T>
Task<T> ResultOr(Task<T> task, std::type_identity_t<T> otherwise) {
  try {
    co_return co_await std::move(task);
  } catch (...) {
    co_return std::move(otherwise);
  }
}

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::ResultOr;
}
