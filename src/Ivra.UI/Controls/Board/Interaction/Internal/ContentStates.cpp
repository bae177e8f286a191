#include "Ivra.UI/Controls/Board/Interaction/Internal/ContentStates.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QKeyEvent>

#include "Ivra.UI/Controls/Board/Interaction/Internal/DrawingStates.h"
#include "Ivra.UI/Controls/Board/Interaction/Internal/ManipulatingState.h"

namespace Ivra::UI {
namespace {

/// Whoever writes sooner after a letter hasn't typed it.
constexpr Milliseconds timeToTakePen = 500ms;

}  // namespace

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
  QCoreApplication::instance()->installEventFilter(this);
  if (const auto input = _input.lock()) input->GetFocus();
}

void TextInputState::onLeave(const State&) {
  QCoreApplication::instance()->removeEventFilter(this);
  if (const auto input = _input.lock()) input->ReleaseFocus();
}

PressUse TextInputState::OnPointerPressed(const Pointer& pointer) {
  const PressUse use = startDrawing(pointer);
  if (use != PressUse::Draws) return use;
  _isWrittenOn = true;
  _hasNeighbour |= Clock::Current().Elapsed() - _typedAt < timeToTakePen;
  return use;
}

PressUse TextInputState::startDrawing(const Pointer& pointer) {
  if (pointer.Kind == PointerKind::Pen && tryStartPenDrawing(pointer)) return PressUse::Draws;
  const bool areFingersPens = _item.HasTouchInk() && !_item.HasTouchTimeout();
  if (!areFingersPens || !pointer.IsOverInk || !_manager.TakesInk()) return PressUse::Manipulates;
  if (pointer.IsKept)  // By the text, where a tap places the caret, and the mouse selects.
    return pointer.Kind == PointerKind::Touch ? PressUse::DrawsUnlessTap : PressUse::Manipulates;
  if (QGuiApplication::inputMethod()->isVisible()) _manager.Enter<TouchDrawingState>();
  return PressUse::Draws;
}

/// Whoever has written something wrong and presses Ctrl+Z doesn't mean all that was typed before.
bool TextInputState::eventFilter(QObject*, QEvent* event) {
  if (event->type() == QEvent::KeyPress || event->type() == QEvent::ShortcutOverride) {
    const auto& key = static_cast<const QKeyEvent&>(*event);
    if (_isWrittenOn && !_hasNeighbour && key.matches(QKeySequence::Undo)) return true;
    if (key.text().isEmpty()) return false;  // Such as Control alone.
  } else if (event->type() != QEvent::InputMethod) {
    return false;
  }
  _typedAt = Clock::Current().Elapsed();
  _isWrittenOn = false;
  return false;
}

}  // namespace Ivra::UI
