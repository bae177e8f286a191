#include "Ivra.UI/Pages/Project/Internal/Shortcuts.h"

#include <utility>

namespace Ivra::UI {

Shortcuts::Action Shortcuts::OnKeyUp(int key, bool withControl) {
  const auto is = [&](Qt::Key letter) { return withControl && key == letter; };
  const bool wasDebugArmed = std::exchange(_isDebugArmed, is(Qt::Key_D) && !_isDebugArmed);
  if (key == Qt::Key_V && (std::exchange(_isPasteHeld, false) || withControl)) return Action::Paste;
  const bool wasRefreshArmed = std::exchange(_isRefreshArmed, is(Qt::Key_R));

  if (is(Qt::Key_R) && wasRefreshArmed) return Action::RefreshUniverse;
  if (is(Qt::Key_D) && wasDebugArmed) return Action::ToggleDebug;
  return key == Qt::Key_F5 ? Action::OpenSettings : Action::None;
}

}  // namespace Ivra::UI
