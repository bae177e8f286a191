#pragma once
#include <span>

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/DamagedFile.h"

namespace Ivra::Core {

/// What only the author of a universe can mend, in the user's words: the side files that cannot be read, and pictures
/// and 3D models in a format that gets no tile. Names the first of each. Empty where all is well.
QString MistakesIn(const Item& universe, std::span<const DamagedFile> damagedFiles);

}  // namespace Ivra::Core
