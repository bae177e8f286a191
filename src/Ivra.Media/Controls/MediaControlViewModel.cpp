#include "Ivra.Media/Controls/MediaControlViewModel.h"

#include <QScopedValueRollback>

#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"
#include "Ivra.Media/Actions/MediaActions.h"
#include "Ivra.Media/Controls/FrameSize.h"
#include "Ivra.Media/Items/MediaFile.h"
#include "Ivra.Platform/ScreenSaver.h"

namespace Ivra::Media {
namespace {

// How the film was left, in its instance's data. Muting and pausing are no changes of the project.
constexpr char mutedKey[] = "video.isMuted";
/// False for one that stands still. One that plays has none, and so begins anew: but after `StoreRun`, it goes on.
constexpr char hasPlayedKey[] = "video.hasPlayed";

/// Whether the item's menu plays and pauses it.
bool hasActions(const PlayableControls& controls) {
  return controls.AddActions && !(controls.AlwaysHideControls && controls.AutoPlay);
}

}  // namespace

MediaControlViewModel::MediaControlViewModel(MediaSources sources, PlayableControls controls,
                                             std::shared_ptr<IFilmProjection> projection)
    : _running(std::make_shared<Running>(std::move(sources), std::move(controls))),
      _projection(std::move(projection)) {}

void MediaControlViewModel::OnInitialize() {
  SetBackgroundColor(Playback().Controls().BackgroundColor);
  Listening += Playback().SourceChanged.Subscribe([this] { showSource(); });
  Listening += Playback().MediaOpened.Subscribe([this] { SetIsDownloading(false); });
  Listening += Playback().PlayerStateChanged.Subscribe([this](PlayerState) { showState(); });
  Listening += _running->Player->FrameReady.Subscribe([this](const QImage& frame) { showFrame(frame); });
  if (_projection)
    Listening += _projection->PictureReady.Subscribe([this](const QImage& picture) {
      if (isSphere()) _frames.Show(picture);
    });
  joinInstance();
  if (!Playback().Controls().AlwaysHideControls) joinBar();
}

void MediaControlViewModel::OnCleanup() {
  if (!_running) return;
  Playback().Pause();
  ReleaseLater(std::exchange(_running, {}));  // An item may close because its film has ended.
  Instance().Data().Remove(PlayerStateKey);
}

void MediaControlViewModel::Start() {
  const auto hasPlayed = Instance().Data().TryGetValue<bool>(hasPlayedKey);
  const bool wouldStandForEver = hasPlayed == false && !hasActions(Playback().Controls());
  if (!hasPlayed || wouldStandForEver) return Playback().Start();
  Playback().StartPaused(StoredPosition(Instance()).value_or(0ms));
  if (*hasPlayed) Playback().Play();
}

void MediaControlViewModel::StoreRun() {
  const PlayerState state = Playback().State();
  if (state == PlayerState::None || state == PlayerState::Error) return;
  StorePosition(Instance(), Playback().Position());
  const QScopedValueRollback isModified(Instance().Data().Modified);
  Instance().Data().SetValue(hasPlayedKey, state == PlayerState::Playing);
}

Milliseconds MediaControlViewModel::LoopLength() const {
  return Instance().Data().GetValue(LoopKey, false) ? Playback().Duration() : 0ms;
}

void MediaControlViewModel::joinInstance() {
  MetadataContainer& data = Instance().Data();
  const PlayableControls& controls = Playback().Controls();
  {
    const QScopedValueRollback isModified(data.Modified);  // Opening a film changes nothing.
    // Closed, and now chosen by its tile, it begins anew. The history gives it back as it was left.
    const auto& from = Instance().ShowSource();
    if (!data.HasValue(PlayerStateKey) && from && from->Source == InitialStateSource::UserInteraction)
      for (const char* key : {mutedKey, hasPlayedKey}) data.Remove(key);
    data.Remove(PlayerStateKey);  // That of the day on which it was saved.
    if (controls.IsLoopingEnabled) data.ChangeValue(LoopKey, true);
  }
  if (hasActions(controls)) {
    EnsureLoopAction(Instance());
    EnsurePlayPauseAction(Instance());
  }

  const auto followLoop = [this, &data] { Playback().SetLooping(data.GetValue(LoopKey, false)); };
  followLoop();
  OnDataChanged(LoopKey, followLoop);
  OnDataChanged(PlayerStateKey, [this, &data] {
    if (data.GetValue(PlayerStateKey, Playback().State()) == Playback().State()) return;
    Playback().PlayOrPause();
    showState();
  });
  Listening += Instance().ParentChanged.Subscribe([this] {
    if (Instance().HasParent()) Playback().Pause();
  });
  Listening += Instance().InteractionStateChanged.Subscribe([this] {
    if (Instance().InteractionState().IsClosing) Playback().Pause();
  });
  Listening += Playback().RequestClose.Subscribe([this] {
    Instance().Data().Remove(hasPlayedKey);  // Nobody has stopped it.
    Instance().RequestClose();
  });
}

void MediaControlViewModel::joinBar() {
  _ownBar = MakeShared<ControlBarViewModel>(Playback().Controls().AlwaysShowControls);
  ControlBarViewModel& bar = *_ownBar;
  bar.SetHasAudio(true);
  bar.SetIsMuted(Instance().Data().GetValue(mutedKey, Playback().Controls().Mute));
  _running->Player->SetMuted(bar.IsMuted());
  if (Playback().Sources().IsPlaylist) {
    QStringList names;
    for (const auto& entry : Playback().Sources().Entries) names += NameOf(*entry);
    bar.SetSources(names);
  }

  Listening += bar.RegisterPropertyChanged(&ControlBarViewModel::isMutedChanged, [this] {
    _running->Player->SetMuted(Bar()->IsMuted());
    const QScopedValueRollback isModified(Instance().Data().Modified);
    Instance().Data().SetValue(mutedKey, Bar()->IsMuted());
  });
  Listening += bar.SeekRequested.Subscribe([this](Milliseconds position) { Playback().Seek(position); });
  Listening += bar.SourceChosen.Subscribe([this](int index) { Playback().JumpTo(index); });
  Listening += bar.NextRequested.Subscribe([this] { Playback().JumpNext(); });
  Listening += bar.PreviousRequested.Subscribe([this] { Playback().JumpPrevious(); });

  const auto showTime = [this] { Bar()->ShowTime(Playback().Position(), Playback().Duration()); };
  for (const Event<>* event : {&Playback().SourceChanged, &Playback().MediaOpened, &Playback().MediaPositionChanged,
                               &Playback().MediaProgressTicked})
    Listening += event->Subscribe(showTime);
  Listening += Playback().PlayerStateChanged.Subscribe([this, showTime](PlayerState state) {
    showTime();
    if (state == PlayerState::TimestampReached || state == PlayerState::PlaylistBreak) Bar()->Show();
  });

  Listening += bar.AvoidMenuOf(Instance());
  SetBar(&bar);
}

void MediaControlViewModel::showSource() {
  const auto source = Playback().Source();
  const auto music = std::dynamic_pointer_cast<IPlayableMusic>(source);
  if (music) _frames.Show({});
  SetCover(GetImageSource(music ? music->Cover() : nullptr));
  SetAspectRatio(source->AspectRatio());
  SetSongName(music ? NameOf(*source) : QString());
  SetIsDownloading(std::dynamic_pointer_cast<IIvraCloudFile>(source->File()) != nullptr);
  if (Bar()) Bar()->SetSourceIndex(static_cast<int>(Playback().SourceIndex()));
  FitFramesTo(_screen);
}

void MediaControlViewModel::showFrame(const QImage& frame) {
  if (!SongName().isEmpty()) return;
  if (isSphere())
    _projection->Show(frame);
  else
    _frames.Show(frame);
  FitFramesTo(_screen);  // Nobody tells an item that an ancestor was scaled.
}

bool MediaControlViewModel::isSphere() const {
  const auto film = _projection ? std::dynamic_pointer_cast<IPlayableVideo>(Playback().Source()) : nullptr;
  return film && film->Is360;
}

void MediaControlViewModel::Rotate(QPointF step, bool isInertial) {
  if (_running && isSphere()) _projection->Rotate(step, isInertial);
}

void MediaControlViewModel::showState() {
  const bool isPlaying = Playback().State() == PlayerState::Playing;
  _screenSaver = isPlaying ? Resolve<Platform::ScreenSaver>()->Suspend() : nullptr;
  const bool hasFailed = Playback().State() == PlayerState::Error;
  const bool hasSource = Playback().Source() != nullptr;
  if (hasFailed) SetIsDownloading(false);
  SetFailure(hasFailed ? Res::Get(hasSource ? "Media.CannotBePlayed" : "Media.NothingToPlay") : QString());
  SetFailureAdvice(hasFailed && hasSource ? Res::Get("Media.CannotBePlayed.Advice") : QString());
  MetadataContainer& data = Instance().Data();
  const QScopedValueRollback isModified(data.Modified);
  data.SetValue(PlayerStateKey, Playback().State());
  if (Playback().State() == PlayerState::Playing)
    data.Remove(hasPlayedKey);
  else if (!Instance().InteractionState().IsClosing)  // That has paused it, and nobody else.
    StoreRun();
}

void MediaControlViewModel::FitFramesTo(QQuickItem* screen) {
  _screen = screen;
  if (!_running || !Playback().Source()) return;
  const QSize film = Playback().Source()->MediaSize();
  QSize size = FrameSizeFor(screen, isSphere() ? ShapeOf(screen) : film);
  if (size.isEmpty()) return;
  if (isSphere()) size = _projection->FitTo(size, film);
  _running->Player->SetFrameSize(size);
}

void MediaControlViewModel::AttachBar(QQuickItem* bar) {
  using enum VisualBehavior;
  Instance().SetVisualBehavior(bar,
                               HideOnManipulationOrAnimation | HideOnRender | HideOnDraw | HideWhenRemotelyControlled);
}

}  // namespace Ivra::Media
