#pragma once
#include <QObject>

#include "Ivra.UI/Controls/Board/Interaction/Internal/State.h"

// The states that an item's content asks for.
namespace Ivra::UI {

/// Drags go to the content; a pinch or a turn still moves the item.
class CustomInteractionState final : public State {
 public:
  CustomInteractionState(InteractionManager& manager, Sdk::CustomInteraction interaction);

  void OnEnter(const State& previous) override;
  PressUse OnPointerPressed(const Pointer& pointer) override;
  void OnGesture(const Gesture& gesture) override;
  void KeepAlive() override;
  /// A drag that began on a button turns the view, and presses nothing.
  bool Claims(double way) const override { return way > _manager.Settings.TapDeadzone; }
  ReturnState ReturnsTo() const override { return ReturnState::CustomInteraction; }

 private:
  void onLeave(const State& next) override;
  void onDelta(const Gesture& step);

  Sdk::CustomInteraction _interaction;
};

/// The content has the keyboard. Others may write beside somebody who types on real keys.
class TextInputState final : public QObject, public State {
 public:
  TextInputState(InteractionManager& manager, std::weak_ptr<Sdk::ITextInput> input)
      : State(manager, {.Name = "TextInputState", .IsActive = true, .IsTextInput = true}, {}),
        _input(std::move(input)) {}

  void OnEnter(const State& previous) override;
  PressUse OnPointerPressed(const Pointer& pointer) override;
  ReturnState ReturnsTo() const override { return ReturnState::TextInput; }

 private:
  void onLeave(const State& next) override;
  PressUse startDrawing(const Pointer& pointer);
  bool eventFilter(QObject* receiver, QEvent* event) override;

  std::weak_ptr<Sdk::ITextInput> _input;
  Milliseconds _typedAt{};
  bool _isWrittenOn = false;   // Since the last letter.
  bool _hasNeighbour = false;  // Who writes while another types.
};

}  // namespace Ivra::UI
