#pragma once
#include "Ivra.Sdk/Universes/IUniverseSource.h"

// Inviting others to a team's channel that serves as a source.
namespace Ivra::UI {

/// Only where the settings name a host for the link.
bool IsShareableSource(const IUniverseSource& source);
/// Opens a mail with the link in the user's mail program. Fails where there is none.
Task<> ShareSourceAsync(std::shared_ptr<const IUniverseSource> shared);

}  // namespace Ivra::UI
