#pragma once
#include <list>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Sdk/Items/ItemProgressInfo.h"

namespace Ivra::Core {

/// The long work of one owner, which has to end before the owner lets go of what that work uses.
class RunningWork {
 public:
  using Work = std::function<Task<>(ItemProgressInfo)>;

  /// Starts the work with a token that stops with the caller's, and with `Stop`. After that it is cancelled at once.
  /// The owner must live until the task has ended.
  Task<> RunAsync(ItemProgressInfo progress, Work work);

  void Stop() { _stop.request_stop(); }
  /// Stops all, and ends when all have ended, in whatever way.
  Task<> StopAsync();

 private:
  std::stop_source _stop;
  std::list<Task<>> _running;
};

}  // namespace Ivra::Core
