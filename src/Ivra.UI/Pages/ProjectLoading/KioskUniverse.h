#pragma once
#include "Ivra.Sdk/Universes/IUniverseInfo.h"

namespace Ivra::UI {

/// The universes of the location that a kiosk starts with; while that is away or empty, those of this computer's
/// documents. A single one opens by itself, of several the visitor chooses. Never fails, and waits for no silent share.
Task<std::vector<std::shared_ptr<IUniverseInfo>>> FindKioskUniversesAsync();

/// Applies the kiosk's built-in settings and those of that location. The start page, which does so too, may never show.
Task<> ApplyKioskSettingsAsync();

/// Goes to a new board of the kiosk's universe. False where there is none, or the visitor has to choose.
Task<bool> TryEnterKioskAsync();

}  // namespace Ivra::UI
