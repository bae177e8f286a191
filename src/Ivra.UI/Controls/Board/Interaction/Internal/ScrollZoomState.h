#pragma once
#include "Ivra.UI/Controls/Board/Interaction/Internal/State.h"

namespace Ivra::UI {

struct ZoomStep {
  QPointF Vector;  // From the point that stays to the item's centre.
  double Scale = 1;

  ZoomStep Then(double factor) const { return {Vector, Scale * factor}; }
};

/// The wheel zooms the item about the point under the mouse. Steps in quick succession add up and are committed once.
class ScrollZoomState final : public State {
 public:
  ScrollZoomState(InteractionManager& manager, ZoomStep zoom);

  const ZoomStep& Zoom() const { return _zoom; }

  void OnEnter(const State& previous) override;
  ReturnState ReturnsTo() const override { return _return; }

 private:
  void onLeave(const State& next) override;

  ZoomStep _zoom;
  Placement _seenAt;
  Motion _target;
  ReturnState _return = ReturnState::Idle;
  bool _isCompleted = false;
};

}  // namespace Ivra::UI
