#include "Ivra.UI/Controls/Board/Interaction/Internal/ManipulatingState.h"

#include <QtMath>
#include <complex>

#include "Ivra.UI/Controls/Board/Interaction/Internal/ContentStates.h"
#include "Ivra.UI/Controls/Board/Interaction/Internal/SideBounceState.h"

namespace Ivra::UI {
namespace {

// A gesture that stays below both of these does not glide.
constexpr double shortMove = 60;
constexpr double slightPinch = 0.2;

constexpr double bounceSpeed = 1;  // Into the edge, in pixels a millisecond.

}  // namespace

void ManipulatingState::OnEnter(const State& previous) {
  if (!dynamic_cast<const CustomInteractionState*>(&previous)) return;
  _return = ReturnState::CustomInteraction;
  startMoving();
}

PressUse ManipulatingState::OnPointerPressed(const Pointer& pointer) {
  const bool mayWrite = pointer.Kind == PointerKind::Pen && _manager.IsHandResting();
  return mayWrite && tryStartPenDrawing(pointer) ? PressUse::Draws : PressUse::Manipulates;
}

void ManipulatingState::onLeave(const State&) {
  if (!_isMoving) return;
  _manager.ShowLive({});
  if (_isCompleted) _item.SetRelativeTransform(_motion);
  _item.ResumeInteractiveElements();
}

void ManipulatingState::OnParentChanged(const QTransform& change) {
  _motion.Translation = MapVector(change, _motion.Translation);
  _manager.ShowLive(_motion);
}

void ManipulatingState::OnGesture(const Gesture& gesture) {
  switch (gesture.Phase) {
    case GesturePhase::Started:
      return;
    case GesturePhase::Delta:
      return onDelta(gesture);
    case GesturePhase::InertiaStarting:
      if (!_isMoving || (Length(_motion.Translation) < shortMove && std::abs(1 - _motion.Scale.width()) < slightPinch))
        complete();
      return;
    case GesturePhase::Completed:
      return complete();
  }
}

void ManipulatingState::onDelta(const Gesture& step) {
  const QPointF overshoot = follow(step);  // Also within the dead zone, so that the item catches up with the finger.
  if (!_isMoving) {
    if (isInDeadZone(step)) return;
    startMoving();
  }
  _manager.ShowLive(_motion);
  if (step.IsInertial && Length(overshoot) > 2) bounceIfFast(overshoot, step.Velocity);
}

QPointF ManipulatingState::follow(const Gesture& step) {
  const MotionLimits limits = _item.Limits();
  const Placement& start = _item.Geometry();
  const QTransform boardToParent = limits.ParentToBoard.inverted();

  _pinch *= step.Scale;
  _hasPinched |= step.ScalesOrTurns();
  const double scale = limits.ConstraintScale(start.Size, _pinch);
  const double growth = scale / _motion.Scale.width();
  const double turn = limits.NoRotate ? 0 : step.Rotation;

  // A glide has no fingers to grow around, and needs none: it only moves.
  const QPointF arm = start.Center + _motion.Translation - boardToParent.map(step.From);
  const QPointF wanted =
      boardToParent.map(step.To) + QTransform().rotate(turn).map(arm) * (step.IsInertial ? 1 : growth);
  const QPointF allowed = limits.ConstraintPosition(wanted, start.Size * scale);
  _motion = {allowed - start.Center, {scale, scale}, _motion.Rotation + turn};
  return MapVector(limits.ParentToBoard, wanted - allowed);
}

/// Fingers that part evenly, or turn about their middle, go as far as others, though that stays where it is.
bool ManipulatingState::isInDeadZone(const Gesture& step) const {
  const ManipulationSettings& settings = _manager.Settings;
  const bool mayBeTap = step.Age < settings.TapDuration && !_hasPinched;
  const auto deformation = std::polar(_motion.Scale.width(), qDegreesToRadians(_motion.Rotation));
  const double way = std::max(Length(step.Travel), step.Radius * std::abs(deformation - 1.0));
  return way < (mayBeTap ? settings.TapDeadzone : settings.Deadzone);
}

void ManipulatingState::startMoving() {
  _isMoving = true;
  _item.CancelInteractiveElements();
}

void ManipulatingState::bounceIfFast(QPointF overshoot, QPointF velocity) {
  if (std::abs(QPointF::dotProduct(velocity, overshoot)) <= bounceSpeed * Length(overshoot)) return;
  _isCompleted = true;
  const bool sideways = std::abs(overshoot.x()) >= std::abs(overshoot.y());
  _manager.Enter<SideBounceState>(sideways ? Qt::Horizontal : Qt::Vertical, velocity, _item.CanClose());
}

void ManipulatingState::complete() {
  _isCompleted = true;
  _manager.ReturnTo(_return);
}

}  // namespace Ivra::UI
