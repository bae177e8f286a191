#include "Ivra.UI/Controls/Board/Interaction/FrameTicker.h"

#include "Ivra.Framework/Core/Async/Safe.h"

namespace Ivra::UI {

Subscription FrameTicker::EachFrame(std::function<void(Milliseconds)> action) {
  if (!_frame.HasSubscribers()) askForFrame();
  return _frame.Subscribe([action = std::move(action), start = Clock::Current().Elapsed()] {
    Safe::Run([&] { action(Clock::Current().Elapsed() - start); });
  });
}

void FrameTicker::Tick() {
  const Milliseconds now = Clock::Current().Elapsed();
  if (!_frame.HasSubscribers()) return;
  if (std::exchange(_lastTick, now) == now) {
    if (!_fallback.IsRunning()) askForFrame();
    return;
  }
  _frame.Raise();
  if (_frame.HasSubscribers()) askForFrame();
}

void FrameTicker::askForFrame() {
  _fallback.Start(25ms, [this] { Tick(); });
  FrameNeeded.Raise();
}

}  // namespace Ivra::UI
