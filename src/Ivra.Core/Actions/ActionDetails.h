#pragma once
#include "Ivra.Framework/Services/Analytics/UIAction.h"

namespace Ivra::Sdk {
class IWorkspaceItemInstance;
}

// What a user's action tells of the thing that it was done to: `logger.UIAction("Close", DetailsOf(instance))`.
namespace Ivra::Core {

class Item;

UIActionDetails DetailsOf(const Item& item);
UIActionDetails DetailsOf(const Sdk::IWorkspaceItemInstance& instance);

}  // namespace Ivra::Core

namespace Ivra {
using Core::DetailsOf;
}
