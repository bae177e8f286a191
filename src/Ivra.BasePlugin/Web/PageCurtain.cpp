#include "Ivra.BasePlugin/Web/PageCurtain.h"

#include "Ivra.Framework/Core/Async/Safe.h"

namespace Ivra::BasePlugin {

void PageCurtain::OnLeaving() { Safe::Forget(leaveAsync(_change.Restart())); }
void PageCurtain::OnArrived() { Safe::Forget(arriveAsync(_change.Restart())); }

Task<> PageCurtain::leaveAsync(std::stop_token run) {
  if (IsLaid()) co_await WaitAsync(lowerAsync(), run);
  ThrowIfStopped(run);
  SetIsLaid(false);
  co_await WaitAsync(pageAsync(Moment::ShowsSomething), run);  // Long before all of it has come.
  ThrowIfStopped(run);
  Open();
}

Task<> PageCurtain::arriveAsync(std::stop_token run) {
  SetIsLaid(false);
  co_await WaitAsync(pageAsync(Moment::HasItsSize), run);
  ThrowIfStopped(run);
  co_await WaitAsync(lowerAsync(), run);
  ThrowIfStopped(run);
  SetIsLaid(true);
  co_await WaitAsync(pageAsync(Moment::IsDrawn), run);
  ThrowIfStopped(run);
  Open();
}

/// Ends once the picture is taken. A busy computer does that late, and the page keeps its size until then.
Task<> PageCurtain::lowerAsync() {
  if (!IsDown()) _picture = {};
  const Task<> taking = _picture.GetTask();
  SetIsDown(true);
  return taking;
}

void PageCurtain::Open() {
  _picture.SetResult();
  SetIsDown(false);
}

Task<> PageCurtain::pageAsync(Moment moment) {
  _told = {};
  const Task<> telling = _told.GetTask();
  SetAwaited(moment);
  return telling;
}

void PageCurtain::OnTold(int moment) {
  if (moment == static_cast<int>(Awaited())) _told.SetResult();
}

}  // namespace Ivra::BasePlugin
