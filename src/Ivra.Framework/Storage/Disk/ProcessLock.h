#pragma once
#include <QFile>

#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Framework::Disk {

/// Keeps everybody else on this computer from what a file stands for, also within this program, until its last copy is
/// gone. The system ends it with its process, however that dies, so none is ever stale.
class ProcessLock {
 public:
  /// Nothing while another holds it, or where the file can't be made. Where the disk knows no locks, everybody gets it:
  /// otherwise nobody could ever take what a crash has left. For the pool.
  static std::optional<ProcessLock> TryTake(const FilePath& file);

  /// Called in a new process, before it becomes another program: that program then holds the lock too.
  void Inherit() const;

 private:
  explicit ProcessLock(std::shared_ptr<const QFile> file) : _file(std::move(file)) {}

  std::shared_ptr<const QFile> _file;
};

}  // namespace Ivra::Framework::Disk
