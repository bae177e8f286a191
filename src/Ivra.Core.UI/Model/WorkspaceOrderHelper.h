#pragma once
#include "Ivra.Sdk/Project/IItemInstance.h"

namespace Ivra::Core::UI::WorkspaceOrderHelper {

/// As a person reads the board: row by row, each from left to right. `parentRatio` is the width over the height of what
/// the instances lie on.
ItemInstances OrderByNaturalReadingOrder(const ItemInstances& instances, double parentRatio = 16.0 / 9);

}  // namespace Ivra::Core::UI::WorkspaceOrderHelper
