#pragma once
#include <functional>

namespace Ivra::Sdk {
class IWorkspaceItemInstance;
}

namespace Ivra::Common {

/// Offers "Rotate", which adds a quarter turn to the instance's "orientation" if `canTurn` agrees; the view reacts.
/// While any page has ink or carries another instance, and while this one sticks to another, it is disabled and says
/// why.
void EnsureRotationAction(Sdk::IWorkspaceItemInstance& instance, std::function<bool()> canTurn = {});

/// By how much a view turns its content: 0, 90, 180 or 270. The board itself adds what the item's metadata names.
int OwnTurnOf(const Sdk::IWorkspaceItemInstance& instance);
/// Has the board turn the instance by so many degrees, and give it that width over height. Its area stays the same.
void RequestTurn(Sdk::IWorkspaceItemInstance& instance, int degrees, double aspectRatio);

}  // namespace Ivra::Common
