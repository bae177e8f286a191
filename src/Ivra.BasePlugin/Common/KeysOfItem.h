#pragma once
#include "Ivra.Core/Items/Item.h"

namespace Ivra::BasePlugin {

/// Where the object has something under the item's path, in its order: under today's, and under those of the times when
/// folders were numbered otherwise, or not at all. `separator` is what the keys have for "/".
QStringList KeysOf(const Item& item, const JsonObject& stored, QChar separator = u'/');

}  // namespace Ivra::BasePlugin
