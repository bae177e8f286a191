#pragma once
#include "Ivra.UI/Controls/Board/Geometry/Placement.h"

namespace Ivra::UI {

/// How large an item is, and who had the last say: its content, or somebody's hand. It is told of every size that the
/// item takes, and what neither its content nor the board has announced was a hand's doing.
class ItemSize {
 public:
  /// The content asks for that size.
  void Wish(QSizeF size) { _wanted = _now = size, _isGiven = false; }
  /// The item has that size now.
  void Follow(QSizeF size);
  /// The whole board is shown larger or smaller, whoever has spoken last.
  void Scale(double factor) { _wanted *= factor, _now *= factor; }
  /// Somebody has given it, now or before the project was saved.
  bool IsGiven() const { return _isGiven; }

  /// Takes the content's new shape, with the same diagonal. What fills the board goes on filling it, and what is whole
  /// stays whole, as wide pages and 4:3 share documents. One that has to shrink for that leaves the next its size.
  /// `item` is where it lies, and `usable` the part of the board that no bar covers.
  void Reshape(double aspectRatio, const Placement& item, QRectF usable, QSizeF board);
  QSizeF Now() const { return _now; }

 private:
  QSizeF _wanted, _now;  // These differ where there was no room.
  bool _isGiven = true;
};

}  // namespace Ivra::UI
