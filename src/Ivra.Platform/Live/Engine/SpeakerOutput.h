#pragma once
#include <QAudioSink>

#include "Ivra.Platform/Live/ILiveMedia.h"

namespace Ivra::Platform {

/// The default speakers, in the format of the sound that comes. They play silence while none does.
class SpeakerOutput final : public QIODevice {
 public:
  explicit SpeakerOutput(ILiveMedia::OnFailure onFailure);
  ~SpeakerOutput() override { endSink(); }

  void Play(const Sound& sound);

  bool isSequential() const override { return true; }
  qint64 bytesAvailable() const override { return _format.bytesForDuration(1'000'000); }

 private:
  qint64 readData(char* data, qint64 size) override;
  qint64 writeData(const char*, qint64) override { return -1; }
  void endSink();

  ILiveMedia::OnFailure _onFailure;
  QAudioFormat _format;
  QByteArray _waiting;
  std::unique_ptr<QAudioSink> _sink;
};

}  // namespace Ivra::Platform
