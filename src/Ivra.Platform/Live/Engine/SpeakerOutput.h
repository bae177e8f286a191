#pragma once
#include <QAudioSink>

#include "Ivra.Platform/Live/ILiveMedia.h"

namespace Ivra::Platform {

/// A QAudioSource or QAudioSink that stops before it is deleted. One that still runs would ask the sound server once
/// more while it is deleted, and end the program.
template <class Device>
struct SelfStopping final : Device {
  using Device::Device;
  ~SelfStopping() override { Device::stop(); }
};

/// The default speakers, in the format of the sound that comes. They play silence while none does.
class SpeakerOutput final : public QIODevice {
 public:
  explicit SpeakerOutput(ILiveMedia::OnFailure onFailure);
  ~SpeakerOutput() override { _sink.reset(); }

  void Play(const Sound& sound);

  bool isSequential() const override { return true; }
  qint64 bytesAvailable() const override { return _format.bytesForDuration(1'000'000); }

 private:
  qint64 readData(char* data, qint64 size) override;
  qint64 writeData(const char*, qint64) override { return -1; }

  ILiveMedia::OnFailure _onFailure;
  QAudioFormat _format;
  QByteArray _waiting;
  std::unique_ptr<SelfStopping<QAudioSink>> _sink;
};

}  // namespace Ivra::Platform
