#pragma once
#include <QPointF>

#include "Ivra.UI/Controls/Board/Geometry/SizeRules.h"

namespace Ivra::Core {
class ItemCapabilities;
class MetadataContainer;
}  // namespace Ivra::Core

namespace Ivra::UI {

/// Background items stay below all others, foreground items above them.
enum class ZIndexStrategy { Normal, Background, Foreground };

/// What an item's metadata asks of the board. It is read once, when the item is shown.
struct ItemRules {
  bool NoRotate = false;
  bool NoScale = false;
  bool NoPen = false;
  SizeRules Sizes;
  std::optional<QPointF> DesiredPosition;  // In fractions of the board.
  int Orientation = 0;                     // Of the content: whole quarter turns, in degrees.
  ZIndexStrategy Stacking = ZIndexStrategy::Normal;

  /// Percentages are of the board's size.
  static ItemRules Read(const Core::MetadataContainer& metadata, const Core::ItemCapabilities& item, QSizeF board);

  bool IsSideways() const { return Orientation % 180 != 0; }
};

}  // namespace Ivra::UI
