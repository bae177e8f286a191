#include "Ivra.Framework/Storage/ReadDisk.h"

#include <map>
#include <mutex>

#include "Ivra.Framework/Storage/Disk/Drives.h"

namespace Ivra::Framework::Internal {
namespace {

QThreadPool& threadsOf(quint64 drive) {
  static std::mutex guard;
  static auto* const drives = new std::map<quint64, QThreadPool>;  // Never destroyed, which would wait for them.
  const std::scoped_lock lock(guard);
  return (*drives)[drive];
}

}  // namespace

JobStarter ThreadsFor(FilePath place) {
  if (place.IsEmpty() || place.IsResource()) return {};
  return [place = std::move(place)](QRunnable* job) {
    // Which drive it is tells the pool, as the way there may have links.
    QThreadPool::globalInstance()->start([place, job] {
      const quint64 drive = Disk::DriveOf(place);
      if (drive != Disk::OwnDrive()) return threadsOf(drive).start(job);
      job->run();
      delete job;
    });
  };
}

}  // namespace Ivra::Framework::Internal
