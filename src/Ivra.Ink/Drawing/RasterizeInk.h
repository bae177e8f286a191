#pragma once
#include <QImage>
#include <QPolygonF>

#include "Ivra.Ink/Strokes/InkStroke.h"

namespace Ivra::Ink {

/// A part of a page, in pixels that count from the page's corner.
struct InkViewport {
  double Scale = 1;  ///< Pixels a unit.
  QRect Area;
  QPolygonF Mask{};  ///< In units. Unless it is empty, ink shows only within it.

  /// Those of the area that ink within these bounds can touch.
  QRect PixelsOf(const QRectF& units) const;
  /// Ink whose bounds lie outside of this cannot touch these pixels.
  QRectF UnitsOf(const QRect& pixels) const;

  bool operator==(const InkViewport&) const = default;
};

/// Draws the viewport's area anew in a premultiplied image, whose corner is that pixel of the page. What lies around
/// the area stays. It looks like `PaintInk`, and is many times quicker. Works on any thread.
void RasterizeInk(std::span<const InkStroke> strokes, const InkViewport& viewport, QImage& image, QPoint corner);

/// The same in an image of its own: the viewport's area, premultiplied and transparent around the ink; null where no
/// stroke comes near it.
QImage RasterizeInk(std::span<const InkStroke> strokes, const InkViewport& viewport);

}  // namespace Ivra::Ink
