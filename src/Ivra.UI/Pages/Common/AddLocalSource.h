#pragma once
#include "Ivra.Sdk/Universes/IUniverseSource.h"

namespace Ivra::UI {

/// Lets the user pick a universe, or a folder that is or holds "Kovalis", and adds the folder of universes as a
/// source: the picked one if projects were saved in a folder of it. Null when the user cancels; else it is logged as
/// that user action.
Task<std::shared_ptr<IUniverseSource>> AddLocalSourceAsync(QString actionName);

}  // namespace Ivra::UI
