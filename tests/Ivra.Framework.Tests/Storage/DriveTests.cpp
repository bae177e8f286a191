#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/Drives.h"
#include "Ivra.Framework/Storage/Zip/ZipWriter.h"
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

TEST(Drives, AFileOnASilentOneIsClosedWithoutWaiting) {
  const QTemporaryDir folder("/dev/shm/closed-XXXXXX");
  const FilePath path = FilePath(folder.path()) / "a.txt";
  Disk::WriteSafely(path, "there");
  const auto isOpen = [&] {
    const QFileInfoList open = QDir("/proc/self/fd").entryInfoList(QDir::Files | QDir::System);
    return std::ranges::any_of(open, [&](const QFileInfo& each) { return each.symLinkTarget() == path.ToString(); });
  };
  std::shared_ptr<ByteStream> stream = WaitFor(FileAt(path)->OpenStreamForReadAsync());
  EXPECT_EQ(WaitFor(ReadInBackground(stream, [](QIODevice& device) { return device.readAll(); })), "there");
  {
    const SilentDrive share;
    stream.reset();
    EXPECT_TRUE(isOpen()) << "home has closed it";
  }
  EXPECT_FALSE(isOpen());
}

TEST(Drives, WhatIsChangedOnASilentOneHoldsUpNobodyElse) {
  const TempFolder disk;
  std::vector<Task<>> late;
  std::optional<SilentDrive> share(std::in_place);
  const auto folder = FolderAt(share->Path());
  const auto onceDone = [](auto task) -> Task<> { co_await std::move(task); };
  const std::pair<const char*, std::function<Task<>(QString)>> changes[] = {
      {"written", [&](const QString& name) { return FileAt(folder->Path() / name)->WriteBytesAsync("there"); }},
      {"created", [&](const QString& name) { return onceDone(folder->CreateFileAsync(name)); }},
      {"a folder", [&](const QString& name) { return onceDone(folder->CreateFolderAsync(name, {})); }},
      {"copied", [&](const QString& name) { return onceDone(disk.File("a.txt")->CopyAsync(folder, name, {})); }},
      {"moved", [&](const QString& name) { return FileAt(disk.Write(name))->MoveAsync(folder, name, {}); }},
      {"packed", [&](const QString& name) { return ZipWriter().SaveAsync(FileAt(folder->Path() / name)); }},
  };
  disk.Write("a.txt", "here");
  for (const auto& [how, change] : changes) {
    for (int i = 0; i < QThread::idealThreadCount(); ++i) late.push_back(change(QString("%1 %2").arg(how).arg(i)));
    WaitFor(disk.File("a.txt")->WriteBytesAsync(how));
    EXPECT_EQ(disk.Read("a.txt"), how);
  }
  EXPECT_TRUE(std::ranges::none_of(late, &Task<>::IsDone));

  share.reset();
  for (const Task<>& each : late) EXPECT_TRUE(each.IsDone() && !each.Failure());
}

}  // namespace
}  // namespace Ivra::Testing
