#pragma once
#include "Ivra.Sdk/Project/IItemInstance.h"

namespace Ivra::Core::UI {

/// Whether somebody drew, typed or answered on it, or put anything there.
bool HoldsWork(const IItemInstance& instance);
/// Whether closed items hold work that a save leaves out: it keeps what is in the selection, too.
bool HistoryHoldsWork(const Sdk::IProject& project);

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::HistoryHoldsWork;
using Core::UI::HoldsWork;
}  // namespace Ivra
