#include "Ivra.Framework/Storage/Disk/ProcessLock.h"

#include <fcntl.h>
#include <sys/file.h>

namespace Ivra::Framework::Disk {

std::optional<ProcessLock> ProcessLock::TryTake(const FilePath& file) {
  const auto opened = std::make_shared<QFile>(file.ToString());
  if (!opened->open(QFile::ReadWrite)) return std::nullopt;
  if (flock(opened->handle(), LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) return std::nullopt;
  return ProcessLock(opened);
}

void ProcessLock::Inherit() const { fcntl(_file->handle(), F_SETFD, 0); }

}  // namespace Ivra::Framework::Disk
