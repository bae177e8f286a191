#pragma once
#include "Ivra.Media/Items/IPlayableMedia.h"
#include "Ivra.Media/Items/MediaData.h"
#include "Ivra.Media/Items/PlayableControls.h"
#include "Ivra.Media/Playback/IMediaPlayer.h"

namespace Ivra::Media {

/// The rules of playing: the state, one time line over all entries, pause points, and what happens at an end.
/// It knows no view and no instance. Whatever it has put off ends with it.
class Playback {
 public:
  /// The player outlives it.
  Playback(IMediaPlayer& player, MediaSources sources, PlayableControls controls);

  /// Opens the entry at that position. Without entries it fails.
  void Start(Milliseconds position = {});
  /// At an end, it goes on with the next entry, or from the start.
  void Play();
  /// Also calls off a start that was to come by itself.
  void Pause();
  void PlayOrPause() { _state == PlayerState::Playing ? Pause() : Play(); }
  /// A position beyond the time line changes nothing.
  void Seek(Milliseconds position);
  void JumpTo(size_t index);
  /// Both go round.
  void JumpNext();
  void JumpPrevious();
  void SetLooping(bool isLooping);

  PlayerState State() const { return _state; }
  const MediaSources& Sources() const { return _sources; }
  const PlayableControls& Controls() const { return _controls; }
  size_t SourceIndex() const { return _index; }
  /// Null without entries; the second also at the last one.
  std::shared_ptr<IPlayableMedia> Source() const { return entryAt(_index); }
  std::shared_ptr<IPlayableMedia> NextSource() const { return entryAt(_index + 1); }
  bool IsOpening() const { return _isOpening; }
  Milliseconds Position() const { return startOf(_index) + _player.Position(); }
  Milliseconds Duration() const { return startOf(_sources.Entries.size()); }

  Event<PlayerState> PlayerStateChanged;
  /// It has begun to open an entry, also the first.
  Event<> SourceChanged;
  Event<> MediaOpened;
  /// By a seek, a jump or a rewind.
  Event<> MediaPositionChanged;
  /// Four times a second while it plays.
  Event<> MediaProgressTicked;
  /// Of each entry, unless the player loops it.
  Event<> MediaEnded;
  Event<> RequestClose;

 private:
  std::shared_ptr<IPlayableMedia> entryAt(size_t index) const;
  Milliseconds lengthOf(size_t index) const;
  Milliseconds startOf(size_t index) const;
  void open(size_t index, Milliseconds start);
  void moveTo(size_t index, Milliseconds position);
  void run();
  void halt();
  void stopIn(PlayerState state);
  void setState(PlayerState state);
  void onOpened();
  void onTick();
  void onEnded();
  void onFailed(const QString& cause);

  IMediaPlayer& _player;
  const MediaSources _sources;
  const PlayableControls _controls;
  PlayerState _state = PlayerState::None;
  size_t _index = 0;
  bool _isOpening = false;
  bool _startsByItself = false;  // Once the entry is open.
  bool _isAtEnd = false;         // Of the entry.
  bool _isLooping = false;
  Milliseconds _passed{0};  // Pause points up to here are behind us.
  std::optional<Milliseconds> _pendingSeek;
  Timer _ticks, _delayedStart, _delayedClose;
  Subscriptions _listening;
};

}  // namespace Ivra::Media
