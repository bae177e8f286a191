#include "Ivra.Framework/Storage/Disk/Unfinished.h"

#include <fcntl.h>
#include <linux/magic.h>
#include <sys/file.h>
#include <sys/vfs.h>
#include <unistd.h>

#include <QRegularExpression>
#include <QScopeGuard>
#include <ctime>

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/Disk/Internal/System.h"

namespace Ivra::Framework::Disk {
namespace {

constexpr Logger logger{"Disk"};

/// Where another computer may be writing, whose locks are not seen here.
bool isShare(int descriptor) {
  struct statfs drive{};
  if (fstatfs(descriptor, &drive) != 0) return true;
  constexpr std::array<unsigned, 5> shares{NFS_SUPER_MAGIC, SMB_SUPER_MAGIC, CIFS_SUPER_MAGIC, SMB2_SUPER_MAGIC,
                                           FUSE_SUPER_MAGIC};
  return std::ranges::count(shares, static_cast<unsigned>(drive.f_type)) > 0;
}

void sweepOne(const FilePath& path) {
  const int descriptor = open(Native(path).constData(), O_RDONLY | O_CLOEXEC | O_NONBLOCK | O_NOFOLLOW);
  if (descriptor < 0) return;
  const auto closing = qScopeGuard([descriptor] { close(descriptor); });
  constexpr time_t day = 24 * 60 * 60;
  struct stat facts{};
  if (fstat(descriptor, &facts) != 0 || (isShare(descriptor) && std::time(nullptr) - facts.st_ctime < day)) return;
  if (flock(descriptor, LOCK_EX | LOCK_NB) != 0) return;
  logger.Info("Delete what was left half written: " + path.ToString());
  Delete(path);
}

}  // namespace

UnfinishedFolder::UnfinishedFolder(const FilePath& parent)
    : _path(ScratchPathIn(parent)), _lock(CreateScratchFolder(_path)) {}

UnfinishedFolder::~UnfinishedFolder() {
  try {
    if (!_path.IsEmpty()) Delete(_path);
  } catch (const std::exception&) {
    logger.Warn("Could not clear away " + _path.ToString(), std::current_exception());
  }
  if (_lock >= 0) close(_lock);
}

FilePath UnfinishedFolder::Finish(const FilePath& wanted) {
  for (;;) {
    const FilePath free = UniquePath(wanted, /*isFolder=*/true);
    try {
      Move(_path, free, IfTaken::Fail);
    } catch (const AlreadyExistsException&) {
      continue;
    }
    _path = {};
    Flush(free.Parent());
    return free;
  }
}

void SweepUnfinished(const FilePath& folder) {
  static const QRegularExpression ourNames('^' + QRegularExpression::escape(ScratchPrefix) + "[0-9a-f]{12}$");
  try {
    if (folder.IsResource() || !Exists(folder)) return;
    for (const QByteArray& name : RawNames(folder))
      if (ourNames.match(QString::fromUtf8(name)).hasMatch()) sweepOne(folder.Child(QString::fromUtf8(name)));
  } catch (const std::exception&) {
    logger.Warn("Could not clear away what was left half written", std::current_exception());
  }
}

}  // namespace Ivra::Framework::Disk
