#include "Ivra.Media/Playback/Playback.h"

#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::Media {
namespace {

constexpr Logger logger{"MediaControl"};
constexpr Milliseconds tickInterval = 250ms;
/// Seeks that follow one another do not stutter through snatches of sound.
constexpr Milliseconds restAfterSeek = 300ms;

}  // namespace

using enum PlayerState;

Playback::Playback(IMediaPlayer& player, MediaSources sources, PlayableControls controls)
    : _player(player), _sources(std::move(sources)), _controls(std::move(controls)) {
  _listening += player.Opened.Subscribe([this] { onOpened(); });
  _listening += player.Ended.Subscribe([this] { onEnded(); });
  _listening += player.Failed.Subscribe([this](const QString& cause) { onFailed(cause); });
  player.SetMuted(_controls.Mute);
}

// What people ask for.

void Playback::Start(Milliseconds position) {
  if (_sources.Entries.empty()) return _player.Open(nullptr, {});
  size_t index = 0;
  while (index + 1 < _sources.Entries.size() && position > startOf(index + 1)) ++index;
  open(index, position - startOf(index));
}

void Playback::StartPaused(Milliseconds position) {
  Start(position);
  _startsByItself = false;
  _isAtEnd = Source() && lengthOf(_index) > 0ms && position >= startOf(_index + 1);
  stopIn(!_isAtEnd ? Paused : NextSource() ? PlaylistBreak : Ended);
}

void Playback::Play() {
  if (_state == Error) return;
  _delayedClose.Stop();
  if (_isAtEnd) moveTo((_index + 1) % _sources.Entries.size(), {});
  setState(Playing);
  if (!_isOpening && _state == Playing) run();
}

void Playback::Pause() {
  _startsByItself = false;
  _delayedStart.Stop();
  if (_state == Playing || _state == None) stopIn(Paused);
}

void Playback::Seek(Milliseconds position) {
  if (!Source() || position < 0ms || position > Duration()) return;
  if (_state == None || _state == Ended || _state == PlaylistBreak) setState(Paused);
  if (_state == Error || position < startOf(_index) || position > startOf(_index + 1)) {
    Start(position);
    return MediaPositionChanged.Raise();
  }
  if (_state == Playing && !_isOpening) {
    halt();
    _delayedStart.Start(restAfterSeek, [this] { run(); });
  }
  moveTo(_index, position - startOf(_index));
}

void Playback::JumpTo(size_t index) {
  if (index == _index || !entryAt(index)) return;
  if (_state == Ended || _state == PlaylistBreak) setState(Paused);
  moveTo(index, {});
}

void Playback::JumpNext() { JumpTo(NextSource() ? _index + 1 : 0); }

void Playback::JumpPrevious() { JumpTo((_index > 0 ? _index : _sources.Entries.size()) - 1); }

void Playback::SetLooping(bool isLooping) {
  if (std::exchange(_isLooping, isLooping) == isLooping || _sources.IsPlaylist) return;
  _player.SetLooping(isLooping);
  const bool isRewound = _state == Paused && !_isOpening && Position() == 0ms;
  if (isLooping && (_isAtEnd || isRewound)) Play();
}

// The time line.

std::shared_ptr<IPlayableMedia> Playback::entryAt(size_t index) const {
  return index < _sources.Entries.size() ? _sources.Entries[index] : nullptr;
}

Milliseconds Playback::lengthOf(size_t index) const {
  const Milliseconds told = _sources.Entries[index]->Duration();
  return told == 0ms && index == _index ? _player.Duration() : told;
}

Milliseconds Playback::startOf(size_t index) const {
  Milliseconds start{0};
  for (size_t before = 0; before < index; ++before) start += lengthOf(before);
  return start;
}

// The player.

void Playback::open(size_t index, Milliseconds start) {
  halt();
  _delayedClose.Stop();
  _index = index;
  _isOpening = true;
  _startsByItself = _controls.AutoPlay;
  _isAtEnd = false;
  _pendingSeek.reset();
  _player.Open(Source()->File(), start);
  _passed = Position();
  if (_state == Error) setState(Paused);
  SourceChanged.Raise();
}

void Playback::moveTo(size_t index, Milliseconds position) {
  if (index != _index) {
    open(index, position);
  } else if (_isOpening) {
    _pendingSeek = position;
  } else {
    _delayedClose.Stop();
    _isAtEnd = false;
    _player.Seek(position);
    _passed = Position();
  }
  MediaPositionChanged.Raise();
}

void Playback::run() {
  _delayedStart.Stop();
  _player.SetPlaying(true);
  _ticks.StartRepeating(tickInterval, [this] { onTick(); });
}

void Playback::halt() {
  _delayedStart.Stop();
  _ticks.Stop();
  if (!_isOpening) _player.SetPlaying(false);
}

void Playback::stopIn(PlayerState state) {
  halt();
  setState(state);
}

void Playback::setState(PlayerState state) {
  if (std::exchange(_state, state) != state) PlayerStateChanged.Raise(state);
}

void Playback::onOpened() {
  _isOpening = false;
  if (const auto position = std::exchange(_pendingSeek, {})) moveTo(_index, *position);
  MediaOpened.Raise();
  if (_state == Playing) return run();
  if (!_startsByItself) return;
  if (_controls.AutoPlayDelay > 0ms) return _delayedStart.Start(_controls.AutoPlayDelay, [this] { Play(); });
  Play();
}

void Playback::onTick() {
  const Milliseconds position = Position();
  const bool hasLooped = _isLooping && position + 1s < _passed;
  const auto nextStop = std::ranges::upper_bound(_controls.PauseAt, hasLooped ? 0ms : _passed);
  _passed = hasLooped ? position : std::max(_passed, position);
  MediaProgressTicked.Raise();
  if (nextStop != _controls.PauseAt.end() && *nextStop <= position) stopIn(TimestampReached);
}

void Playback::onEnded() {
  _isAtEnd = true;
  if (NextSource()) {
    // Whoever sets pause points has said where to stop.
    const bool goesOn = _controls.NoPause || !_controls.PauseAt.empty();
    stopIn(goesOn ? Paused : PlaylistBreak);
    if (goesOn) {
      moveTo(_index + 1, {});
      _startsByItself = true;
    }
  } else if (_controls.AutoClose) {
    stopIn(Ended);
    _delayedClose.Start(_controls.AutoCloseDelay, [this] { RequestClose.Raise(); });
  } else if (_isLooping) {
    Play();
  } else if (_controls.AutoRewind) {
    stopIn(Paused);
    moveTo(0, {});
    _startsByItself = false;
  } else {
    stopIn(Ended);
  }
  MediaEnded.Raise();
}

void Playback::onFailed(const QString& cause) {
  logger.Warn("A file cannot be played: " + cause);
  _isOpening = false;
  stopIn(Error);
  MediaEnded.Raise();
}

}  // namespace Ivra::Media
