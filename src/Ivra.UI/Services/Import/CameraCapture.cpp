/*
 * Lets the user take a photo or a film with a camera and returns its file. CaptureFileAsync
 * watches the devices and shows a dialog whose result tells what was made: Primary a photo,
 * Secondary a film, whole or failed. onDevices starts the first camera; each frame then goes to
 * the picture on show and, once filming has begun, to the recorder. The callbacks hold bare
 * pointers to this object, so release() has to run before it goes.
 */
#include "Ivra.UI/Services/Import/CameraCapture.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Collections/Sequences.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"

namespace Ivra::UI {
namespace {

// How long a camera may take to deliver its first frame before startCamera reports it as failed.
constexpr Milliseconds longestStart = 10s;

FilePath newFile(const QString& extension) {
  return ApplicationData::TemporaryFolder() / (Clock::Current().Now().toString("yyyy-MM-dd HH.mm.ss") + extension);
}

}  // namespace

Task<std::optional<FilePath>> CameraCapture::CaptureFileAsync() {
  const auto capture = MakeShared<CameraCapture>();
  capture->_watching =
      Resolve<Platform::ILiveMedia>()->WatchDevices(std::bind_front(&CameraCapture::onDevices, capture.get()));
  constexpr auto view = "qrc:/Ivra/UI/Services/Import/CameraCaptureDialog.qml";
  const DialogResult result = co_await Resolve<IDialogService>()->ShowAsync(view, capture);
  capture->release();
  // A failed film also ends the dialog as Secondary, so the failure text decides as well. A film
  // dropped for a photo or by cancelling is deleted.
  const bool keepsFilm = result == DialogResult::Secondary && capture->_filmFailure.isEmpty();
  if (!keepsFilm && !capture->_filmFile.IsEmpty())
    co_await Safe::Check([film = capture->_filmFile] { Disk::Delete(film); }).RunInBackgroundAsync();

  if (!capture->_filmFailure.isEmpty()) throw Exception(Res::Format("CameraCapture.Failed", capture->_filmFailure));
  if (result == DialogResult::Secondary) co_return capture->_filmFile;
  if (result != DialogResult::Primary) co_return std::nullopt;

  const FilePath file = newFile(".jpg");
  if (!co_await RunInBackground([file, photo = capture->_photo] { return photo.save(file.ToString(), "JPEG", 92); }))
    throw Exception(Res::Format("CameraCapture.Failed", file.ToString()));
  co_return file;
}

void CameraCapture::onDevices(Platform::CaptureDevices devices) {
  // Some systems announce a camera twice.
  const auto doubles = std::ranges::unique(devices.Video, {}, &Platform::DeviceInformation::Name);
  // unique() compares neighbours only: A, A, B becomes A, B, but A, B, A stays.
  devices.Video.erase(doubles.begin(), doubles.end());
  _devices = std::move(devices);
  SetHasOtherCamera(_devices.Video.size() > 1);

  // A camera that is still listed goes on undisturbed when other devices come or go.
  if (_device && Framework::Contains(_devices.Video, *_device)) return;
  onCameraLost(Res::Get("CameraCapture.NoCamera"));
  if (!_recorder && !_devices.Video.empty()) startCamera(0);
}

void CameraCapture::SwitchCamera() {
  if (_recorder || _devices.Video.empty()) return;
  // Without a camera, -1 + 1 starts at 0; with three, the last one gives (2 + 1) % 3 = 0.
  startCamera(((_device ? Framework::IndexOf(_devices.Video, *_device) : -1) + 1) % _devices.Video.size());
}

void CameraCapture::startCamera(std::size_t index) {
  onCameraLost({});
  _device = _devices.Video[index];
  _feed.emplace([this](const QImage& frame) {
    _starting.Stop();
    _frames.Show(frame);
    if (_recorder) _recorder->Add(frame);
  });
  const auto onFailure = [this](const QString& why) {
    ClassLogger().Error("The camera has failed: " + why);
    onCameraLost(Res::Format("CameraCapture.CannotStart", _device->Name));
  };
  _camera = Resolve<Platform::ILiveMedia>()->StartCamera(_device->Id, /*isMirrored=*/false, _feed->Sink(), onFailure);
  _starting.Start(longestStart, [onFailure] { onFailure("It shows nothing."); });
}

// What has been filmed so far is kept.
void CameraCapture::onCameraLost(const QString& message) {
  _starting.Stop();
  // The camera goes first, as its frames run into the feed.
  _camera = nullptr;
  _feed.reset();
  _frames.Show({});
  SetMessage(message);
  StopFilm();
}

void CameraCapture::TakePhoto() {
  _photo = _frames.Newest();
  ChoosePrimary();
}

void CameraCapture::StartFilm() {
  // The film takes its size from the newest frame, so there must be one. The recorder stays set
  // after StopFilm, which allows one film per dialog.
  if (_recorder || _frames.Newest().isNull()) return;
  _filmFile = newFile(".mp4");
  const QString microphone = _devices.Audio.empty() ? QString() : _devices.Audio.front().Id;
  _recorder.emplace(_filmFile, _frames.Newest().size(), microphone, [this](QString failure) {
    // Empty if the film is whole; the dialog ends either way, and CaptureFileAsync tells them
    // apart.
    _filmFailure = std::move(failure);
    ChooseSecondary();
  });
  _recorder->Add(_frames.Newest());
  SetIsRecording(true);
}

void CameraCapture::StopFilm() {
  if (_recorder) _recorder->Finish();
}

void CameraCapture::release() {
  _starting.Stop();
  _watching = _camera = nullptr;
  _feed.reset();
  _recorder.reset();
}

}  // namespace Ivra::UI
