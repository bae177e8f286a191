#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Clock.h"

namespace Ivra::UI::Setup {

/// Keeps the local copies of cloud universes fresh.
class CloudBackgroundTask {
 public:
  /// From now on it runs every hour.
  void Register();
  /// Tells whether it succeeded; a failure is logged.
  static Task<bool> RunAsync();

 private:
  Timer _hourly;
};

}  // namespace Ivra::UI::Setup
