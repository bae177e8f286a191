#pragma once
#include "Ivra.Sdk/Universes/IUniverseSource.h"

namespace Ivra::UI {

/// Asks first where projects are on this computer alone: they go from the start page with their location.
Task<> RemoveSourceAsync(std::shared_ptr<IUniverseSource> source);

}  // namespace Ivra::UI
