#include "Ivra.ActivitiesPlugin/Notes/NotesLayout.h"

#include <algorithm>
#include <cmath>

namespace Ivra::ActivitiesPlugin {
namespace {

// A sheet of 600 x 400, on which the unscaled notes would be squares of 400.
constexpr double SheetWidth = 600;
constexpr double SheetHeight = 400;
constexpr double NoteSide = 400;
/// From one note to the next, in notes.
constexpr double Distance = 1.65;

}  // namespace

NotesLayout::NotesLayout(size_t count, qsizetype all)
    : _columns(std::max<size_t>(static_cast<size_t>(std::ceil(std::sqrt(count))) + 1, 4)) {
  const size_t lines = (count + _columns - 1) / _columns;
  _scale = 0.4 / double(std::max<size_t>(2, lines));
  if (lines > 2) return;
  if (all < 3) _scale = 0.3;
  if (all == 10) _scale = 0.16;
}

Sdk::BoardTransform NotesLayout::PlaceOf(size_t index) const {
  const double side = NoteSide * _scale;
  const double x = side + 30 + double(index % _columns) * side * Distance;
  const double y = side / 2 + 130 + double(index / _columns) * side * Distance;
  return {.X = x / SheetWidth,
          .Y = y / SheetHeight,
          .Width = NoteSide,
          .Height = NoteSide,
          .RelativeWidthToParent = _scale};
}

}  // namespace Ivra::ActivitiesPlugin
