#pragma once
#include <QColor>

#include "Ivra.Framework/Core/Clock.h"

namespace Ivra::Core {
class Item;
}

namespace Ivra::Media {

/// How something is played. The defaults serve what belongs to no item.
struct PlayableControls {
  /// What the item's "video." metadata asks for. Films that serve as a background or on the standby screen have
  /// defaults of their own.
  static PlayableControls Of(const Core::Item& item);

  /// Whether the item's menu offers play, pause and loop.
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
  /// Where the film pauses by itself: ascending, on the time line of the whole playlist.
  std::vector<Milliseconds> PauseAt;
  /// Whether nothing ever pauses by itself, not even between the entries of a playlist.
  bool NoPause = false;
  bool NoHints = false;
  /// How much of a 360° film is seen at once, from left to right, in degrees.
  double FieldOfView = 78;
  QColor BackgroundColor = Qt::black;
};

}  // namespace Ivra::Media
