#pragma once
#include "Ivra.UI/Controls/Board/Interaction/Internal/State.h"

namespace Ivra::UI {

/// Nobody has used the item for a while.
class IdleState final : public State {
 public:
  explicit IdleState(InteractionManager& manager) : State(manager, {.Name = "IdleState"}, {}) {}

  PressUse OnPointerPressed(const Pointer& pointer) override {
    if (tryStartPenDrawing(pointer)) return PressUse::Draws;
    KeepAlive();
    return PressUse::Manipulates;
  }
  void KeepAlive() override { _manager.Rest(); }
};

/// It was used a moment ago.
class IdleTimeoutState final : public State {
 public:
  explicit IdleTimeoutState(InteractionManager& manager)
      : State(manager, {.Name = "IdleTimeoutState", .IsActive = true}, {}) {}

  void OnEnter(const State&) override { KeepAlive(); }
  PressUse OnPointerPressed(const Pointer& pointer) override {
    if (tryStartPenDrawing(pointer)) return PressUse::Draws;
    KeepAlive();
    return PressUse::Manipulates;
  }
  void KeepAlive() override {
    _timer.Start(5s, [this] { _manager.Enter<IdleState>(); });
  }
};

/// It is changing its parent.
class AttachingState final : public State {
 public:
  explicit AttachingState(InteractionManager& manager)
      : State(manager, {.Name = "AttachingState"}, {.Manipulation = false, .Attach = false}) {}

  PressUse OnPointerPressed(const Pointer&) override { return PressUse::Ignored; }
};

/// It is on its way out. No finger that is still down brings it back.
class ClosingState final : public State {
 public:
  explicit ClosingState(InteractionManager& manager)
      : State(manager,
              {.Name = "ClosingState", .IsManipulationOrAnimation = true, .IsClosing = true, .IsInvisible = true},
              {.Manipulation = false, .Attach = false}) {}

  PressUse OnPointerPressed(const Pointer&) override { return PressUse::Ignored; }
};

}  // namespace Ivra::UI
