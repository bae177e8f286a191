#pragma once
#include <QPainterPath>

#include "Ivra.Ink/Strokes/InkStroke.h"

// The shape of a stroke. A tolerance says, in units, how far straight pieces may stray from a curve.
namespace Ivra::Ink {

/// Highlighters lie below all other strokes, and are this opaque whatever their colour says.
constexpr int HighlighterAlpha = 128;

/// The way of the tip's centre: at least two points. It keeps within the hull of each three neighbouring points,
/// so a further point changes nothing before the last but two.
std::vector<InkPoint> CentreLineOf(const InkStroke& stroke, double tolerance);

/// All that the tip covers. Outlines of one kind of tip wind the same way, and so can be added up.
QPainterPath OutlineOf(const InkStroke& stroke, double tolerance);

}  // namespace Ivra::Ink
