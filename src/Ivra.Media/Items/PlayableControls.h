#pragma once
#include <QColor>

#include "Ivra.Framework/Core/Clock.h"

namespace Ivra::Core {
class Item;
}

namespace Ivra::Media {

/// How an item is played. As it is made, it serves what has no item.
struct PlayableControls {
  /// By the item's "video." metadata. Films that serve as background or standby have defaults of their own.
  static PlayableControls Of(const Core::Item& item);

  /// The item's menu offers play, pause and loop.
  bool AddActions = false;
  bool AlwaysHideControls = false;
  bool AlwaysShowControls = false;
  bool IsLoopingEnabled = false;
  bool AutoPlay = false;
  Milliseconds AutoPlayDelay{0};
  bool AutoClose = false;
  Milliseconds AutoCloseDelay{0};
  bool AutoRewind = true;
  bool Mute = false;
  /// On the time line of the whole list, ascending.
  std::vector<Milliseconds> PauseAt;
  /// Not even between the entries of a list.
  bool NoPause = false;
  bool NoHints = false;
  /// Of a 360° film: across, in degrees.
  double FieldOfView = 78;
  QColor BackgroundColor = Qt::black;
};

}  // namespace Ivra::Media
