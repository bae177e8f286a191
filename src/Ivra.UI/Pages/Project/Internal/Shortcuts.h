#pragma once
#include <QtCore/qnamespace.h>

namespace Ivra::UI {

/// Makes the page's shortcuts of released keys. Two of them want their key twice while Control stays held.
class Shortcuts {
 public:
  enum class Action { None, Paste, RefreshUniverse, ToggleDebug, OpenSettings };

  Action OnKeyUp(int key, bool withControl);

 private:
  bool _isRefreshArmed = false;
  bool _isDebugArmed = false;
};

}  // namespace Ivra::UI
