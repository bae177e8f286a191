#include "Ivra.UI/Controls/Board/Geometry/ItemSize.h"

#include "Ivra.UI/Controls/Board/Geometry/SizeRules.h"
#include "Ivra.UI/Controls/Board/Geometry/Targets.h"

namespace Ivra::UI {
namespace {

/// By more than rounding.
bool differ(QSizeF a, QSizeF b) {
  return std::max(std::abs(a.width() - b.width()), std::abs(a.height() - b.height())) > 1;
}

bool fits(const Placement& item, QSizeF room) {
  const QSizeF around = item.Around().size();
  return around.width() <= room.width() && around.height() <= room.height();
}

}  // namespace

void ItemSize::Follow(QSizeF size) {
  if (differ(size, _now)) _wanted = size, _isGiven = true;
  _now = size;
}

void ItemSize::Reshape(double aspectRatio, const Placement& item, QRectF usable, QSizeF board) {
  const bool wasShrunk = differ(_wanted, _now);
  const auto sized = [&](QSizeF size) { return Placement{{}, size, item.Angle}; };
  const QRectF room = fits(sized(_now), usable.size()) ? usable : QRectF({}, board);  // An open bar covers some of it.
  const bool wasWhole = fits(sized(_now), room.size());

  _wanted = _now = ApplyAspectRatio(wasShrunk ? _wanted : _now, aspectRatio);
  const QSizeF largest = _now * ZoomToFit(sized(_now), room).Scale.width();
  if (Fills(item, usable) && !wasShrunk)
    _wanted = _now = largest;
  else if (wasWhole && !fits(sized(_now), room.size()))
    _now = largest;
}

}  // namespace Ivra::UI
