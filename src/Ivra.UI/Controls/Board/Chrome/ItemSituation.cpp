#include "Ivra.UI/Controls/Board/Chrome/ItemSituation.h"

namespace Ivra::UI {

double ItemSituation::OpacityOf(Sdk::VisualBehaviors behavior) const {
  using enum VisualBehavior;
  constexpr double shown = 1, faded = 0.4, hidden = 0;
  constexpr double tiny = 140, nearlyFull = 0.85;
  const bool isCutOff = IsOverEdge || Size.width() > UsableBoard.width() || Size.height() > UsableBoard.height();
  const bool isFullscreen = !isCutOff && (Size.width() > nearlyFull * UsableBoard.width() ||
                                          Size.height() > nearlyFull * UsableBoard.height());

  if (IsHeld && behavior & HideOnPinned) return hidden;
  if (IsRemotelyControlled && behavior & HideWhenRemotelyControlled) return hidden;
  if (IsHeld && behavior & AlwaysShowOnPinned) return shown;
  if (IsMoving && behavior & HideOnManipulationOrAnimation) return hidden;
  if (IsDrawing && behavior & HideOnDraw) return hidden;
  if (Size.height() < tiny && !(behavior & ShowWhenSmallHeight)) return hidden;
  if (Size.width() < tiny && !(behavior & ShowWhenSmallWidth)) return hidden;
  if (isFullscreen && behavior & HideWhenFullscreen) return hidden;
  if (IsActive) return shown;
  if (behavior & HideWhenInactive) return hidden;
  return behavior & FadeOnInactive ? faded : shown;
}

}  // namespace Ivra::UI
