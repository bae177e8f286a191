#pragma once
#include <QTemporaryDir>
#include <atomic>
#include <future>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Storage/Disk/ChangeHook.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/ReadDisk.h"
#include "Ivra.Framework/Storage/WriteDisk.h"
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
    // Copies from there change nothing there, so no hook holds them: they wait behind others that write.
    const auto wait = [answer = _answer] { answer.wait(); };
    for (int i = 0; i < 8 + 2 * QThread::idealThreadCount(); ++i) {
      Safe::Forget(ReadDisk(Path(), wait));
      Safe::Forget(WriteDisk({Path()}, wait));
    }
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

/// Holds up the changes to a disk for which `isHeld` is true, as a share does that falls silent just then.
class SilentMoment {
 public:
  explicit SilentMoment(std::function<bool(Disk::Change, const FilePath&)> isHeld) {
    Disk::SetChangeHook([this, isHeld](Disk::Change change, const FilePath& path) {
      if (!isHeld(change, path)) return;
      _isReached = true;
      _isSilent.wait(true);
    });
  }
  SilentMoment(const SilentMoment&) = delete;
  ~SilentMoment() { End(); }

  void WaitUntilReached() const {
    WaitUntil([this] { return _isReached.load(); });
  }
  /// Returns once all that has waited is done.
  void End() {
    _isSilent = false;
    _isSilent.notify_all();
    Settle();
    Disk::SetChangeHook({});
  }

 private:
  std::atomic_bool _isReached = false;
  std::atomic_bool _isSilent = true;
};

}  // namespace Ivra::Testing
