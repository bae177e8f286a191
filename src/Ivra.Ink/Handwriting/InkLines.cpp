/*
 * Sorts strokes into lines of writing by their height and vertical place alone. From the tallest
 * to the smallest, each stroke joins the nearest line if that takes it, or else founds a new one.
 * The lines are then ordered from the top, and the indices within each are put back into rising
 * order.
 */
#include "Ivra.Ink/Handwriting/InkLines.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace Ivra::Ink {
namespace {

struct Line {
  QRectF Bounds;
  std::vector<size_t> Strokes;

  double DistanceTo(const QRectF& stroke) const { return std::abs(stroke.center().y() - Bounds.center().y()); }

  /// Dots, accents and bars may float above or below it.
  bool Takes(const QRectF& stroke) const {
    const bool isMark = stroke.height() < 0.35 * Bounds.height();
    return DistanceTo(stroke) <= Bounds.height() * (isMark ? 1 : 0.5);
  }
};

// The median of the longer sides, which a few huge strokes hardly move. Needs at least one stroke.
double usualSizeOf(std::span<const InkStroke> strokes) {
  std::vector<double> sizes;
  for (const InkStroke& stroke : strokes)
    sizes.push_back(std::max(stroke.BoundingRect().width(), stroke.BoundingRect().height()));
  const auto middle = sizes.begin() + std::ssize(sizes) / 2;
  std::ranges::nth_element(sizes, middle);
  return *middle;
}

}  // namespace

std::vector<std::vector<size_t>> GroupIntoLines(std::span<const InkStroke> strokes) {
  if (strokes.empty()) return {};
  const double tallestWriting = 4 * usualSizeOf(strokes);
  const auto highlights = [](const InkStroke& stroke) { return stroke.DrawingAttributes().DrawAsHighlighter; };
  // A page of highlighter strokes alone is still grouped as writing.
  const bool hasPenStrokes = !std::ranges::all_of(strokes, highlights);

  // Tall strokes come first and found the lines, which the smaller ones then join.
  std::vector<size_t> order(strokes.size());
  std::iota(order.begin(), order.end(), 0);
  std::ranges::sort(order, std::greater(), [&](size_t i) { return strokes[i].BoundingRect().height(); });
  std::vector<Line> lines;
  for (const size_t i : order) {
    const QRectF& bounds = strokes[i].BoundingRect();
    if (bounds.height() > tallestWriting || (hasPenStrokes && highlights(strokes[i]))) continue;
    auto line = std::ranges::min_element(lines, {}, [&](const Line& each) { return each.DistanceTo(bounds); });
    if (line == lines.end() || !line->Takes(bounds)) line = lines.emplace(lines.end());
    // Small strokes join without moving the line's centre. A new line has empty bounds, so its
    // first stroke sets them if it has any height.
    if (bounds.height() > line->Bounds.height() / 2) line->Bounds |= bounds;
    line->Strokes.push_back(i);
  }

  std::ranges::sort(lines, {}, [](const Line& line) { return line.Bounds.center().y(); });
  std::vector<std::vector<size_t>> groups;
  for (Line& line : lines) std::ranges::sort(groups.emplace_back(std::move(line.Strokes)));
  return groups;
}

}  // namespace Ivra::Ink
