#pragma once
#include "Ivra.UI/Controls/Board/Interaction/Internal/State.h"

namespace Ivra::UI {

/// The item moves, grows or turns by itself, from wherever it is seen. Its move, and in some styles its size, count
/// from the start; the rest only if nothing interrupts. Typing doesn't wait for its end: that comes at once.
class AnimatingState final : public State {
 public:
  AnimatingState(InteractionManager& manager, Motion motion, AnimationStyle style);

  void OnEnter(const State& previous) override;
  ReturnState ReturnsTo() const override { return _return; }
  AnimationStyle Style() const { return _style; }

 private:
  void onLeave(const State& next) override;
  void show(Milliseconds time);
  bool isQuick() const { return _style == AnimationStyle::Resize || _style == AnimationStyle::Zoom; }

  AnimationStyle _style;
  Placement _seenAt;
  Motion _from;
  Motion _left;  // What is not committed yet.
  Milliseconds _moveTime{};
  Milliseconds _scaleTime{};
  ReturnState _return = ReturnState::Idle;
  bool _isCompleted = false;
};

}  // namespace Ivra::UI
