#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/Drives.h"
#include "Support/SilentDrive.h"
#include "Support/TempFolder.h"

namespace Ivra::Testing {
namespace {

TEST(Drives, AreToldApartAlsoThroughLinks) {
  const TempFolder disk;
  const auto link = [&](const QString& name, const QString& target) {
    QFile::link(target, (disk / name).ToString());
    return disk / name;
  };
  const struct {
    const char* Why;
    FilePath Path;
    bool IsOther;
  } cases[] = {
      {"our own", disk / "a.png", false},
      {"another", FilePath("/dev/shm/a.png"), true},
      {"only the same prefix", FilePath("/dev/shmoo"), false},
      {"a link there", link("there", "/dev/shm") / "a.png", true},
      {"a relative link there", link("up", QDir(disk.Path().ToString()).relativeFilePath("/dev/shm")), true},
      {"a link to a link", link("on", "there") / "a.png", true},
      {"a link back", link("back", disk.Path().ToString()) / "a.png", false},
      {"a link to itself", link("loop", "loop") / "a.png", false},
  };
  const quint64 other = Disk::DriveOf(FilePath("/dev/shm"));
  for (const auto& c : cases) EXPECT_EQ(Disk::DriveOf(c.Path) == other, c.IsOther) << c.Why;
}

TEST(Drives, OneThatFallsSilentHoldsUpNobodyElse) {
  const TempFolder disk;
  disk.Write("a.txt", "here");
  const SilentDrive share;
  const Task<QByteArray> late = FileAt(share.Path() / "a.txt")->ReadBytesAsync();
  EXPECT_EQ(WaitFor(disk.File("a.txt")->ReadBytesAsync()), "here");
  EXPECT_EQ(WaitFor(disk.Folder()->GetItemsAsync()).size(), 1);
  EXPECT_FALSE(WaitFor(FolderAt(FilePath("/proc/self"))->GetItemsAsync()).empty()) << "a third drive";
  EXPECT_FALSE(late.IsDone());
}

}  // namespace
}  // namespace Ivra::Testing
