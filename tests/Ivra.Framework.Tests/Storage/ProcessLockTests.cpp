#include "Ivra.Framework/Storage/Disk/ProcessLock.h"

#include <sys/file.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <QProcess>
#include <QScopeGuard>

#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Support/TempFolder.h"

namespace {
bool diskKnowsLocks = true;
}

/// Stands before the system's own, for all of this program.
extern "C" int flock(int descriptor, int operation) noexcept {
  if (diskKnowsLocks) return static_cast<int>(syscall(SYS_flock, descriptor, operation));
  errno = ENOLCK;
  return -1;
}

namespace Ivra::Testing {
namespace {

using Disk::ProcessLock;

TEST(ProcessLock, EndsWithTheLastThatHoldsItHoweverThatDies) {
  const TempFolder disk;
  const FilePath file = disk / "in-use";
  auto lock = ProcessLock::TryTake(file);
  ASSERT_TRUE(lock);
  EXPECT_FALSE(ProcessLock::TryTake(file)) << "within one program";

  QProcess heir, stranger;
  heir.setChildProcessModifier([&lock] { lock->Inherit(); });
  for (QProcess* process : {&heir, &stranger}) {
    process->start("sleep", {"600"});
    ASSERT_TRUE(process->waitForStarted());
  }
  lock.reset();
  EXPECT_FALSE(ProcessLock::TryTake(file)) << "another program has inherited it";
  heir.kill();
  heir.waitForFinished();
  EXPECT_TRUE(ProcessLock::TryTake(file)) << "the other child never had it";
  stranger.kill();
  stranger.waitForFinished();
}

TEST(ProcessLock, IsEverybodysWhereTheDiskKnowsNone) {
  const TempFolder disk;
  const QScopeGuard restore([] { diskKnowsLocks = true; });
  diskKnowsLocks = false;
  const auto left = ProcessLock::TryTake(disk / "in-use");
  EXPECT_TRUE(left);
  EXPECT_TRUE(ProcessLock::TryTake(disk / "in-use"));
}

}  // namespace
}  // namespace Ivra::Testing
