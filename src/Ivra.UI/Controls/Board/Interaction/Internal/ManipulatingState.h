#pragma once
#include "Ivra.UI/Controls/Board/Interaction/Internal/State.h"

namespace Ivra::UI {

/// The item follows fingers or the mouse, and glides on after them. What lies under a finger stays under it.
class ManipulatingState final : public State {
 public:
  explicit ManipulatingState(InteractionManager& manager)
      : State(manager, {.Name = "ManipulatingState", .IsManipulationOrAnimation = true}, {.Attach = false}) {}

  void OnEnter(const State& previous) override;
  /// A pen takes the item over from a hand that only rests on it.
  PressUse OnPointerPressed(const Pointer& pointer) override;
  void OnGesture(const Gesture& gesture) override;
  bool Claims(double /*way*/) const override { return _isMoving; }

  /// The item has left the dead zone.
  bool IsMoving() const { return _isMoving; }
  /// `change` goes from the old parent's coordinates to the new one's.
  void OnParentChanged(const QTransform& change);

 private:
  void onLeave(const State& next) override;
  void onDelta(const Gesture& step);
  /// Gives how far the step would have taken the centre beyond its limits, in board pixels.
  QPointF follow(const Gesture& step);
  bool isInDeadZone(const Gesture& step) const;
  void startMoving();
  void bounceIfFast(QPointF overshoot, QPointF velocity);
  void complete();

  Motion _motion;
  double _pinch = 1;  // What the fingers did, whatever the limits made of it.
  bool _hasPinched = false;
  bool _isMoving = false;
  bool _isCompleted = false;
  ReturnState _return = ReturnState::Idle;
};

}  // namespace Ivra::UI
