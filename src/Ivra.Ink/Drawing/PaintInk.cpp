/*
 * Draws ink as filled vector paths through a `QPainter`. Once the painter is clipped, moved and
 * scaled to the item, strokes can be filled in their own units. Highlighters go down first, merged
 * by colour, and the others follow in the order of the span, so a later stroke covers an earlier
 * one.
 */
#include "Ivra.Ink/Drawing/PaintInk.h"

#include <QPainter>
#include <algorithm>

#include "Ivra.Ink/Drawing/Internal/Outline.h"

namespace Ivra::Ink {
namespace {

constexpr double tolerance = 0.05;  // In units.

/// One path for each colour, so that its strokes do not darken each other.
void paintHighlighters(QPainter& painter, std::span<const InkStroke> strokes) {
  std::vector<std::pair<QRgb, QPainterPath>> layers;
  for (const InkStroke& stroke : strokes) {
    if (!stroke.DrawingAttributes().DrawAsHighlighter) continue;
    // `rgb()` drops the alpha, so strokes that differ in nothing but alpha share a layer.
    const QRgb color = stroke.DrawingAttributes().Color.rgb();
    const auto layer = std::ranges::find(layers, color, [](const auto& each) { return each.first; });
    if (layer == layers.end())
      layers.emplace_back(color, OutlineOf(stroke, tolerance));
    else
      layer->second.addPath(OutlineOf(stroke, tolerance));
  }
  for (const auto& [color, path] : layers)
    painter.fillPath(path, QColor(qRed(color), qGreen(color), qBlue(color), HighlighterAlpha));
}

}  // namespace

void PaintInk(QPainter& painter, std::span<const InkStroke> strokes, const QRectF& item) {
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  // Clipped before the painter moves, as `item` is in the caller's coordinates.
  painter.setClipRect(item, Qt::IntersectClip);
  painter.translate(item.topLeft());
  painter.scale(PixelsPerUnit(item.size()), PixelsPerUnit(item.size()));
  paintHighlighters(painter, strokes);
  for (const InkStroke& stroke : strokes) {
    const InkDrawingAttributes& attributes = stroke.DrawingAttributes();
    if (!attributes.DrawAsHighlighter) painter.fillPath(OutlineOf(stroke, tolerance), attributes.Color);
  }
  painter.restore();
}

}  // namespace Ivra::Ink
