#pragma once
#include "Ivra.UI/Controls/Board/Interaction/InteractionManager.h"

namespace Ivra::UI {

/// One visit of an item to one interaction state. Its timer and its animation end when it is left.
class State {
 public:
  struct Permissions {
    bool Manipulation = true;
    bool Attach = true;
  };

  virtual ~State() = default;

  const Sdk::InteractionState Flags;
  const bool AllowManipulation;
  const bool AllowAttach;

  virtual void OnEnter(const State& /*previous*/) {}
  void Leave(const State& next);

  virtual PressUse OnPointerPressed(const Pointer&) { return PressUse::Manipulates; }
  virtual void OnGesture(const Gesture&) {}
  virtual void KeepAlive() {}
  /// Whether the item follows a finger that is `way` pixels from where it went down.
  virtual bool Claims(double /*way*/) const { return false; }
  /// Where an animation that interrupts this state goes back to.
  virtual ReturnState ReturnsTo() const { return ReturnState::Idle; }

 protected:
  State(InteractionManager& manager, Sdk::InteractionState flags, Permissions allows);

  virtual void onLeave(const State& /*next*/) {}

  /// Calls `frame` at once and before each frame, with the time since now, and `done` when the time is up.
  void play(Milliseconds duration, std::function<void(Milliseconds)> frame, std::function<void()> done);

  /// Enters pen drawing if the press is a pen's and the item takes ink from it.
  bool tryStartPenDrawing(const Pointer& pointer);

  InteractionManager& _manager;
  IInteractiveItem& _item;
  Timer _timer;

 private:
  Subscription _frames;
};

}  // namespace Ivra::UI
