#pragma once
#include <QTemporaryDir>
#include <future>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Storage/Disk/ChangeHook.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/ReadDisk.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {

/// A folder on another drive than the program's data, which answers as a share does that has fallen silent: whoever
/// reads or changes something there waits until this ends.
class SilentDrive {
 public:
  SilentDrive() {
    Disk::SetChangeHook([this](Disk::Change, const FilePath& path) {
      if (path.IsWithin(Path())) _answer.wait();
    });
    for (int i = 0; i < 2 * QThread::idealThreadCount(); ++i)
      Safe::Forget(ReadDisk(Path(), [answer = _answer] { answer.wait(); }));
  }
  ~SilentDrive() {
    _silence.set_value();
    Settle();
    Disk::SetChangeHook({});
  }

  FilePath Path() const { return FilePath(_folder.path()); }

 private:
  const QTemporaryDir _folder{"/dev/shm/silent-XXXXXX"};
  std::promise<void> _silence;
  const std::shared_future<void> _answer = _silence.get_future().share();
};

}  // namespace Ivra::Testing
