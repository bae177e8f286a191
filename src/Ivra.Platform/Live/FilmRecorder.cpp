#include "Ivra.Platform/Live/FilmRecorder.h"

namespace Ivra::Platform {

FilmRecorder::FilmRecorder(const FilePath& file, QSize size, const QString& microphoneId,
                           std::function<void(QString)> onEnded)
    : _size(size) {
  const auto words = [](const QString& text) { return text.split(' '); };
  QStringList arguments =
      words(QString("-y -v error -use_wallclock_as_timestamps 1 -f rawvideo -pix_fmt bgr0 -s %1x%2 -i -")
                .arg(size.width())
                .arg(size.height()));
  if (!microphoneId.isEmpty()) arguments << words("-f pulse -i") << microphoneId << "-shortest";
  // Where a film doesn't name its colours, players guess them from its size.
  arguments << words("-vf scale=trunc(iw/2)*2:trunc(ih/2)*2:out_color_matrix=bt709 -colorspace bt709 -r 30")
            << words("-c:v libx264 -preset veryfast -pix_fmt yuv420p -f mp4") << "file:" + file.ToString();

  const auto onFinished = [this, onEnded](int code, QProcess::ExitStatus status) {
    const bool isWhole = code == 0 && status == QProcess::NormalExit;  // Also if the sound has failed before.
    onEnded(isWhole ? QString() : "The encoder has stopped. " + QString::fromUtf8(_encoder->readAllStandardError()));
  };
  const auto onError = [this, onEnded](QProcess::ProcessError error) {
    if (error == QProcess::FailedToStart) onEnded("ffmpeg cannot be started: " + _encoder->errorString());
  };
  QObject::connect(_encoder, &QProcess::finished, &_listener, onFinished, Qt::QueuedConnection);
  QObject::connect(_encoder, &QProcess::errorOccurred, &_listener, onError, Qt::QueuedConnection);
  _encoder->start("ffmpeg", arguments);
}

// Deleting a running process would wait for it.
FilmRecorder::~FilmRecorder() {
  if (_encoder->state() == QProcess::NotRunning) {
    _encoder->deleteLater();
    return;
  }
  QObject::connect(_encoder, &QProcess::stateChanged, _encoder, [encoder = _encoder](QProcess::ProcessState state) {
    if (state == QProcess::NotRunning) encoder->deleteLater();
  });
  _encoder->kill();
}

void FilmRecorder::Add(const QImage& frame) {
  if (_isFinishing || frame.size() != _size || !_encoder->isWritable()) return;
  if (_encoder->bytesToWrite() > frame.sizeInBytes()) return;
  const QImage pixels = frame.convertToFormat(QImage::Format_RGB32);
  _encoder->write(reinterpret_cast<const char*>(pixels.constBits()), pixels.sizeInBytes());
}

void FilmRecorder::Finish() {
  _isFinishing = true;
  _encoder->closeWriteChannel();
}

}  // namespace Ivra::Platform
