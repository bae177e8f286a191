#pragma once
#include <vector>

#include "Ivra.Sdk/Board/BoardTransform.h"

namespace Ivra::UI {

/// The size of the board on which a project was made whose records don't name it. They have only the width of the one
/// on which each item was placed: every item kept its pixels on all boards, and so looked right where most were placed.
/// `board` is the present one.
QSizeF HomeOf(const std::vector<Sdk::BoardTransform>& records, QSizeF board);

}  // namespace Ivra::UI
