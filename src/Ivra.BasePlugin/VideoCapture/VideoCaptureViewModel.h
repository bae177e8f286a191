#pragma once
#include "Ivra.BasePlugin/Common/LiveViewModel.h"
#include "Ivra.BasePlugin/VideoCapture/MediaCaptureDeviceMonitor.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Media/Items/MediaData.h"

namespace Ivra::BasePlugin {

class VideoCaptureExtension;

enum class VideoCaptureErrorState { AlreadyInUsed, DeviceRemoved, InitializationFailed };

/// Follows its item's camera and microphone as they come and go. A pause lets go of both, and keeps the last frame.
class VideoCaptureViewModel : public Ivra::BasePlugin::LiveViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  IVRA_READONLY_PROPERTY(QString, Icon, icon, Glyphs::VideoCapture)

 public:
  /// After a failure, it tries again.
  void OnTapped() override;

 private:
  void Start() override;
  void Stop() override;

  void followCameras();
  void followMicrophones();
  void followPlayerState();
  void setPlayerState(Media::PlayerState state);
  void startCamera();
  void onFrame(const QImage& frame);
  void stopCamera();
  void fail(VideoCaptureErrorState error);
  void setAudioDevice(std::optional<DeviceInformation> device);
  void updateSound();
  void updateStatus();
  void showDevices();
  void showAudioSources();

  std::shared_ptr<MediaCaptureDeviceMonitor> _devices;
  std::shared_ptr<VideoCaptureExtension> _extension;
  std::optional<DeviceInformation> _videoDevice, _audioDevice;
  std::optional<VideoCaptureErrorState> _errorState;
  Media::PlayerState _playerState = Media::PlayerState::None;
  std::optional<Platform::LiveFeed> _feed;
  Timer _starting;
  Platform::ILiveMedia::Running _camera, _microphone;
};

}  // namespace Ivra::BasePlugin
