#include "Ivra.BasePlugin/VideoCapture/VideoCaptureViewModel.h"

#include <QScopedValueRollback>

#include "Ivra.BasePlugin/Common/AboutAction.h"
#include "Ivra.BasePlugin/VideoCapture/VideoCapturePlugin.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Media/Actions/MediaActions.h"

namespace Ivra::BasePlugin {
namespace {

using Media::PlayerState;

constexpr auto microphoneIcon = Glyphs::Microphone;
/// A camera that shows nothing for so long counts as unplugged.
constexpr Milliseconds longestStart = 10s;

}  // namespace

void VideoCaptureViewModel::Start() {
  _devices = Resolve<MediaCaptureDeviceMonitor>();
  _extension = Instance().Item()->Extension<VideoCaptureExtension>();
  setPlayerState(PlayerState::Error);  // There is nothing to pause yet.

  Media::EnsurePlayPauseAction(Instance());
  EnsureAboutAction(Instance(), "videoCapture.showInfos", Res::Get("VideoCapture.Menu.DeviceInfo"),
                    [this] { showDevices(); });
  const auto sound = EnsureAboutAction(Instance(), "videoCapture.showAudioSource",
                                       Res::Get("VideoCapture.Menu.AudioSource"), [this] { showAudioSources(); });
  sound->SetIcon(microphoneIcon);
  OnDataChanged(Media::PlayerStateKey, [this] { followPlayerState(); });

  Listening += Bar()->RegisterPropertyChanged(&Media::ControlBarViewModel::isMutedChanged, [this] { updateSound(); });
  Listening += _devices->VideoDevices().CollectionChanged.Subscribe([this](const auto&) { followCameras(); });
  Listening += _devices->AudioDevices().CollectionChanged.Subscribe([this](const auto&) { followMicrophones(); });
  followCameras();
  followMicrophones();
}

void VideoCaptureViewModel::Stop() {
  stopCamera();
  _microphone = nullptr;
  Instance().Data().Remove(Media::PlayerStateKey);
}

void VideoCaptureViewModel::OnTapped() {
  LiveViewModel::OnTapped();
  if (!IsError()) return;
  followCameras();
  followMicrophones();
}

void VideoCaptureViewModel::followCameras() {
  if (_videoDevice && !_devices->VideoDevices().Contains(*_videoDevice))
    return fail(VideoCaptureErrorState::DeviceRemoved);
  if (_videoDevice) return;

  if (_errorState != VideoCaptureErrorState::DeviceRemoved) _errorState.reset();  // That lasts until a frame comes.
  _videoDevice = FindDevice(_devices->VideoDevices(), _extension->VideoDeviceId);
  if (_videoDevice) startCamera();
  updateStatus();
}

void VideoCaptureViewModel::followMicrophones() {
  if (!_audioDevice || !_devices->AudioDevices().Contains(*_audioDevice))
    setAudioDevice(FindDevice(_devices->AudioDevices(), _extension->AudioDeviceId));
}

void VideoCaptureViewModel::followPlayerState() {
  const PlayerState wanted = Instance().Data().GetValue(Media::PlayerStateKey, _playerState);
  if (wanted == _playerState || !_videoDevice) return;
  if (wanted != PlayerState::Paused) return startCamera();
  stopCamera();
  setPlayerState(PlayerState::Paused);
}

void VideoCaptureViewModel::setPlayerState(PlayerState state) {
  _playerState = state;
  {
    const QScopedValueRollback isModified(Instance().Data().Modified);  // It is never restored.
    Instance().Data().SetValue(Media::PlayerStateKey, state);
  }
  updateSound();
  updateStatus();
}

void VideoCaptureViewModel::startCamera() {
  stopCamera();
  SetIsStarting(true);
  _feed.emplace([this](const QImage& frame) { Safe::Run([&] { onFrame(frame); }); });
  _starting.Start(longestStart, [this] {
    fail(VideoCaptureErrorState::DeviceRemoved);
    followCameras();
  });
  const auto onFailure = [this](const QString& why) {
    const bool isTaken = !IsStarting() || why.contains("busy", Qt::CaseInsensitive);
    ClassLogger().Error((IsStarting() ? "Failed to initialize MediaCapture: " : "MediaCapture failed: ") + why);
    Safe::Run("onMediaCaptureFailed", [&] {
      fail(isTaken ? VideoCaptureErrorState::AlreadyInUsed : VideoCaptureErrorState::InitializationFailed);
    });
  };
  _camera = Resolve<Platform::ILiveMedia>()->StartCamera(_videoDevice->Id, _videoDevice->IsBuiltInDevice(),
                                                         _feed->Sink(), onFailure);
  followMicrophones();
  if (!_audioDevice && !_devices->AudioDevices().IsEmpty()) setAudioDevice(_devices->AudioDevices()[0]);
  setPlayerState(PlayerState::Playing);
}

void VideoCaptureViewModel::onFrame(const QImage& frame) {
  _starting.Stop();
  ShowFrame(frame);
  if (!_errorState) return;
  _errorState.reset();
  updateStatus();
}

void VideoCaptureViewModel::stopCamera() {
  _starting.Stop();
  _camera = nullptr;
  _feed.reset();
  SetIsStarting(false);
}

void VideoCaptureViewModel::fail(VideoCaptureErrorState error) {
  stopCamera();
  _errorState = error;
  _videoDevice.reset();
  Frames()->Show({});
  setPlayerState(PlayerState::Error);
}

void VideoCaptureViewModel::setAudioDevice(std::optional<DeviceInformation> device) {
  if (device == _audioDevice) return;
  _audioDevice = std::move(device);
  _microphone = nullptr;
  updateSound();
}

void VideoCaptureViewModel::updateSound() {
  Bar()->SetHasAudio(_audioDevice && _playerState == PlayerState::Playing);
  if (!Bar()->HasAudio() || Bar()->IsMuted()) return _microphone.reset();
  if (_microphone) return;
  _microphone = Resolve<Platform::ILiveMedia>()->StartMicrophone(_audioDevice->Id, [this](const QString& why) {
    ClassLogger().Error("AudioGraph encounters an unrecoverable error : " + why);
    Safe::Run("onGraphUnrecoverableErrorOccurred", [this] { setAudioDevice({}); });
  });
}

void VideoCaptureViewModel::updateStatus() {
  const QString& key = _extension->VideoDeviceId;
  const auto say = [&](const char* text) {
    SetStatusMessage(Res::Format(text, key == "*" ? Res::Get("VideoCapture.AnyCamera") : key));
  };
  SetIsError(_errorState && _errorState != VideoCaptureErrorState::DeviceRemoved);
  SetIcon(_videoDevice && _videoDevice->IsBuiltInDevice() ? VideoCaptureExtension::BuiltInIcon
                                                          : VideoCaptureExtension::Icon);
  if (_errorState == VideoCaptureErrorState::AlreadyInUsed) return say("VideoCapture.AlreadyInUsed");
  if (_errorState == VideoCaptureErrorState::InitializationFailed) return say("VideoCapture.InitializationFailed");
  if (!_videoDevice || _errorState) return say("VideoCapture.Waiting");
  if (_playerState == PlayerState::Paused) return say("VideoCapture.Pause");
  SetStatusMessage({});
}

void VideoCaptureViewModel::showDevices() {
  const auto name = [](const auto& device) { return device ? device->Name : Res::Get("VideoCapture.NoDevice"); };
  const bool isBuiltIn = _videoDevice && _videoDevice->IsBuiltInDevice();
  ShowPanel({{.Icon = isBuiltIn ? VideoCaptureExtension::BuiltInIcon : Glyphs::VideoDevice, .Text = name(_videoDevice)},
             {.Icon = Glyphs::AudioSources, .Text = name(_audioDevice)}});
}

void VideoCaptureViewModel::showAudioSources() {
  std::vector<Row> rows;
  for (const DeviceInformation& device : _devices->AudioDevices())
    rows.push_back({microphoneIcon, device.Name, device == _audioDevice, [this, device] { setAudioDevice(device); }});
  if (rows.empty()) rows.push_back({.Icon = microphoneIcon, .Text = Res::Get("VideoCapture.NoDevice")});
  ShowPanel(std::move(rows));
}

}  // namespace Ivra::BasePlugin
