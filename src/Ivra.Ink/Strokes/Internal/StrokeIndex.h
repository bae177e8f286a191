#pragma once
#include <map>
#include <unordered_map>

#include "Ivra.Ink/Strokes/InkStroke.h"

namespace Ivra::Ink {

/// Finds strokes by place, and knows only their bounds. It is a stack of grids, each twice as coarse as the last:
/// a stroke lies in the finest one whose cells are as large as itself, in the cell of its top left corner.
class StrokeIndex {
 public:
  void Insert(StrokeId id, const QRectF& bounds);
  void Remove(StrokeId id, const QRectF& bounds);

  /// Those whose bounds meet the area, which may be a line or a point. In no order.
  std::vector<StrokeId> Near(const QRectF& area) const;

 private:
  struct Entry {
    StrokeId Id;
    QRectF Bounds;
  };
  using Grid = std::unordered_map<quint64, std::vector<Entry>>;

  std::map<double, Grid> _grids;  // By the side of their cells.
};

}  // namespace Ivra::Ink
