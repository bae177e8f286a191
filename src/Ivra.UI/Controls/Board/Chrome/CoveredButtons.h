#pragma once
#include <span>

namespace Ivra::UI {

class BoardItem;

// Buttons are most of what a crowded board's items cost, and most of them lie under other items. Those don't exist.
// Both take the board's free items, from the bottom up.

/// Makes the buttons that have come to light.
void ShowUncoveredButtons(std::span<BoardItem* const> items);
/// Lets go of the others. That draws the pile anew, so it is for a quiet moment.
void DropCoveredButtons(std::span<BoardItem* const> items);

}  // namespace Ivra::UI
