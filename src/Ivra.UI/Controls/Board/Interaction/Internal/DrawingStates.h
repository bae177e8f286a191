#pragma once
#include "Ivra.UI/Controls/Board/Interaction/Internal/State.h"

namespace Ivra::UI {

/// Pens are down. The hand that holds one may rest on the item.
class PenDrawingState final : public State {
 public:
  explicit PenDrawingState(InteractionManager& manager)
      : State(manager, {.Name = "PenDrawingState", .IsDrawing = true}, {.Manipulation = false}) {}

  PressUse OnPointerPressed(const Pointer& pointer) override;
};

/// Between two strokes of a pen. The ink is saved when no further stroke follows.
class PenDrawingTimeoutState final : public State {
 public:
  explicit PenDrawingTimeoutState(InteractionManager& manager)
      : State(manager, {.Name = "PenDrawingTimeoutState", .IsActive = true}, {}) {}

  void OnEnter(const State& previous) override;
  PressUse OnPointerPressed(const Pointer& pointer) override;

 private:
  void onLeave(const State& next) override;
};

/// Whatever touches the item draws. Where only this item's ink says so, that ends by itself.
class TouchDrawingState final : public State {
 public:
  explicit TouchDrawingState(InteractionManager& manager)
      : State(manager, {.Name = "TouchDrawingState", .IsDrawing = true}, {.Manipulation = false}) {}

  void OnEnter(const State& previous) override;
  PressUse OnPointerPressed(const Pointer& pointer) override;
};

/// Between two strokes of a finger. The ink is saved when no further stroke follows.
class TouchDrawingTimeoutState final : public State {
 public:
  explicit TouchDrawingTimeoutState(InteractionManager& manager)
      : State(manager, {.Name = "TouchDrawingTimeoutState", .IsActive = true}, {.Manipulation = false}) {}

  void OnEnter(const State& previous) override;
  PressUse OnPointerPressed(const Pointer& pointer) override;

 private:
  void onLeave(const State& next) override;
};

}  // namespace Ivra::UI
