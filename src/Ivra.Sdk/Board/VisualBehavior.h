#pragma once
#include <QFlags>

namespace Ivra::Sdk {

/// How the board treats one element of an item's view while the item is moved, drawn on, pinned or left alone.
enum class VisualBehavior {
  None = 0,
  HideOnManipulationOrAnimation = 1,
  HideOnRender = 2,
  HideOnPinned = 4,
  FadeOnInactive = 8,
  AlwaysShowOnPinned = 16,
  ScaleWithItem = 32,
  HideOnDraw = 64,
  HideWhenFullscreen = 128,
  HideWhenInactive = 256,
  HideWhenRemotelyControlled = 512,
  ShowWhenSmallWidth = 1024,
  ShowWhenSmallHeight = 2048,
  ShowWhenSmall = ShowWhenSmallWidth | ShowWhenSmallHeight,
  Default = HideOnManipulationOrAnimation | HideOnRender | HideOnPinned | FadeOnInactive | HideOnDraw |
            HideWhenRemotelyControlled,
};
using VisualBehaviors = QFlags<VisualBehavior>;
Q_DECLARE_OPERATORS_FOR_FLAGS(VisualBehaviors)

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::VisualBehavior;
}
