#include "Ivra.UI/Controls/Board/Interaction/Internal/SideBounceState.h"

#include "Ivra.UI/Controls/Board/Interaction/Internal/Easing.h"

namespace Ivra::UI {
namespace {

constexpr double depth = 100;
constexpr double longestDip = 2000;  // In milliseconds.
constexpr Milliseconds hold = 10ms;
constexpr Milliseconds wayBack = 900ms;
constexpr Milliseconds fade = 800ms;

}  // namespace

SideBounceState::SideBounceState(InteractionManager& manager, Qt::Orientation impact, QPointF velocity, bool close)
    : State(manager,
            {.Name = "SideBounceState", .IsManipulationOrAnimation = true, .IsActive = true, .IsClosing = close},
            {.Attach = false}),
      _impact(impact),
      _velocity(velocity) {}

void SideBounceState::OnEnter(const State&) {
  const bool sideways = _impact == Qt::Horizontal;
  const double speed = std::abs(sideways ? _velocity.x() : _velocity.y());
  const double dip = speed > 0 ? std::min(depth / speed, longestDip) : 0;
  const QPointF peak = _velocity * dip;
  const QPointF shift = 2 * (sideways ? QPointF(0, peak.y()) : QPointF(peak.x(), 0));

  const MotionLimits limits = _item.Limits();
  const Placement& start = _item.Geometry();
  const QTransform boardToParent = limits.ParentToBoard.inverted();
  _peak = MapVector(boardToParent, peak);
  _end = limits.ConstraintPosition(start.Center + MapVector(boardToParent, shift), start.Size) - start.Center;
  _peakTime = Milliseconds(std::lround(dip));

  play(
      _peakTime + hold + wayBack, [this](Milliseconds time) { show(time); },
      [this] {
        const bool closes = Flags.IsClosing && _item.CanClose();
        closes ? _item.RequestClose() : _manager.Rest();
      });
}

void SideBounceState::show(Milliseconds time) {
  const QPointF offset = time < _peakTime ? _peak * Progress(time, _peakTime)
                                          : Mix(_peak, _end, CircleOut(Progress(time - _peakTime - hold, wayBack)));
  const double faded = Flags.IsClosing ? ExponentialInOut(Progress(time - _peakTime, fade)) : 0;
  _manager.ShowLive({.Translation = offset}, 1 - faded);
}

PressUse SideBounceState::OnPointerPressed(const Pointer&) {
  _manager.Rest();
  return PressUse::Manipulates;
}

void SideBounceState::onLeave(const State&) {
  _manager.ShowLive({});
  _item.SetRelativeTransform({.Translation = _end});
}

}  // namespace Ivra::UI
