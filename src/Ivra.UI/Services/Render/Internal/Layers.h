#pragma once
#include <QImage>
#include <QTransform>

#include "Ivra.Ink/Strokes/InkStroke.h"

namespace Ivra::UI::Render {

/// One page of a picture, as values for the pool.
struct Layer {
  /// May be null. It is stretched to the size.
  QImage Picture;
  QSize Size;
  /// Ink that the picture does not show yet, and the degrees by which its space is turned.
  std::vector<Ink::InkStroke> Strokes;
  /// Where the ink lies in the unturned picture, in fractions of that.
  QRectF InkSite{0, 0, 1, 1};
  int InkTurn = 0;
  QTransform Transform;
};

/// The page within its margins, and the others on it in their order.
QImage Compose(const Layer& page, std::span<const Layer> attached, QMargins margins, QColor ground);

}  // namespace Ivra::UI::Render
