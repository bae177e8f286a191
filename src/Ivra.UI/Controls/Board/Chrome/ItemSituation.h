#pragma once
#include <QSizeF>

#include "Ivra.Sdk/Board/VisualBehavior.h"

namespace Ivra::UI {

/// All that decides how much is seen of an item's buttons, and of the elements that its view has registered.
struct ItemSituation {
  QSizeF Size;
  QSizeF UsableBoard;
  bool IsOverEdge = false;  // Of the usable board.
  bool IsHeld = false;      // Pinned or taped.
  bool IsRemotelyControlled = false;
  bool IsMoving = false;  // By itself, or with what it is attached to.
  bool IsDrawing = false;
  bool IsActive = false;

  /// Shown, faded or hidden: 1, 0.4 or 0.
  double OpacityOf(Sdk::VisualBehaviors behavior) const;
  bool IsSmall() const { return Size.width() < 200 || Size.height() < 200; }
  /// Of the elements that scale with the item.
  double ElementScale() const { return IsSmall() ? 0.6 : 1; }
};

}  // namespace Ivra::UI
