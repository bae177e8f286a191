#include "Ivra.Core/Items/SharedRun.h"

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Event.h"

namespace Ivra::Core {

struct SharedRun::Run {
  TaskSource<std::exception_ptr> Outcome;
  std::stop_source Stop;
  Event<QString, std::optional<double>> Progress;
  int Waiters = 0;

  bool HasGivenUp() const { return Stop.stop_requested() && Outcome.IsDone() && Outcome.GetTask().Result(); }

  Subscription Attend(const ItemProgressInfo& waiter) {
    ++Waiters;
    const auto listening = std::make_shared<Subscription>(Progress.Subscribe(
        [waiter](const QString& message, std::optional<double> fraction) { waiter.Report(message, fraction); }));
    return Subscription([this, listening] {
      if (--Waiters == 0 && !Outcome.IsDone()) Stop.request_stop();
    });
  }

  void Start(const Work& work, const std::weak_ptr<Run>& self) {
    const auto tellAll = [self](const QString& message, std::optional<double> fraction) {
      if (const auto run = self.lock()) run->Progress.Raise(message, fraction);
    };
    Outcome.Follow(FailureOf(InvokeAsync(work, ItemProgressInfo{tellAll, Stop.get_token()})));
  }
};

Task<> SharedRun::JoinAsync(ItemProgressInfo waiter, Work work) {
  ThrowIfStopped(waiter.CancellationToken);
  // A run that all have left may still succeed, and two must never overlap: see how it ends.
  while (_run && _run->Stop.stop_requested() && !_run->Outcome.IsDone())
    co_await WaitAsync(_run->Outcome.GetTask(), waiter.CancellationToken);

  const bool isFirst = !_run || _run->HasGivenUp();
  if (isFirst) _run = std::make_shared<Run>();
  const std::shared_ptr<Run> run = _run;
  const Subscription attendance = run->Attend(waiter);
  if (isFirst) run->Start(work, run);
  if (const std::exception_ptr failure = co_await WaitAsync(run->Outcome.GetTask(), waiter.CancellationToken))
    std::rethrow_exception(failure);
}

}  // namespace Ivra::Core
