#pragma once
#include <QtCore/qnamespace.h>

namespace Ivra::UI {

/// Makes the page's shortcuts of released keys. Two of them want their key twice while Control stays held.
/// Pasting only wants Control as V goes down: quick hands lift Control first.
class Shortcuts {
 public:
  enum class Action { None, Paste, RefreshUniverse, ToggleDebug, OpenSettings };

  void OnKeyDown(int key, bool withControl) { _isPasteHeld = withControl && key == Qt::Key_V; }
  Action OnKeyUp(int key, bool withControl);

 private:
  bool _isPasteHeld = false;
  bool _isRefreshArmed = false;
  bool _isDebugArmed = false;
};

}  // namespace Ivra::UI
