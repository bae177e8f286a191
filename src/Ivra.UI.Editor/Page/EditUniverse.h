#pragma once
#include "Ivra.Sdk/Universes/IUniverseInfo.h"
#include "Ivra.Sdk/Universes/IUniverseSource.h"

// The ways into the universe editor. Nothing of its page is loaded before.
namespace Ivra::UI::Editor {

Task<> EditUniverseAsync(std::shared_ptr<IUniverseInfo> universe);
/// Asks for its name first. If there is one of that name already, it is opened.
Task<> CreateUniverseAsync(std::shared_ptr<IUniverseSource> source);

}  // namespace Ivra::UI::Editor
