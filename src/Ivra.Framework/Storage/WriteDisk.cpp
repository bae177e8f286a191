#include "Ivra.Framework/Storage/WriteDisk.h"

#include <deque>
#include <map>
#include <mutex>
#include <set>

#include "Ivra.Framework/Storage/Disk/Drives.h"

namespace Ivra::Framework {
namespace Internal {
namespace {

using Drives = std::set<quint64>;

constexpr int mostWriters = 8;  // Some may wait for others, as a zip does for what it packs.

struct Queue {
  std::deque<QRunnable*> Waiting;
  int Writers = 0;
};

/// On a thread of the pool, which starts another in its place. Where enough are at work already, they do this job too.
void writeInTurn(const Drives& drives, QRunnable* newest) {
  static std::mutex guard;
  static auto* const queues = new std::map<Drives, Queue>;  // Never destroyed: the last writer may outlive it.
  std::unique_lock lock(guard);
  Queue& queue = (*queues)[drives];
  queue.Waiting.push_back(newest);
  if (queue.Writers == mostWriters) return;

  ++queue.Writers;
  QThreadPool::globalInstance()->releaseThread();
  while (!queue.Waiting.empty()) {
    QRunnable* const job = queue.Waiting.front();
    queue.Waiting.pop_front();
    lock.unlock();
    job->run();
    delete job;
    lock.lock();
  }
  --queue.Writers;
  QThreadPool::globalInstance()->reserveThread();
}

}  // namespace

JobStarter WritersFor(QList<FilePath> places) {
  return [places = std::move(places)](QRunnable* job) {
    // Which drives they are tells the pool, as the way there may have links.
    QThreadPool::globalInstance()->start([places, job] {
      Drives others;
      for (const FilePath& place : places)
        if (!place.IsEmpty() && !place.IsResource()) others.insert(Disk::DriveOf(place));
      others.erase(Disk::OwnDrive());
      if (!others.empty()) return writeInTurn(others, job);
      job->run();
      delete job;
    });
  };
}

}  // namespace Internal

}  // namespace Ivra::Framework
