#pragma once
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/UI/Controls/Pictures/FrameStream.h"
#include "Ivra.Framework/UI/ViewModels/DialogViewModelBase.h"
#include "Ivra.Platform/Live/FilmRecorder.h"
#include "Ivra.Platform/Live/ILiveMedia.h"

namespace Ivra::UI {

/// Shows a camera's picture, and takes one photo or one film.
class CameraCapture : public Ivra::Framework::UI::DialogViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Whoever asks makes it.")
  Q_PROPERTY(Ivra::Framework::UI::FrameStream* frames READ Frames CONSTANT)
  /// Why there is no picture.
  IVRA_READONLY_PROPERTY(QString, Message, message)
  IVRA_READONLY_PROPERTY(bool, HasOtherCamera, hasOtherCamera, false)
  IVRA_READONLY_PROPERTY(bool, IsRecording, isRecording, false)

 public:
  /// A JPEG or MP4 file among the temporary ones; none if the user cancels.
  static Task<std::optional<FilePath>> CaptureFileAsync();

  FrameStream* Frames() { return &_frames; }

  Q_INVOKABLE void SwitchCamera();
  Q_INVOKABLE void TakePhoto();
  Q_INVOKABLE void StartFilm();
  /// The dialog ends when the film is whole.
  Q_INVOKABLE void StopFilm();

 private:
  void onDevices(Platform::CaptureDevices devices);
  void startCamera(std::size_t index);
  void onCameraLost(const QString& message);
  void release();

  Platform::CaptureDevices _devices;
  std::optional<Platform::DeviceInformation> _device;
  FrameStream _frames;
  QImage _photo;
  FilePath _filmFile;
  QString _filmFailure;
  std::optional<Platform::FilmRecorder> _recorder;
  std::optional<Platform::LiveFeed> _feed;
  Timer _starting;
  Platform::ILiveMedia::Running _watching, _camera;
};

}  // namespace Ivra::UI
