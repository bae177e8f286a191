#pragma once
#include <algorithm>
#include <cmath>

#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.UI/Controls/Board/Geometry/Placement.h"

// All of these go from 0 to 1.
namespace Ivra::UI {

inline double Progress(Milliseconds time, Milliseconds duration) {
  if (time >= duration) return 1;
  return std::max(0.0, static_cast<double>(time.count()) / static_cast<double>(std::max(duration, 1ms).count()));
}

inline double ExponentialIn(double progress, double exponent) {
  return std::expm1(exponent * progress) / std::expm1(exponent);
}

inline double ExponentialOut(double progress) { return 1 - ExponentialIn(1 - progress, 6); }

inline double ExponentialInOut(double progress) {
  return progress < 0.5 ? ExponentialIn(2 * progress, 2) / 2 : 1 - ExponentialIn(2 - 2 * progress, 2) / 2;
}

inline double CircleOut(double progress) { return std::sqrt(progress * (2 - progress)); }

template <class T>
T Mix(T from, T to, double progress) {
  return from + (to - from) * progress;
}

}  // namespace Ivra::UI
