#pragma once
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Event.h"

namespace Ivra::UI {

/// The beat of all that moves by itself. A window calls `Tick` before each frame; where none does, the clock steps in.
/// While nobody listens, it asks for nothing.
class FrameTicker {
 public:
  /// Something wants another frame.
  Event<> FrameNeeded;

  /// `action` gets the time since this call.
  Subscription EachFrame(std::function<void(Milliseconds)> action);
  void Tick();

 private:
  void askForFrame();

  Event<> _frame;
  Milliseconds _lastTick{};
  Timer _fallback;
};

}  // namespace Ivra::UI
