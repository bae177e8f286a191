#pragma once
#include "Ivra.UI/Controls/Board/Input/Pointer.h"

namespace Ivra::UI {

/// What an item's strokes are drawn on. The item decides which pointers draw, and keeps its drawing states itself.
/// Every stroke that starts also ends; several may be under way at once.
class IInkSurface {
 public:
  virtual ~IInkSurface() = default;

  virtual bool IsInputEnabled() const = 0;
  virtual void StartStrokeInput(const Pointer& pointer) = 0;
  virtual void UpdateStrokeInput(const Pointer& pointer) = 0;
  virtual void EndStrokeInput(PointerId pointer) = 0;
  /// Comes before the end where the pointer was lifted after a press that did nothing else: a single point counts.
  virtual void KeepDot(PointerId) {}
};

}  // namespace Ivra::UI
