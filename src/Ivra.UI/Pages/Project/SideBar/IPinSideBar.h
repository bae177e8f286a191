#pragma once
#include "Ivra.Framework/Core/Event.h"

namespace Ivra::UI {

enum class SideBarState {
  Open,    ///< It fades when it is left alone.
  Pause,   ///< Open, while a question that it has raised waits for its answer.
  Faded,   ///< About to close, unless somebody touches it.
  Close,   ///< Only its menu button shows.
  Pinned,  ///< It stays open.
};

/// What a panel may ask of its side bar.
class IPinSideBar {
 public:
  virtual SideBarState State() const = 0;
  /// Keeps it open until the request is taken back; one that the user had pinned then stays pinned.
  virtual void RequestPin() = 0;
  virtual void ResetPin() = 0;

  /// With the state before and the state now. The bar has done all else by then, so a handler may change it again.
  Event<SideBarState, SideBarState> SideBarStateChanged;

 protected:
  ~IPinSideBar() = default;
};

}  // namespace Ivra::UI
