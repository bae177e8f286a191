#include "Ivra.Core/Items/RunningWork.h"

#include "Ivra.Framework/Core/Async/TaskExtensions.h"

namespace Ivra::Core {

Task<> RunningWork::RunAsync(ItemProgressInfo progress, Work work) {
  ThrowIfStopped(_stop.get_token());
  std::stop_source either;
  const auto stop = [either]() mutable { either.request_stop(); };
  const std::stop_callback byOwner(_stop.get_token(), stop), byCaller(progress.CancellationToken, stop);

  const TaskSource<> ended;
  const auto place = _running.insert(_running.end(), ended.GetTask());
  const Subscription leaving([&] {
    _running.erase(place);
    ended.SetResult();
  });
  co_await work({progress.Receiver, either.get_token()});
}

Task<> RunningWork::StopAsync() {
  Stop();
  return WhenAll({_running.begin(), _running.end()});
}

}  // namespace Ivra::Core
