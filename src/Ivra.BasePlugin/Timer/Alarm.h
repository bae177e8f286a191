#pragma once
#include "Ivra.Media/Playback/IMediaPlayer.h"

namespace Ivra::BasePlugin {

/// Rings a few times. A sound that can't be played is logged, and stays silent.
class Alarm {
 public:
  Alarm(std::unique_ptr<Media::IMediaPlayer> player, std::shared_ptr<Framework::IIvraFile> sound);

  void Ring();
  void Silence();

 private:
  void play();

  std::unique_ptr<Media::IMediaPlayer> _player;
  bool _isOpen = false;
  int _timesLeft = 0;
  Subscriptions _listening;
};

}  // namespace Ivra::BasePlugin
