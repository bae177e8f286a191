#include <QAudioSource>
#include <QCamera>
#include <QCoreApplication>
#include <QMediaCaptureSession>
#include <QMediaDevices>
#include <QPointer>
#include <QThread>
#include <QTimer>
#include <QVideoSink>

#include "Ivra.Platform/Live/Engine/CameraNames.h"
#include "Ivra.Platform/Live/Engine/CameraPort.h"
#include "Ivra.Platform/Live/Engine/FrameImage.h"
#include "Ivra.Platform/Live/Engine/SpeakerOutput.h"
#include "Ivra.Platform/Live/ILiveMedia.h"

namespace Ivra::Platform {
namespace {

using OnFailure = ILiveMedia::OnFailure;

/// Gives a function for any thread that calls `callback` on the main thread, if the handle still lives by then.
template <class Value>
std::function<void(Value)> Homeward(std::weak_ptr<void> handle, std::function<void(Value)> callback) {
  return [=](Value value) {
    const auto deliver = [=] {
      if (!handle.expired()) callback(value);
    };
    QMetaObject::invokeMethod(qApp, deliver, Qt::QueuedConnection);
  };
}

/// Cameras go by their names. Of several entries the last is the one that was plugged in last, and is there.
QCameraDevice FindCamera(const QString& name) {
  const QList<QCameraDevice> cameras = QMediaDevices::videoInputs();
  const auto found = std::find_if(cameras.rbegin(), cameras.rend(),
                                  [&](const QCameraDevice& camera) { return camera.description() == name; });
  return found == cameras.rend() ? QCameraDevice() : *found;
}

QAudioDevice FindMicrophone(const QString& id) {
  const QList<QAudioDevice> microphones = QMediaDevices::audioInputs();
  const auto found = std::ranges::find(microphones, id.toUtf8(), &QAudioDevice::id);
  return found == microphones.end() ? QAudioDevice() : *found;
}

/// Tells of the devices that are there, and again whenever that has changed.
class DeviceWatch final : public QObject {
 public:
  DeviceWatch(QObject* owner, std::function<void(CaptureDevices)> tell) : QObject(owner), _tell(std::move(tell)) {
    // Queued: Qt announces a change while it holds the lock of its list.
    connect(&_devices, &QMediaDevices::videoInputsChanged, this, &DeviceWatch::look, Qt::QueuedConnection);
    _again.callOnTimeout(this, &DeviceWatch::look);  // Qt 6.4 never announces microphones.
    _again.start(std::chrono::seconds(2));
    look();
  }

 private:
  void look() {
    CaptureDevices devices = list();
    if (_told == devices) return;
    _told = devices;
    _tell(std::move(devices));
  }
  CaptureDevices list() const;

  const std::function<void(CaptureDevices)> _tell;
  std::optional<CaptureDevices> _told;
  QMediaDevices _devices;
  CameraNames _cameras;
  QTimer _again;
};

CaptureDevices DeviceWatch::list() const {
  CaptureDevices devices;
  for (const QString& name : _cameras.Present()) {
    const QCameraDevice camera = FindCamera(name);
    if (camera.isNull()) continue;  // Qt will hear of it in a moment.
    DeviceInformation& device = devices.Video.emplace_back(name, name);
    if (camera.position() != QCameraDevice::UnspecifiedPosition)
      device.EnclosureLocation = camera.position() == QCameraDevice::FrontFace ? Panel::Front : Panel::Back;
    else if (HasFixedPort(name))
      device.EnclosureLocation = Panel::Unknown;
  }
  QList<QAudioDevice> microphones = QMediaDevices::audioInputs();
  std::ranges::partition(microphones, &QAudioDevice::isDefault);
  for (const QAudioDevice& microphone : microphones)
    devices.Audio.emplace_back(QString::fromUtf8(microphone.id()), microphone.description());
  return devices;
}

// These two run on the media thread. What they make are children of the owner, and end with it.

void RunCamera(QObject* owner, const QString& id, bool isMirrored, const FrameSink& frames, const OnFailure& fail) {
  const QCameraDevice device = FindCamera(id);
  if (device.isNull()) return fail("The camera is gone.");  // Qt would make up a picture.

  auto* session = new QMediaCaptureSession(owner);
  auto* camera = new QCamera(device, owner);
  auto* sink = new QVideoSink(owner);
  QObject::connect(camera, &QCamera::errorOccurred, owner, [fail](QCamera::Error, const QString& why) { fail(why); });
  // Frames may be announced more quickly than they are converted: only the sink's current one counts.
  const auto convert = [=, last = QVideoFrame()]() mutable {
    if (sink->videoFrame() == last) return;
    last = sink->videoFrame();
    frames(ImageOf(last).mirrored(isMirrored, false));
  };
  QObject::connect(sink, &QVideoSink::videoFrameChanged, owner, convert, Qt::QueuedConnection);
  // In this order: a sink that joins a running camera may find its pipeline between two states, and leave it paused.
  session->setVideoSink(sink);
  session->setCamera(camera);
  camera->start();
}

void RunMicrophone(QObject* owner, const QString& id, const OnFailure& fail) {
  const QAudioDevice device = FindMicrophone(id);
  if (device.isNull()) return fail("The microphone is gone.");
  QAudioFormat format = device.preferredFormat();
  format.setSampleFormat(QAudioFormat::Float);

  auto* microphone = new SelfStopping<QAudioSource>(device, format, owner);
  auto* speakers = new SpeakerOutput(fail);
  speakers->setParent(owner);
  QIODevice* input = microphone->start();
  if (!input) return fail("The microphone cannot be opened.");
  QObject::connect(input, &QIODevice::readyRead, speakers,
                   [=] { speakers->Play({format.sampleRate(), format.channelCount(), input->readAll()}); });
  QObject::connect(microphone, &QAudioSource::stateChanged, speakers, [=](QAudio::State state) {
    if (state == QAudio::StoppedState && microphone->error() != QAudio::NoError) fail("The microphone has stopped.");
  });
}

class QtLiveMedia final : public ILiveMedia, public std::enable_shared_from_this<QtLiveMedia> {
 public:
  QtLiveMedia() {
    _thread.setObjectName("Live media");
    _door.moveToThread(&_thread);
  }

  ~QtLiveMedia() override {
    if (!_thread.isRunning()) return;
    post([this] { _thread.quit(); });
    _thread.wait();
  }

  Running WatchDevices(std::function<void(CaptureDevices)> onDevices) override {
    const auto [handle, owner] = newOwner();
    post([owner, tell = Homeward(handle, onDevices)] { new DeviceWatch(owner, tell); });
    return handle;
  }

  Running StartCamera(const QString& id, bool isMirrored, FrameSink frames, OnFailure onFailure) override {
    const auto [handle, owner] = newOwner();
    post([=, fail = Homeward(handle, onFailure)] { RunCamera(owner, id, isMirrored, frames, fail); });
    return handle;
  }

  Running StartMicrophone(const QString& id, OnFailure onFailure) override {
    const auto [handle, owner] = newOwner();
    post([=, fail = Homeward(handle, onFailure)] { RunMicrophone(owner, id, fail); });
    return handle;
  }

  Speakers OpenSpeakers(OnFailure onFailure) override {
    const auto [handle, owner] = newOwner();
    const auto output = std::make_shared<QPointer<SpeakerOutput>>();  // Looked at on the media thread only.
    post([=, fail = Homeward(handle, onFailure)] {
      *output = new SpeakerOutput(fail);
      (*output)->setParent(owner);
    });
    const auto play = [self = shared_from_this(), output](Sound sound) {
      QMetaObject::invokeMethod(&self->_door, [output, sound] {
        if (*output) (*output)->Play(sound);
      });
    };
    return {handle, play};
  }

 private:
  void post(std::function<void()> work) {
    if (!_thread.isRunning()) _thread.start();
    QMetaObject::invokeMethod(&_door, std::move(work), Qt::QueuedConnection);
  }

  /// An object of the media thread, and the handle whose end deletes it there.
  std::pair<Running, QObject*> newOwner() {
    auto* owner = new QObject;
    owner->moveToThread(&_thread);
    // A deleter lives as long as weak handles do, which the media thread holds: it must not end that thread from there.
    const auto release = [self = shared_from_this()](QObject* gone) mutable {
      std::exchange(self, nullptr)->post([gone] { delete gone; });
    };
    return {Running(owner, release), owner};
  }

  QThread _thread;
  QObject _door;
};

const LiveMediaEngine engine{[]() -> std::shared_ptr<ILiveMedia> { return std::make_shared<QtLiveMedia>(); }};

}  // namespace

extern "C" const LiveMediaEngine* const IvraEngine = &engine;

}  // namespace Ivra::Platform
