#pragma once
#include "Ivra.Ink/Ink.h"
#include "Ivra.Sdk/Settings/ISettings.h"

namespace Ivra::UI {

/// The ink with which a project begins: the universe's, as far as it names one, else the user's last.
Ink::Ink DefaultInkOf(const Core::MetadataContainer& universe, const ISettings& settings);

}  // namespace Ivra::UI
