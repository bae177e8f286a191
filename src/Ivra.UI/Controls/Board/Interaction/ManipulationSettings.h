#pragma once
#include "Ivra.Framework/Core/Clock.h"

namespace Ivra::UI {

/// When a touch stops being a tap.
struct ManipulationSettings {
  double Deadzone = 2;  // In pixels.
  Milliseconds TapDuration = 100ms;
  double TapDeadzone = 20;  // Holds instead while the touch is younger than that.
};

}  // namespace Ivra::UI
