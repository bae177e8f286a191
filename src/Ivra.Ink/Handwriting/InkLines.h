#pragma once
#include "Ivra.Ink/Strokes/InkStroke.h"

namespace Ivra::Ink {

/// Which strokes form lines of writing, as indices in rising order; the topmost line first.
/// What only marks the writing, such as a ring around it or a highlighter over it, belongs to no line.
std::vector<std::vector<size_t>> GroupIntoLines(std::span<const InkStroke> strokes);

}  // namespace Ivra::Ink
