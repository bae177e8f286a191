#pragma once
#include "Ivra.UI/Controls/Board/Interaction/Internal/State.h"

namespace Ivra::UI {

/// A flung item dips into the board's edge and comes back out as if reflected. One that can close fades meanwhile and
/// closes, unless somebody touches it.
class SideBounceState final : public State {
 public:
  /// `impact` is the direction in which it hit the edge; `velocity` is in board pixels a millisecond.
  SideBounceState(InteractionManager& manager, Qt::Orientation impact, QPointF velocity, bool close);

  void OnEnter(const State& previous) override;
  PressUse OnPointerPressed(const Pointer& pointer) override;

 private:
  void onLeave(const State& next) override;
  void show(Milliseconds time);

  Qt::Orientation _impact;
  QPointF _velocity;
  QPointF _peak;  // From where it hit, in the parent's pixels.
  QPointF _end;
  Milliseconds _peakTime{};
};

}  // namespace Ivra::UI
