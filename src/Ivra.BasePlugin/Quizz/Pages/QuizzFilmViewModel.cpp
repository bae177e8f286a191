#include "Ivra.BasePlugin/Quizz/Pages/QuizzFilmViewModel.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Media/Controls/FrameSize.h"
#include "Ivra.Media/Items/MediaFile.h"

namespace Ivra::BasePlugin {
namespace {

constexpr int stillSize = 1280;

}  // namespace

void QuizzFilmViewModel::ShowStill() {
  Safe::Check([this, self = SharedFrom(this)] {
    return showStillAsync();
  }).Finally([this, self = SharedFrom(this)] {
      SetIsReady(true);
    }).RunAndForget();
}

void QuizzFilmViewModel::Play() {
  SetIsReady(true);
  Safe::Forget(playAsync());
}

Task<> QuizzFilmViewModel::showStillAsync() {
  const auto self = SharedFrom(this);
  const std::optional<QImage> still = co_await _file->GetScaledImageAsThumbnailAsync(stillSize);
  if (still) _frames.Show(*still);
}

Task<> QuizzFilmViewModel::playAsync() {
  const auto self = SharedFrom(this);
  const std::stop_token run = _running.Restart();
  const Task<IvraVideoProperties> reading = Media::GetVideoPropertiesAsync(_file);
  const std::exception_ptr failure = co_await FailureOf(reading);
  if (run.stop_requested()) co_return;
  if (failure) co_return fail();
  _size = {reading.Result().Width, reading.Result().Height};

  _player = Media::CreateMediaPlayer();
  _player->SetLooping(_isLooping);
  _listening += _player->FrameReady.Subscribe([this](const QImage& frame) {
    _frames.Show(frame);
    FitFramesTo(_screen);  // Nobody tells an item that an ancestor was scaled.
  });
  _listening += _player->Opened.Subscribe([this] { _player->SetPlaying(true); });
  _listening += _player->Ended.Subscribe([this] { Over.Raise(false); });
  _listening += _player->Failed.Subscribe([this](const QString& cause) {
    ClassLogger().Warn("A film cannot be played: " + cause);
    fail();
  });
  FitFramesTo(_screen);
  _player->Open(_file, {});
}

void QuizzFilmViewModel::fail() {
  SetHasFailed(true);
  Over.Raise(true);
}

void QuizzFilmViewModel::FitFramesTo(QQuickItem* screen) {
  _screen = screen;
  const QSize size = Media::FrameSizeFor(screen, _size);
  if (_player && !size.isEmpty()) _player->SetFrameSize(size);
}

void QuizzFilmViewModel::Cleanup() {
  _running.Stop();
  _listening.Clear();
  if (!_player) return;
  _player->SetPlaying(false);
  ReleaseLater(std::shared_ptr<Media::IMediaPlayer>(std::move(_player)));  // It may just be telling that it has ended.
}

}  // namespace Ivra::BasePlugin
