#pragma once
#include "Ivra.Sdk/Project/IItemInstance.h"

namespace Ivra::Core::UI::WorkspaceOrderHelper {

/// As a person reads the board: row by row, each from left to right. It takes the fewest rows, up to five, from whose
/// middles the instances stray by no more than half their width on average.
ItemInstances OrderByNaturalReadingOrder(const ItemInstances& instances);

}  // namespace Ivra::Core::UI::WorkspaceOrderHelper
