#include "Ivra.UI/Controls/Board/Interaction/Internal/DrawingStates.h"

#include "Ivra.UI/Controls/Board/Interaction/Internal/RestingStates.h"

namespace Ivra::UI {
namespace {

/// The quiet after which a drawing is over.
constexpr Milliseconds drawingTimeout = 10s;

void endTouchDrawing(InteractionManager& manager) {
  manager.Item.ResetInkToPen();
  manager.Enter<IdleState>();
}

}  // namespace

PressUse PenDrawingState::OnPointerPressed(const Pointer& pointer) {
  return pointer.IsPen() && pointer.IsOverInk ? PressUse::Draws : PressUse::Ignored;
}

void PenDrawingTimeoutState::OnEnter(const State&) {
  _timer.Start(drawingTimeout, [this] { _manager.Enter<IdleState>(); });
}

PressUse PenDrawingTimeoutState::OnPointerPressed(const Pointer& pointer) {
  return tryStartPenDrawing(pointer) ? PressUse::Draws : PressUse::Manipulates;
}

void PenDrawingTimeoutState::onLeave(const State& next) {
  if (!next.Flags.IsDrawing) _item.SaveInk();
}

void TouchDrawingState::OnEnter(const State&) {
  if (_item.HasTouchTimeout()) _timer.Start(drawingTimeout, [this] { endTouchDrawing(_manager); });
}

PressUse TouchDrawingState::OnPointerPressed(const Pointer& pointer) {
  if (!pointer.IsOverInk || !_manager.TakesInk()) return PressUse::Ignored;
  _timer.Stop();  // The end of the stroke starts the wait anew.
  return PressUse::Draws;
}

void TouchDrawingTimeoutState::OnEnter(const State&) {
  _timer.Start(drawingTimeout, [this] { endTouchDrawing(_manager); });
}

PressUse TouchDrawingTimeoutState::OnPointerPressed(const Pointer& pointer) {
  if (!pointer.IsOverInk) return PressUse::Ignored;
  return _manager.Enter<TouchDrawingState>()->OnPointerPressed(pointer);
}

void TouchDrawingTimeoutState::onLeave(const State& next) {
  if (!next.Flags.IsDrawing) _item.SaveInk();
}

}  // namespace Ivra::UI
