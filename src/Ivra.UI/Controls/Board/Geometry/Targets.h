#pragma once
#include <optional>

#include "Ivra.UI/Controls/Board/Geometry/Placement.h"

// Where the board sends an item by itself. `usable` is the part of the board that no bar covers.
namespace Ivra::UI {

/// The centre nearest to `wanted` at which an item of that size lies whole in the usable part, or else on the board.
QPointF GetTargetPosition(QPointF wanted, QSizeF size, QRectF usable, QSizeF board);

/// What a kind wishes for gives way to the bars, so that nothing opens below them.
std::optional<QSizeF> SizeInSight(std::optional<QSizeF> wish, QRectF usable);

/// Centres the item, turns it to the nearest quarter and lets it nearly fill the usable part.
Motion ZoomToFit(const Placement& item, QRectF usable);
/// It lies, but for a nudge, as `ZoomToFit` lays it.
bool Fills(const Placement& item, QRectF usable);

}  // namespace Ivra::UI
