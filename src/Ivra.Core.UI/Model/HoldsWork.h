#pragma once
#include "Ivra.Sdk/Project/IItemInstance.h"

namespace Ivra::Core::UI {

/// Whether somebody drew, typed or answered on it, or put anything there.
bool HoldsWork(const IItemInstance& instance);

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::HoldsWork;
}  // namespace Ivra
