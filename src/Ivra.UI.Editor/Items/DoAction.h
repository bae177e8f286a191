#pragma once
#include "Ivra.Sdk/Editor/IDoAction.h"

namespace Ivra::UI::Editor {

/// For an action that may copy much: shows how far it is, and lets the user stop it. Tells the user if it fails.
Task<> DoWithProgressAsync(std::shared_ptr<IDoAction> action);

}  // namespace Ivra::UI::Editor
