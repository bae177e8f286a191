#include "Ivra.UI/Controls/Board/Interaction/InteractionManager.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ownership.h"
#include "Ivra.UI/Controls/Board/Interaction/Internal/AnimatingState.h"
#include "Ivra.UI/Controls/Board/Interaction/Internal/ContentStates.h"
#include "Ivra.UI/Controls/Board/Interaction/Internal/DrawingStates.h"
#include "Ivra.UI/Controls/Board/Interaction/Internal/ManipulatingState.h"
#include "Ivra.UI/Controls/Board/Interaction/Internal/RestingStates.h"
#include "Ivra.UI/Controls/Board/Interaction/Internal/ScrollZoomState.h"

namespace Ivra::UI {

InteractionManager::InteractionManager(IInteractiveItem& item, FrameTicker& frames, ManipulationSettings settings)
    : Item(item), Frames(frames), Settings(settings), _state(std::make_shared<IdleState>(*this)) {}

InteractionManager::~InteractionManager() = default;

template <class Kind>
bool InteractionManager::isIn() const {
  return dynamic_cast<const Kind*>(_state.get()) != nullptr;
}

const Sdk::InteractionState& InteractionManager::Current() const { return _state->Flags; }
bool InteractionManager::Claims(PointerId pointer) const {
  return _strokes.contains(pointer) || _state->Claims(_recognizer.WayOf(pointer));
}
bool InteractionManager::IsInCustomInteraction() const { return isIn<CustomInteractionState>(); }

bool InteractionManager::IsEntering() const {
  const auto* animation = dynamic_cast<const AnimatingState*>(_state.get());
  return animation && animation->Style() == AnimationStyle::Appear;
}

bool InteractionManager::TakesInk() const {
  const IInkSurface* surface = Item.InkSurface();
  return surface && surface->IsInputEnabled();
}

void InteractionManager::Cleanup() {
  InteractionStateChanged.Cleanup();
  if (!isIn<ClosingState>()) Close();
  _recognizer.Cancel();
  _isCleanedUp = true;
}

// Input

PressUse InteractionManager::OnPointerPressed(const Pointer& pointer) {
  if (!Current().IsClosing) Item.MarkLastManipulated();  // One that is active already changes no state.
  const PressUse use = _state->OnPointerPressed(pointer);
  if (use == PressUse::Draws) {
    _recognizer.Cancel();  // The hand that holds the pen may stay, and moves nothing any more.
    _strokes.insert(pointer.Id);
    if (IInkSurface* surface = Item.InkSurface()) surface->StartStrokeInput(pointer);
    return use;
  }
  if (use == PressUse::DrawsUnlessTap) {
    _mayBeTaps[pointer.Id] = pointer;
    return use;
  }
  const bool isWritingHand = !_strokes.empty();
  if (use == PressUse::Ignored || isWritingHand || pointer.Kind == PointerKind::Pen || pointer.IsKept)
    return PressUse::Ignored;
  // While somebody types, a hand that trembles beside its pen is no drag.
  dispatch(_recognizer.Press(pointer, isIn<TextInputState>() ? Settings.TapDeadzone : 0));
  return PressUse::Manipulates;
}

void InteractionManager::OnPointersMoved(std::span<const Pointer> pointers) {
  for (const Pointer& pointer : pointers) {
    const auto press = _mayBeTaps.find(pointer.Id);
    if (press != _mayBeTaps.end() && Length(pointer.Position - press->second.Position) > Settings.TapDeadzone) {
      press->second.IsKept = false;
      OnPointerPressed(_mayBeTaps.extract(press).mapped());
    }
    if (_strokes.contains(pointer.Id) && Item.InkSurface()) Item.InkSurface()->UpdateStrokeInput(pointer);
  }
  dispatch(_recognizer.Move(pointers));
}

void InteractionManager::OnPointerReleased(const Pointer& pointer) {
  if (!pointer.HasUncovered && _strokes.contains(pointer.Id) && Item.InkSurface())
    Item.InkSurface()->KeepDot(pointer.Id);
  lift(pointer);
}

void InteractionManager::lift(const Pointer& pointer) {
  _mayBeTaps.erase(pointer.Id);
  if (_strokes.contains(pointer.Id)) {
    endStrokes({pointer.Id});
    if (_strokes.empty()) onStrokesEnded();
  }
  dispatch(_recognizer.Release(pointer));
}

void InteractionManager::OnPointerCanceled(const Pointer& pointer) {
  lift(pointer);
  if (_recognizer.IsGliding()) dispatch(_recognizer.Cancel());
}

void InteractionManager::ScrollZoom(QPointF pivot, double factor) {
  if (Item.Limits().NoScale || isIn<ManipulatingState>() || isIn<AnimatingState>() || Current().IsClosing) return;
  const auto* running = dynamic_cast<const ScrollZoomState*>(_state.get());
  Enter<ScrollZoomState>(running ? running->Zoom().Then(factor) : ZoomStep{Item.Geometry().Center - pivot, factor});
}

void InteractionManager::dispatch(const GestureRecognizer::Gestures& gestures) {
  for (const Gesture& gesture : gestures) {
    switch (gesture.Phase) {
      case GesturePhase::Started:
        if (_state->AllowManipulation && !Item.IsHeld()) Enter<ManipulatingState>();
        break;
      case GesturePhase::InertiaStarting:
        _glide = Frames.EachFrame([this](Milliseconds time) { dispatch(_recognizer.Glide(time)); });
        break;
      case GesturePhase::Completed:
        _glide.Reset();
        break;
      case GesturePhase::Delta:
        break;
    }
    _state->OnGesture(gesture);
  }
}

void InteractionManager::endStrokes(std::set<PointerId> strokes) {
  for (const PointerId stroke : strokes) {
    _strokes.erase(stroke);
    if (IInkSurface* surface = Item.InkSurface()) surface->EndStrokeInput(stroke);
  }
}

void InteractionManager::onStrokesEnded() {
  if (isIn<TextInputState>())
    Item.SaveInk();
  else if (!Item.HasTouchInk())
    Enter<PenDrawingTimeoutState>();
  else if (Item.HasTouchTimeout())
    Enter<TouchDrawingTimeoutState>();
  else if (!isIn<TouchDrawingState>())
    Rest();
}

// Requests

void InteractionManager::Animate(const Motion& motion, AnimationStyle style) {
  if (motion.Translation.isNull() && motion.Scale == QSizeF(1, 1)) return;
  if (!isIn<ClosingState>()) Enter<AnimatingState>(motion, style);
}

bool InteractionManager::Attach(const std::function<void()>& action) {
  if (!_state->AllowAttach || !_strokes.empty()) return false;
  _touchInkWaits |= Item.HasTouchInk();
  const ReturnState before = _state->ReturnsTo();
  Enter<AttachingState>();
  Safe::Run(action);
  if (isIn<AttachingState>()) ReturnTo(before);
  return true;
}

bool InteractionManager::CarryOver(const std::function<void()>& action) {
  const auto hands = std::dynamic_pointer_cast<ManipulatingState>(_state);
  if (!hands || !hands->IsMoving()) return false;
  const QTransform before = Item.Limits().ParentToBoard;
  action();
  hands->OnParentChanged(before * Item.Limits().ParentToBoard.inverted());
  return true;
}

void InteractionManager::OnInkChanged() {
  if (Current().IsClosing) return;
  _touchInkWaits = Item.HasTouchInk();
  // Somebody else's choice of a colour must not cut short what this hand drags, draws, types or turns.
  const bool isInContent = isIn<TextInputState>() || IsInCustomInteraction();
  const bool isBusy = isInContent ? !Item.HasTouchTimeout() : Current().IsManipulationOrAnimation || !_strokes.empty();
  if (!isBusy) Rest();
}

void InteractionManager::Close() { Enter<ClosingState>(); }

void InteractionManager::Rest() {
  if (!tryStartTouchDrawing()) Enter<IdleTimeoutState>();
}

/// An ink of the item's own starts it once. The project's holds for whatever comes to rest.
bool InteractionManager::tryStartTouchDrawing() {
  const bool isDue = std::exchange(_touchInkWaits, false) || !Item.HasTouchTimeout();
  if (!isDue || !Item.HasTouchInk() || !TakesInk()) return false;
  Enter<TouchDrawingState>();
  return true;
}

void InteractionManager::StartCustomInteraction(Sdk::CustomInteraction interaction) {
  _custom = std::move(interaction);
  ReturnTo(ReturnState::CustomInteraction);
}

void InteractionManager::StopCustomInteraction() {
  if (IsInCustomInteraction()) Rest();
}

void InteractionManager::StartTextInput(std::weak_ptr<Sdk::ITextInput> input) {
  // Entering the state gives the focus, at which a text box asks for this again.
  const bool isEntering = !_waiting.empty() && _waiting.back()->Flags.IsTextInput;
  if (isEntering && input.lock() == _textInput.lock()) return;
  _textInput = std::move(input);
  ReturnTo(ReturnState::TextInput);
}

/// Leaving the state takes the focus, at which a text box asks for this too. Idle, and not active: another item may
/// have taken the keyboard, and stays the one that was used last.
void InteractionManager::StopTextInput() {
  if (!_waiting.empty() || !isIn<TextInputState>() || tryStartTouchDrawing()) return;
  if (_strokes.empty())
    Enter<IdleState>();
  else
    Enter<PenDrawingState>();
}

void InteractionManager::KeepAlive() { _state->KeepAlive(); }

void InteractionManager::EndStrokes() {
  if (_strokes.empty()) return;
  endStrokes(_strokes);
  onStrokesEnded();
}

void InteractionManager::ReturnTo(ReturnState state) {
  if (state == ReturnState::TextInput)
    Enter<TextInputState>(_textInput);
  else if (state == ReturnState::CustomInteraction)
    Enter<CustomInteractionState>(_custom);
  else
    Rest();
}

void InteractionManager::ShowLive(const Motion& motion, double opacity) {
  _live = motion;
  Item.ShowLive(motion, opacity);
}

// Changing state

void InteractionManager::change(std::shared_ptr<State> next) {
  if (_isCleanedUp) return;
  _waiting.push_back(std::move(next));
  if (_waiting.size() > 1) return;
  for (; !_waiting.empty(); _waiting.pop_front()) Safe::Run([this] { switchTo(_waiting.front()); });
}

void InteractionManager::switchTo(std::shared_ptr<State> next) {
  if (_recognizer.IsGliding()) {
    _recognizer.Cancel();
    _glide.Reset();
  }
  if (!next->Flags.IsDrawing && !next->Flags.IsTextInput) endStrokes(_strokes);

  const std::shared_ptr<State> previous = _state;
  ReleaseLater(previous);  // It may be the caller.
  Safe::Run("OnLeave", [&] { previous->Leave(*next); });
  _state = std::move(next);
  _state->OnEnter(*previous);

  const Sdk::InteractionState& now = Current();
  if (!now.IsClosing && (now.IsActive || now.IsManipulationOrAnimation || now.IsDrawing)) Item.MarkLastManipulated();
  InteractionStateChanged.Raise(previous->Flags);
}

}  // namespace Ivra::UI
