#pragma once
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/DamagedFile.h"

namespace Ivra::Core {

/// What only the author of a universe can mend, in the user's words: the side files that cannot be read, and what has
/// no tile because of its format. Names the first of each, and counts the files that have no readable name. Empty where
/// all is well.
Task<QString> MistakesInAsync(std::shared_ptr<Item> universe, std::vector<DamagedFile> damagedFiles);

}  // namespace Ivra::Core
