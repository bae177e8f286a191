#pragma once
#include <deque>
#include <set>

#include "Ivra.Sdk/Board/IInteractionManager.h"
#include "Ivra.UI/Controls/Board/Input/GestureRecognizer.h"
#include "Ivra.UI/Controls/Board/Interaction/FrameTicker.h"
#include "Ivra.UI/Controls/Board/Interaction/IInteractiveItem.h"
#include "Ivra.UI/Controls/Board/Interaction/ManipulationSettings.h"

namespace Ivra::UI {

class State;

enum class AnimationStyle {
  Glide,   // Eases to its place.
  Appear,  // The same, fading in, and laid out at its final size from the start.
  Resize,  // Quick, and laid out at its final size from the start.
  Zoom,    // Quick, and laid out anew at the end.
};

enum class PressUse { Manipulates, Draws, DrawsUnlessTap, Ignored };

/// Where an animation or a pinch goes back to.
enum class ReturnState { Idle, TextInput, CustomInteraction };

/// The state machine of one board item: it decides what fingers, pens and the mouse mean to it at each moment.
class InteractionManager final : public Sdk::IInteractionManager {
 public:
  InteractionManager(IInteractiveItem& item, FrameTicker& frames, ManipulationSettings settings = {});
  ~InteractionManager() override;

  /// Carries the previous state.
  Event<Sdk::InteractionState> InteractionStateChanged;
  const Sdk::InteractionState& Current() const;

  /// Stops all timers and strokes. From then on it ignores everybody, and leaves the item alone.
  void Cleanup();

  PressUse OnPointerPressed(const Pointer& pointer);
  void OnPointersMoved(std::span<const Pointer> pointers);
  void OnPointerReleased(const Pointer& pointer);
  /// Like a release, but nothing is flung, and no dot is left.
  void OnPointerCanceled(const Pointer& pointer);
  /// `pivot` is in the coordinates of the item's parent.
  void ScrollZoom(QPointF pivot, double factor);

  bool IsTouched() const { return _recognizer.IsTouched(); }
  /// Its fingers may drift, but none has gone anywhere.
  bool IsHandResting() const { return IsTouched() && _recognizer.Reach() < Settings.TapDeadzone; }
  /// The item follows that finger, so that its content must lose it.
  bool Claims(PointerId pointer) const;
  bool IsInCustomInteraction() const;
  /// It is on its way onto the board, and nobody has touched it yet.
  bool IsEntering() const;

  /// Does nothing for a motion that neither moves nor scales.
  void Animate(const Motion& motion, AnimationStyle style);
  /// Holds the item still for the action. False, and nothing done, where the state forbids it or a
  /// stroke would end.
  bool Attach(const std::function<void()>& action);
  /// While hands move the item, `action` takes it to another parent, where they go on. False, and nothing done, while
  /// none do.
  bool CarryOver(const std::function<void()>& action);
  void OnInkChanged();
  /// Keeps what there is of the strokes that are just being written.
  void EndStrokes();
  void Close();
  /// Back to being idle, but still active. Where fingers are to draw, they do so from then on.
  void Rest();

  void StartCustomInteraction(Sdk::CustomInteraction interaction) override;
  void StopCustomInteraction() override;
  void StartTextInput(std::weak_ptr<Sdk::ITextInput> input) override;
  void StopTextInput() override;
  void KeepAlive() override;

  // For the states.

  /// A change that is asked for during another waits its turn. The state that is left outlives the call.
  template <class Next, class... Args>
  std::shared_ptr<Next> Enter(Args... args) {
    const auto next = std::make_shared<Next>(*this, std::move(args)...);
    change(next);
    return next;
  }
  void ReturnTo(ReturnState state);
  void ShowLive(const Motion& motion, double opacity = 1);
  /// Where the item is seen right now.
  Placement Shown() const { return Item.Geometry().After(_live); }
  bool TakesInk() const;

  IInteractiveItem& Item;
  FrameTicker& Frames;
  const ManipulationSettings Settings;

 private:
  template <class Kind>
  bool isIn() const;
  void change(std::shared_ptr<State> next);
  void switchTo(std::shared_ptr<State> next);
  void dispatch(const GestureRecognizer::Gestures& gestures);
  bool tryStartTouchDrawing();
  void lift(const Pointer& pointer);
  void endStrokes(std::set<PointerId> strokes);
  void onStrokesEnded();

  std::shared_ptr<State> _state;
  std::deque<std::shared_ptr<State>> _waiting;  // The first is being entered.
  Sdk::CustomInteraction _custom;
  std::weak_ptr<Sdk::ITextInput> _textInput;
  GestureRecognizer _recognizer;
  std::set<PointerId> _strokes;
  std::map<PointerId, Pointer> _mayBeTaps;  // They draw once they have moved.
  Motion _live;
  bool _touchInkWaits = false;  // It was chosen while the item was busy.
  bool _isCleanedUp = false;
  Subscription _glide;
};

}  // namespace Ivra::UI
