#pragma once
#include <QSemaphore>
#include <QTemporaryDir>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Storage/ReadDisk.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {

/// A folder on another drive than the program's data, which answers as a share does that has fallen silent: whoever
/// reads there waits until this ends.
class SilentDrive {
 public:
  SilentDrive() {
    for (int i = 0; i < _reads; ++i) Safe::Forget(ReadDisk(Path(), [this] { _answers.acquire(); }));
  }
  ~SilentDrive() {
    _answers.release(_reads);
    Settle();
  }

  FilePath Path() const { return FilePath(_folder.path()); }

 private:
  const QTemporaryDir _folder{"/dev/shm/silent-XXXXXX"};
  const int _reads = 2 * QThread::idealThreadCount();
  QSemaphore _answers;
};

}  // namespace Ivra::Testing
