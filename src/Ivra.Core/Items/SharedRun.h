#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Sdk/Items/ItemProgressInfo.h"

namespace Ivra::Core {

/// Long work that is done once, however many wait for it. All who wait hear of its progress.
/// A waiter whose token stops leaves alone; the work is asked to stop when all have left, and if it then gives up,
/// the next waiter starts it afresh. Any other failure stays.
class SharedRun {
 public:
  using Work = std::function<Task<>(ItemProgressInfo)>;

  /// Starts `work` unless it runs or has run. The owner must live until the task has ended.
  Task<> JoinAsync(ItemProgressInfo waiter, Work work);

 private:
  struct Run;

  std::shared_ptr<Run> _run;
};

}  // namespace Ivra::Core
