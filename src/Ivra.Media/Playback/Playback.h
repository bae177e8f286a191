#pragma once
#include "Ivra.Media/Items/IPlayableMedia.h"
#include "Ivra.Media/Items/MediaData.h"
#include "Ivra.Media/Items/PlayableControls.h"
#include "Ivra.Media/Playback/IMediaPlayer.h"

namespace Ivra::Media {

/// The rules by which films and music play: their state, one time line over all entries of a playlist, pause points,
/// and what happens at the end. Knows no view and no instance. Delayed starts and closings end with this object.
class Playback {
 public:
  /// The player has to outlive this object.
  Playback(IMediaPlayer& player, MediaSources sources, PlayableControls controls);

  /// Opens the entry that lies at that position of the time line. Fails if there are no entries.
  void Start(Milliseconds position = {});
  /// The same, but it waits for somebody to play it, whatever the settings say.
  void StartPaused(Milliseconds position);
  /// Plays. At the end of an entry, that means the next one, and after the last the first.
  void Play();
  /// Pauses, and calls off a start that was to come by itself.
  void Pause();
  void PlayOrPause() { _state == PlayerState::Playing ? Pause() : Play(); }
  /// A position beyond the time line changes nothing.
  void Seek(Milliseconds position);
  void JumpTo(size_t index);
  /// Turns to the next entry, and from the last to the first. `JumpPrevious` goes the other way round.
  void JumpNext();
  void JumpPrevious();
  void SetLooping(bool isLooping);

  PlayerState State() const { return _state; }
  const MediaSources& Sources() const { return _sources; }
  const PlayableControls& Controls() const { return _controls; }
  size_t SourceIndex() const { return _index; }
  /// The entry that plays; null if there are no entries. `NextSource` is null also at the last entry.
  std::shared_ptr<IPlayableMedia> Source() const { return entryAt(_index); }
  std::shared_ptr<IPlayableMedia> NextSource() const { return entryAt(_index + 1); }
  bool IsOpening() const { return _isOpening; }
  /// A player may stop short of an entry's end. This doesn't.
  Milliseconds Position() const { return _isAtEnd ? startOf(_index + 1) : startOf(_index) + _player.Position(); }
  Milliseconds Duration() const { return startOf(_sources.Entries.size()); }

  Event<PlayerState> PlayerStateChanged;
  /// Raised when an entry begins to open, also the first one.
  Event<> SourceChanged;
  Event<> MediaOpened;
  /// Raised when the position has changed in another way than by playing: by a seek, a jump or a rewind.
  Event<> MediaPositionChanged;
  /// Raised four times a second while something plays.
  Event<> MediaProgressTicked;
  /// Raised when an entry of the playlist ends; not while the player loops that entry.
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
