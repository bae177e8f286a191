#pragma once
#include "Ivra.UI/Controls/Board/Geometry/MotionLimits.h"
#include "Ivra.UI/Controls/Board/Input/IInkSurface.h"

namespace Ivra::UI {

/// A board item as its interaction states see it, so that they run without a window.
class IInteractiveItem {
 public:
  virtual ~IInteractiveItem() = default;

  /// As committed: a running gesture or animation has not changed it.
  virtual const Placement& Geometry() const = 0;
  virtual MotionLimits Limits() const = 0;
  /// Pinned or taped.
  virtual bool IsHeld() const = 0;

  /// Shows the item as it would lie after the motion, without layout and without a write.
  virtual void ShowLive(const Motion& motion, double opacity) = 0;
  /// Commits the motion and writes the position record.
  virtual void SetRelativeTransform(const Motion& motion) = 0;

  virtual void CancelInteractiveElements() = 0;
  virtual void ResumeInteractiveElements() = 0;
  virtual void MarkLastManipulated() = 0;

  virtual bool CanClose() const = 0;
  virtual void RequestClose() = 0;

  /// Null where the content has none.
  virtual IInkSurface* InkSurface() const = 0;
  virtual bool IsPenDisabled() const = 0;
  virtual bool HasTouchInk() const = 0;
  /// Whether the project's default ink, unlike this item's, is for pens only.
  virtual bool HasTouchTimeout() const = 0;
  virtual void ResetInkToPen() = 0;
  virtual void SaveInk() = 0;
};

}  // namespace Ivra::UI
