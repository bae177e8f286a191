#include "Ivra.UI/Controls/Board/Interaction/Internal/AnimatingState.h"

#include "Ivra.UI/Controls/Board/Interaction/Internal/Easing.h"

namespace Ivra::UI {
namespace {

constexpr Milliseconds quick = 200ms;
constexpr Milliseconds slow = 600ms;
constexpr Milliseconds longestMove = 700ms;
constexpr double speed = 1.5;  // In pixels a millisecond.

}  // namespace

AnimatingState::AnimatingState(InteractionManager& manager, Motion motion, AnimationStyle style)
    : State(manager, {.Name = "AnimatingState", .IsManipulationOrAnimation = true}, {}),
      _style(style),
      _seenAt(manager.Shown()),
      _left(motion) {}

void AnimatingState::OnEnter(const State& previous) {
  _return = previous.ReturnsTo();
  const auto* running = dynamic_cast<const AnimatingState*>(&previous);
  if (running && !running->_isCompleted && _left.Scale == QSizeF(1, 1)) _left.Scale = running->_left.Scale;

  Motion atOnce{.Translation = std::exchange(_left.Translation, {})};
  if (_style == AnimationStyle::Appear || _style == AnimationStyle::Resize) std::swap(atOnce.Scale, _left.Scale);
  _item.SetRelativeTransform(atOnce);
  _from = _item.Geometry().MotionTo(_seenAt);

  const Milliseconds travel(std::lround(Length(_from.Translation) / speed));
  _moveTime = isQuick() ? quick : std::clamp(travel, quick, longestMove);
  _scaleTime = isQuick() || _from.Scale == _left.Scale ? quick : slow;
  const Milliseconds turnTime = _from.Rotation == _left.Rotation ? 0ms : slow;
  play(
      std::max({_moveTime, _scaleTime, turnTime}), [this](Milliseconds time) { show(time); },
      [this] {
        _isCompleted = true;
        _manager.ReturnTo(_return);
      });
}

void AnimatingState::show(Milliseconds time) {
  const double moved = Progress(time, _moveTime), scaled = Progress(time, _scaleTime);
  const Motion motion{Mix(_from.Translation, {}, isQuick() ? moved : CircleOut(moved)),
                      Mix(_from.Scale, _left.Scale, isQuick() ? scaled : ExponentialOut(scaled)),
                      Mix(_from.Rotation, _left.Rotation, ExponentialOut(Progress(time, slow)))};
  const bool fadesIn = _style == AnimationStyle::Appear;
  _manager.ShowLive(motion, fadesIn ? Mix(0.5, 1.0, ExponentialOut(Progress(time, quick))) : 1);
}

void AnimatingState::onLeave(const State& next) {
  _manager.ShowLive({});
  if (_isCompleted || next.Flags.IsTextInput) _item.SetRelativeTransform(_left);
}

}  // namespace Ivra::UI
