#pragma once
#include <QImage>
#include <QProcess>
#include <functional>

#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Platform {

/// Encodes live frames as an MP4 file, in a process of its own. Destroying it abandons the film.
class FilmRecorder {
 public:
  /// `microphoneId` may be empty. `onEnded` comes once, from the event loop, with the reason if the film is no good.
  FilmRecorder(const FilePath& file, QSize size, const QString& microphoneId,
               std::function<void(QString failure)> onEnded);
  FilmRecorder(const FilmRecorder&) = delete;
  ~FilmRecorder();

  /// Each frame is timed by its coming. Those that the encoder has no time for are left out.
  void Add(const QImage& frame);
  void Finish();

 private:
  const QSize _size;
  QProcess* const _encoder = new QProcess;
  bool _isFinishing = false;
  QObject _listener;
};

}  // namespace Ivra::Platform
