#include "Ivra.Platform/Live/Engine/SpeakerOutput.h"

#include <QMediaDevices>

namespace Ivra::Platform {

SpeakerOutput::SpeakerOutput(ILiveMedia::OnFailure onFailure) : _onFailure(std::move(onFailure)) {
  open(ReadOnly | Unbuffered);
}

void SpeakerOutput::Play(const Sound& sound) {
  if (sound.SampleRate != _format.sampleRate() || sound.Channels != _format.channelCount()) {
    _sink.reset();
    _waiting.clear();
    _format.setSampleFormat(QAudioFormat::Float);
    _format.setSampleRate(sound.SampleRate);
    _format.setChannelCount(sound.Channels);
    const QAudioDevice speakers = QMediaDevices::defaultAudioOutput();
    if (speakers.isNull()) return _onFailure("There are no speakers.");
    _sink = std::make_unique<SelfStopping<QAudioSink>>(speakers, _format);
    _sink->start(this);
    if (_sink->error() != QAudio::NoError) return _onFailure("The speakers cannot be opened.");
  }
  if (_waiting.size() + sound.Samples.size() <= bytesAvailable()) _waiting += sound.Samples;
}

qint64 SpeakerOutput::readData(char* data, qint64 size) {
  size -= size % _format.bytesPerFrame();
  const qint64 count = std::min<qint64>(size, _waiting.size());
  std::fill(std::copy_n(_waiting.constData(), count, data), data + size, 0);
  _waiting.remove(0, count);
  return size;
}

}  // namespace Ivra::Platform
