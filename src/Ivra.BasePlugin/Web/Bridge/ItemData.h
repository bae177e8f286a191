#pragma once
#include "Ivra.Framework/Core/Json/Json.h"

namespace Ivra::Core {
class Item;
}

namespace Ivra::BasePlugin {

/// What a page of `webItem` gets to know of another item, or of its own.
JsonObject DescribeItem(const Core::Item& item, const Core::Item& webItem, bool includeMetadata, bool includeResources);

}  // namespace Ivra::BasePlugin
