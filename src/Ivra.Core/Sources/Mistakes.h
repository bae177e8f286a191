#pragma once
#include <span>

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/DamagedFile.h"

namespace Ivra::Core {

/// What only the author of a universe can mend, in the user's words: the side files that cannot be read, and photos
/// straight from a phone, which get no tile. Names the first of each. Empty where all is well.
QString MistakesIn(const Item& universe, std::span<const DamagedFile> damagedFiles);

}  // namespace Ivra::Core
