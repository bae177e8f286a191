#pragma once
#include <string_view>

namespace Ivra::Sdk {

/// What people are doing with a board item: a copy of the name and flags of its interaction state.
struct InteractionState {
  std::string_view Name;  // "IdleState", "ManipulatingState"…; empty until a board has shown the item.
  bool IsManipulationOrAnimation = false;
  bool IsDrawing = false;
  bool IsActive = false;  // Used a moment ago.
  bool IsClosing = false;
  bool IsInvisible = false;
  bool IsTextInput = false;

  bool operator==(const InteractionState&) const = default;
};

}  // namespace Ivra::Sdk
