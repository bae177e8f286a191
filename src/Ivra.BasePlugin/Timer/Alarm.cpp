#include "Ivra.BasePlugin/Timer/Alarm.h"

#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::BasePlugin {
namespace {

constexpr Logger logger{"Alarm"};
constexpr int Times = 5;

}  // namespace

Alarm::Alarm(std::unique_ptr<Media::IMediaPlayer> player, std::shared_ptr<Framework::IIvraFile> sound)
    : _player(std::move(player)) {
  _listening += _player->Opened.Subscribe([this] {
    _isOpen = true;
    if (_timesLeft > 0) play();
  });
  _listening += _player->Ended.Subscribe([this] {
    if (_timesLeft > 0 && --_timesLeft > 0) play();
  });
  _listening += _player->Failed.Subscribe([this](const QString& cause) {
    _isOpen = false;
    logger.Warn("The alarm cannot be played: " + cause);
  });
  _player->Open(std::move(sound), 0ms);
}

void Alarm::Ring() {
  _timesLeft = Times;
  if (_isOpen) play();
}

void Alarm::Silence() {
  if (std::exchange(_timesLeft, 0) > 0 && _isOpen) _player->SetPlaying(false);
}

void Alarm::play() {
  _player->Seek(0ms);
  _player->SetPlaying(true);
}

}  // namespace Ivra::BasePlugin
