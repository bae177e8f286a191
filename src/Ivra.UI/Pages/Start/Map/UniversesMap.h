#pragma once
#include "Ivra.Framework/UI/HostedView.h"
#include "Ivra.UI/Pages/Start/Sources/SourceViewModel.h"

namespace Ivra::UI {

/// The viewer that the source's metadata configures under "universes.display": a drawn map of its universes' areas, or
/// tiles of their categories. Empty for a source without a usable value, which is no error.
Framework::UI::HostedView MakeUniversesMap(std::shared_ptr<SourceViewModel> source);

}  // namespace Ivra::UI
