#pragma once
#include "Ivra.Framework/Core/Async/Task.h"

namespace Ivra::UI {

/// The stages of a start. Each runs once, at its first request and after those above it; one that failed stays failed.
class IStartStages {
 public:
  virtual ~IStartStages() = default;

  /// What work without a window needs.
  virtual Task<> EnsureMinimalServicesInitializedAsync() = 0;
  /// What the first page needs.
  virtual Task<> EnsureShellInitializedAsync() = 0;
  /// All the rest, once the window has drawn.
  virtual Task<> EnsureShellFullyInitializedAsync() = 0;
};

}  // namespace Ivra::UI
