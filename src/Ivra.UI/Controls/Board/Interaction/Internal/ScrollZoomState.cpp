#include "Ivra.UI/Controls/Board/Interaction/Internal/ScrollZoomState.h"

#include "Ivra.UI/Controls/Board/Interaction/Internal/Easing.h"

namespace Ivra::UI {

ScrollZoomState::ScrollZoomState(InteractionManager& manager, ZoomStep zoom)
    : State(manager, {.Name = "ScrollZoomState", .IsManipulationOrAnimation = true}, {}),
      _zoom(zoom),
      _seenAt(manager.Shown()) {}

void ScrollZoomState::OnEnter(const State& previous) {
  _return = previous.ReturnsTo();
  const MotionLimits limits = _item.Limits();
  const Placement& start = _item.Geometry();
  const double scale = _zoom.Scale = LimitScale(start.Size, _zoom.Scale, limits.MinSize, limits.MaxSize);
  const QPointF center = limits.ConstraintPosition(start.Center + _zoom.Vector * (scale - 1), start.Size * scale);
  _target = {.Translation = center - start.Center, .Scale = {scale, scale}};

  constexpr Milliseconds duration = 197ms;
  play(
      duration,
      [this, duration, from = start.MotionTo(_seenAt)](Milliseconds time) {
        const double progress = Progress(time, duration);
        _manager.ShowLive(
            {Mix(from.Translation, _target.Translation, progress), Mix(from.Scale, _target.Scale, progress)});
      },
      [this] {
        _isCompleted = true;
        _manager.ReturnTo(_return);
      });
}

void ScrollZoomState::onLeave(const State&) {
  _manager.ShowLive({});
  if (_isCompleted) _item.SetRelativeTransform(_target);
}

}  // namespace Ivra::UI
