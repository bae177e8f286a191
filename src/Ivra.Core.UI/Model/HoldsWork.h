#pragma once
#include "Ivra.Sdk/Project/IItemInstance.h"

namespace Ivra::Core::UI {

/// Whether somebody drew or typed on it or on anything that is attached to it, or an audience has answered there.
bool HoldsWork(const IItemInstance& instance);

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::HoldsWork;
}
