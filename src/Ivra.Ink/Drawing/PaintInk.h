#pragma once
#include "Ivra.Ink/Strokes/InkStroke.h"

class QPainter;

namespace Ivra::Ink {

/// Paints a page's strokes as they lie on an item that fills `item`, and clipped to it. They are filled outlines,
/// which stay sharp in a PDF. Works on any thread, and leaves the painter as it was.
void PaintInk(QPainter& painter, std::span<const InkStroke> strokes, const QRectF& item);

}  // namespace Ivra::Ink
