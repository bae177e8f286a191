#pragma once
#include <functional>

namespace Ivra::Sdk {
class IWorkspaceItemInstance;
}

namespace Ivra::Common {

/// Offers "Rotate", which adds a quarter turn to the instance's "orientation" if `canTurn` agrees; the view reacts.
/// It is disabled while the page has ink, and while the instance sticks to another or carries one.
void EnsureRotationAction(Sdk::IWorkspaceItemInstance& instance, std::function<bool()> canTurn = {});

}  // namespace Ivra::Common
