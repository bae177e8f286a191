/*
 * Sorts strokes into grids by size and place, so that a search looks at few of them. `Insert` and
 * `Remove` derive grid and cell from the bounds alone, so both must be given the same bounds.
 * `Near` visits the cells in question in every grid and then compares the real bounds.
 */
#include "Ivra.Ink/Strokes/Internal/StrokeIndex.h"

#include <algorithm>
#include <cmath>

namespace Ivra::Ink {
namespace {

double sideFor(const QRectF& bounds) {
  // Sides are powers of two from 16 upwards: bounds of 100 by 30 go to the grid of 128.
  return std::exp2(std::ceil(std::log2(std::max({bounds.width(), bounds.height(), 16.0}))));
}

QPoint cellOf(QPointF point, double side) {
  // The clamp keeps the cast within an int, and floor puts -0.5 into cell -1 instead of 0.
  const auto step = [side](double value) { return static_cast<int>(std::floor(std::clamp(value / side, -1e9, 1e9))); };
  return {step(point.x()), step(point.y())};
}

// Without the cast to 32 bits, a negative y would overwrite the half that holds x.
quint64 keyOf(QPoint cell) { return static_cast<quint64>(cell.x()) << 32 | static_cast<quint32>(cell.y()); }

/// Unlike QRectF's own test, this one serves rectangles without width or height.
bool meet(const QRectF& a, const QRectF& b) {
  return a.left() <= b.right() && b.left() <= a.right() && a.top() <= b.bottom() && b.top() <= a.bottom();
}

}  // namespace

void StrokeIndex::Insert(StrokeId id, const QRectF& bounds) {
  const double side = sideFor(bounds);
  _grids[side][keyOf(cellOf(bounds.topLeft(), side))].push_back({id, bounds});
}

void StrokeIndex::Remove(StrokeId id, const QRectF& bounds) {
  const double side = sideFor(bounds);
  std::erase_if(_grids[side][keyOf(cellOf(bounds.topLeft(), side))], [id](const Entry& each) { return each.Id == id; });
}

std::vector<StrokeId> StrokeIndex::Near(const QRectF& area) const {
  std::vector<StrokeId> found;
  const auto search = [&](const std::vector<Entry>& cell) {
    for (const Entry& entry : cell)
      if (meet(entry.Bounds, area)) found.push_back(entry.Id);
  };
  for (const auto& [side, grid] : _grids) {
    // One more cell to the left and above, since a stroke may reach over from there: with side 16,
    // one from 10 to 20 lies in cell 0, but meets an area at 18 in cell 1.
    const QRect cells(cellOf(area.topLeft(), side) - QPoint(1, 1), cellOf(area.bottomRight(), side));
    // A large area can cover more cells than the grid holds; then it is cheaper to go through
    // those that exist.
    if (qint64(cells.width()) * cells.height() > std::ssize(grid)) {
      for (const auto& [key, cell] : grid) search(cell);
      continue;
    }
    for (int y = cells.top(); y <= cells.bottom(); ++y)
      for (int x = cells.left(); x <= cells.right(); ++x)
        if (const auto cell = grid.find(keyOf({x, y})); cell != grid.end()) search(cell->second);
  }
  return found;
}

}  // namespace Ivra::Ink
