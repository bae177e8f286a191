#pragma once
#include "Ivra.Framework/Core/Async/Task.h"

namespace Ivra::UI {

/// A page that reads what it shows first. The window waits a moment for the program's first page.
class ILoadingPage {
 public:
  virtual ~ILoadingPage() = default;
  virtual Task<> LoadedAsync() = 0;
};

}  // namespace Ivra::UI
