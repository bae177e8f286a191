#include "Ivra.UI/Controls/Board/Interaction/Internal/ContentStates.h"

#include "Ivra.UI/Controls/Board/Interaction/Internal/ManipulatingState.h"

namespace Ivra::UI {

CustomInteractionState::CustomInteractionState(InteractionManager& manager, Sdk::CustomInteraction interaction)
    : State(manager,
            {.Name = "CustomInteractionState",
             .IsManipulationOrAnimation = interaction.ReportsManipulation,
             .IsActive = true},
            {.Manipulation = false}),
      _interaction(std::move(interaction)) {}

void CustomInteractionState::OnEnter(const State& previous) {
  if (dynamic_cast<const ManipulatingState*>(&previous) && !_interaction.KeepAfterManipulation) return _manager.Rest();
  KeepAlive();
  if (const auto handler = _interaction.Handler.lock()) handler->OnEnter(previous.Flags);
}

void CustomInteractionState::onLeave(const State& next) {
  if (const auto handler = _interaction.Handler.lock()) handler->OnLeave(next.Flags);
}

PressUse CustomInteractionState::OnPointerPressed(const Pointer&) { return PressUse::Manipulates; }

void CustomInteractionState::KeepAlive() {
  _timer.Start(10s, [this] { _manager.Rest(); });
}

void CustomInteractionState::OnGesture(const Gesture& gesture) {
  if (gesture.Phase == GesturePhase::Delta)
    onDelta(gesture);
  else if (gesture.Phase != GesturePhase::Started)
    KeepAlive();
}

void CustomInteractionState::onDelta(const Gesture& step) {
  _timer.Stop();
  if (step.ScalesOrTurns()) {
    if (!_item.IsHeld()) _manager.Enter<ManipulatingState>()->OnGesture(step);
    return;
  }
  const auto handler = _interaction.Handler.lock();
  if (!handler || (step.IsInertial && !_interaction.AcceptInertia)) return;
  const QTransform boardToItem = (_item.Geometry().ToParent() * _item.Limits().ParentToBoard).inverted();
  handler->ApplyManipulationDelta(MapVector(boardToItem, step.To - step.From), step.IsInertial);
}

void TextInputState::OnEnter(const State&) {
  if (const auto input = _input.lock()) input->GetFocus();
}

void TextInputState::onLeave(const State&) {
  if (const auto input = _input.lock()) input->ReleaseFocus();
}

PressUse TextInputState::OnPointerPressed(const Pointer& pointer) {
  return pointer.Kind == PointerKind::Pen && tryStartPenDrawing(pointer) ? PressUse::Draws : PressUse::Manipulates;
}

}  // namespace Ivra::UI
