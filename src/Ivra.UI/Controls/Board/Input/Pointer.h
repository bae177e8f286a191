#pragma once
#include <QPointF>
#include <cstdint>

#include "Ivra.Framework/Core/Clock.h"

namespace Ivra::UI {

/// One finger, pen or mouse from its press to its release, on whatever device.
using PointerId = std::uint64_t;

enum class PointerKind {
  Touch,
  Mouse,
  Pen,
  VirtualPen,  // A finger that stands in for a pen while Control is held.
};

/// A pointer in contact, at one moment.
struct Pointer {
  PointerId Id = 0;
  PointerKind Kind = PointerKind::Touch;
  QPointF Position;       // On the board.
  QPointF ScenePosition;  // In the window.
  Milliseconds Time{};    // As the device stamped it.
  double Pressure = 0.5;
  bool IsEraser = false;      // The pen's other end, its barrel button, or the right mouse button.
  bool IsOnControl = false;   // It went down on a button or the like, which a trembling finger must not lose.
  bool IsOverInk = true;      // No control lies between it and the item's ink.
  bool HasUncovered = false;  // Its press has brought the item out from under others.
  bool IsKept = false;        // Its drags are not the item's: they are a slider's, say, or the host's.

  bool IsPen() const { return Kind == PointerKind::Pen || Kind == PointerKind::VirtualPen; }
};

}  // namespace Ivra::UI
