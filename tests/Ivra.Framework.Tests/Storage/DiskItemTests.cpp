#include <QScopeGuard>
#include <QSemaphore>
#include <QThreadPool>
#include <atomic>
#include <fstream>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Framework/Storage/Disk/ChangeHook.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/OpenFile.h"
#include "Ivra.Framework/Storage/Disk/Unfinished.h"
#include "Ivra.Framework/Storage/Items/IvraCacheFolder.h"
#include "Ivra.Framework/Storage/Items/IvraVirtualFolder.h"
#include "Ivra.Framework/Storage/StorageItemExtensions.h"
#include "Support/LogRecorder.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

using enum IvraItemImplementation;
using Naming = NameCollisionOption;
using Creating = CreationCollisionOption;

template <class Items>
QStringList namesOf(const Items& items) {
  QStringList names;
  for (const auto& item : items) names.append(item->Name());
  return names;
}

/// Makes what `TempFolder::Tree` describes.
void plant(const TempFolder& disk, const QStringList& tree) {
  for (const QString& line : tree)
    line.endsWith('/') ? disk.MakeFolder(line) : disk.Write(line.section('=', 0, 0), line.section('=', 1).toUtf8());
}

void link(const TempFolder& disk, const QString& name, const QString& target) {
  ASSERT_TRUE(QFile::link((disk / target).ToString(), (disk / name).ToString()));
}

struct Sink : IIOProgressInfo {
  std::function<void(const QString&)> OnFile;
  void OnStoreItemOperation(const std::shared_ptr<IIvraStoreItem>& item) override { OnFile(item->Name()); }
};

/// What holds for the user's documents and for the application's own data alike.
class DiskItems : public testing::TestWithParam<IvraItemImplementation> {
 protected:
  auto file(const QString& path) const { return FileAt(*disk / path, GetParam()); }
  auto folder(const QString& path = {}) const { return FolderAt(*disk / path, GetParam()); }
  void startWith(const QStringList& tree) { plant(disk.emplace(), tree); }

  std::optional<TempFolder> disk{std::in_place};
};
INSTANTIATE_TEST_SUITE_P(, DiskItems, testing::Values(Brokered, Unbrokered),
                         [](const auto& row) { return row.param == Brokered ? "Brokered" : "Unbrokered"; });

TEST_P(DiskItems, ListSortedAndFindInAnyLetterCaseButNeverOutside) {
  startWith({"secret=s", "in/b.txt=lower", "in/B.TXT=upper", "in/a.txt=", "in/Img/Photo.JPG=p", "in/.hidden="});
  const auto in = folder("in");
  EXPECT_EQ(namesOf(WaitFor(in->GetItemsAsync())), QStringList({".hidden", "a.txt", "B.TXT", "b.txt", "Img"}));
  EXPECT_EQ(namesOf(WaitFor(in->GetFoldersAsync())), QStringList({"Img"}));
  EXPECT_EQ(WaitFor(WaitFor(in->GetFileAsync("b.txt"))->ReadTextAsync()), "lower");
  EXPECT_EQ(WaitFor(in->GetFileAsync("img\\photo.jpg"))->Path(), *disk / "in/Img/Photo.JPG");
  EXPECT_FALSE(WaitFor(in->FileExistsAsync("Img")));
  EXPECT_THROW(WaitFor(in->GetFolderAsync("a.txt")), FileNotFoundException);

  for (const QString& name : QStringList{"../secret", "..\\secret", (*disk / "secret").ToString(), "..", "...", ""}) {
    EXPECT_EQ(WaitFor(in->TryGetItemAsync(name)), nullptr) << name;
    EXPECT_THROW(WaitFor(in->CreateFileAsync(name, Creating::ReplaceExisting)), ArgumentException) << name;
    EXPECT_THROW(WaitFor(in->CreateFolderAsync(name, Creating::ReplaceExisting)), ArgumentException) << name;
    EXPECT_THROW(WaitFor(file("in/a.txt")->RenameAsync(name, Naming::ReplaceExisting)), ArgumentException) << name;
  }
  EXPECT_EQ(disk->Read("secret"), "s");
}

TEST_P(DiskItems, ChangeTheDiskAsAskedOrNotAtAll) {
  const QStringList before{"A/B/y=2", "A/x=1", "d/A/old=3", "d/A/x=4", "d/F.TXT=5", "d/e\u0301=7", "f.txt=6"};
  const auto replace = Naming::ReplaceExisting;
  const auto drop = [](auto task) { return InvokeAsync([task]() -> Task<> { co_await task; }); };
  const struct {
    const char* Why;
    std::function<Task<>()> Act;
    std::optional<QStringList> Gone = {}, Come = {};  // Without them it must fail.
  } cases[] = {
      {"a file renamed onto itself", [&] { return file("f.txt")->RenameAsync("f.txt", replace); }, QStringList(),
       QStringList()},
      {"into another letter case",
       [&] { return file("f.txt")->RenameAsync("F.txt", replace); },
       {{"f.txt=6"}},
       {{"F.txt=6"}}},
      {"a folder moved onto itself", [&] { return folder("A")->MoveAsync(folder(), "A", replace); }, QStringList(),
       QStringList()},
      {"a file copied onto itself", [&] { return drop(file("f.txt")->CopyAsync(folder(), "F.txt", replace)); }},
      {"a folder copied onto itself",
       [&] { return drop(folder("A")->CopyAsync(folder(), Creating::ReplaceExisting)); }},
      {"a folder copied into itself",
       [&] { return drop(folder("A")->CopyAsync(folder("A/B"), Creating::OpenIfExists)); }},
      {"a folder moved into itself", [&] { return folder("A")->MoveAsync(folder("A/B")); }},
      {"a folder over the one that holds it", [&] { return folder("A/B")->MoveAsync(folder(), "A", replace); }},
      {"a file over a folder", [&] { return file("f.txt")->RenameAsync("A", replace); }},
      {"a name taken in another case", [&] { return file("f.txt")->MoveAsync(folder("d")); }},
      {"a folder moved off the disk", [&] { return folder("A")->MoveAsync(IvraVirtualFolder::Create({}, "v")); }},
      {"a file moved where it can't be copied",
       [&] { return file("f.txt")->MoveAsync(IvraVirtualFolder::Create({}, "v")); }},
      {"a copy that finds its name taken",
       [&] { return drop(folder("A")->CopyAsync(folder("d"), Creating::FailIfExists)); }},
      {"a replacing move",
       [&] { return file("f.txt")->MoveAsync(folder("d"), "f.txt", replace); },
       {{"f.txt=6", "d/F.TXT=5"}},
       {{"d/f.txt=6"}}},
      {"a replacing copy beside a name whose accents are stored otherwise",
       [&] { return drop(file("f.txt")->CopyAsync(folder("d"), "\u00E9", replace)); },
       QStringList(),
       {{"d/\u00E9=6"}}},
      {"a numbered copy",
       [&] { return drop(file("f.txt")->CopyAsync(folder("d"), "f.txt", Naming::GenerateUniqueName)); },
       QStringList(),
       {{"d/f (1).txt=6"}}},
      {"a replacing folder copy",
       [&] { return drop(folder("A")->CopyAsync(folder("d"), Creating::ReplaceExisting)); },
       {{"d/A/old=3", "d/A/x=4"}},
       {{"d/A/B/y=2", "d/A/x=1"}}},
      {"a merging folder copy",
       [&] { return drop(folder("A")->CopyAsync(folder("d"), Creating::OpenIfExists)); },
       {{"d/A/x=4"}},
       {{"d/A/B/y=2", "d/A/x=1"}}},
      {"a numbered folder move",
       [&] { return folder("A")->MoveAsync(folder("d"), "A", Naming::GenerateUniqueName); },
       {{"A/B/y=2", "A/x=1"}},
       {{"d/A (1)/B/y=2", "d/A (1)/x=1"}}},
      {"a replacing folder move",
       [&] { return folder("A")->MoveAsync(folder("d"), "A", replace); },
       {{"A/B/y=2", "A/x=1", "d/A/old=3", "d/A/x=4"}},
       {{"d/A/B/y=2", "d/A/x=1"}}},
      {"a file created twice", [&] { return drop(folder()->CreateFileAsync("F.txt")); }},
      {"a file opened", [&] { return drop(folder()->CreateFileAsync("F.txt", Creating::OpenIfExists)); }, QStringList(),
       QStringList()},
      {"a file created anew",
       [&] { return drop(folder()->CreateFileAsync("f.txt", Creating::ReplaceExisting)); },
       {{"f.txt=6"}},
       {{"f.txt="}}},
      {"a folder created anew",
       [&] { return drop(folder()->CreateFolderAsync("A", Creating::ReplaceExisting)); },
       {{"A/B/y=2", "A/x=1"}},
       {{"A/"}}},
      {"a folder emptied",
       [&] { return folder("A")->DeleteContentsAsync(StorageDeleteOption::PermanentDelete); },
       {{"A/B/y=2", "A/x=1"}},
       {{"A/"}}},
      {"a fast deletion", [&] { return folder("A")->FastDeleteAsync(); }, {{"A/B/y=2", "A/x=1"}}, QStringList()},
      {"a folder that is gone already", [&] { return folder("none")->DeleteAsync(); }, QStringList(), QStringList()},
      {"a file that is gone already", [&] { return file("none")->DeleteAsync(); }, QStringList(), QStringList()},
  };
  for (const auto& c : cases) {
    startWith(before);
    const std::exception_ptr failure = WaitFor(FailureOf(c.Act()));
    Settle();
    EXPECT_EQ(!failure, c.Gone.has_value()) << c.Why << ": " << MessageOf(failure);
    QStringList expected = before + c.Come.value_or(QStringList());
    for (const QString& line : c.Gone.value_or(QStringList())) expected.removeOne(line);
    EXPECT_THAT(disk->Tree(), testing::UnorderedElementsAreArray(expected)) << c.Why;
  }
}

TEST_P(DiskItems, KeepTheOldWholeUntilTheNewIsWhereverTheProgramDies) {
  const struct {
    const char* Why;
    std::function<Task<>()> Act;
    QStringList After;
  } cases[] = {
      {"writing", [&] { return file("d/f")->WriteBytesAsync("new"); }, {"A/old=3", "A/x=4", "f=new"}},
      {"copying a file",
       [&]() -> Task<> { co_await file("f")->CopyAsync(folder("d"), "f", Naming::ReplaceExisting); },
       {"A/old=3", "A/x=4", "f=6"}},
      {"copying a folder",
       [&]() -> Task<> { co_await folder("A")->CopyAsync(folder("d"), Creating::ReplaceExisting); },
       {"A/B/y=2", "A/x=1", "f=5"}},
      {"moving a folder",
       [&] { return folder("A")->MoveAsync(folder("d"), "A", Naming::ReplaceExisting); },
       {"A/B/y=2", "A/x=1", "f=5"}},
  };
  const LogRecorder quiet;
  for (const auto& c : cases)
    for (int steps = 0;; ++steps) {
      startWith({"A/B/y=2", "A/x=1", "d/A/old=3", "d/A/x=4", "d/f=5", "f=6"});
      std::atomic<int> left = steps;
      Disk::SetChangeHook([&](Disk::Change, const FilePath&) {
        if (--left < 0) throw IOException("dead");
      });
      const bool hasFailed = WaitFor(FailureOf(c.Act())) != nullptr;
      Disk::SetChangeHook({});

      QStringList found;
      for (const Disk::Entry& entry : Disk::ListDeep(*disk / "d"))
        if (!entry.IsFolder)
          found.append(*entry.Path.RelativeTo(*disk / "d") + "=" + QString::fromUtf8(Disk::ReadAll(entry.Path)));
      EXPECT_EQ(found, hasFailed ? QStringList({"A/old=3", "A/x=4", "f=5"}) : c.After) << c.Why << " at " << steps;
      EXPECT_TRUE(!hasFailed || disk->Has("A/B/y")) << c.Why;
      if (left >= 0) {
        EXPECT_GT(steps, 0) << c.Why;
        break;
      }
    }
}

TEST_P(DiskItems, FollowTheirMoveSoThatALaterRenameSparesStrangers) {
  startWith({"a.txt=mine", "b.MD=stranger", "d/"});
  const auto moved = WaitFor(folder()->GetFileAsync("a.txt"));
  const auto destination = folder("d");
  WaitFor(moved->MoveAsync(destination));
  WaitFor(moved->RenameAsync("b.MD", Naming::ReplaceExisting));
  EXPECT_EQ(WaitFor(moved->GetParentFolderAsync()), destination);
  EXPECT_EQ(moved->FileType(), ".md");
  EXPECT_TRUE(moved->SupportFormat("..Md"));
  EXPECT_EQ(disk->Tree(), QStringList({"b.MD=stranger", "d/b.MD=mine"}));

  WaitFor(destination->RenameAsync("e"));
  dynamic_cast<IRefreshableIvraStoreItem&>(*moved).OnParentModified(destination);
  EXPECT_EQ(WaitFor(moved->ReadTextAsync()), "mine");
}

TEST_P(DiskItems, TellOfEachFileAtHomeAndLeaveNothingOfACancelledCopy) {
  startWith({"A/B/y=2", "A/x=1", "d/"});
  std::stop_source stop;
  QStringList heard;
  const auto sink = std::make_shared<Sink>();
  sink->OnFile = [&](const QString& name) {
    heard.append(Framework::IsHomeThread() ? name : "away from home");
    if (name == "x") stop.request_stop();
  };
  EXPECT_THROW(WaitFor(folder("A")->CopyAsync(folder("d"), Creating::FailIfExists, sink, stop.get_token())),
               OperationCanceledException);
  EXPECT_EQ(heard, QStringList({"y", "x"}));
  sink->OnFile = [](const QString&) { throw TimeoutException("no"); };
  EXPECT_THROW(WaitFor(folder("A")->CopyAsync(folder("d"), Creating::FailIfExists, sink)), TimeoutException);
  EXPECT_EQ(disk->Tree(), QStringList({"A/B/y=2", "A/x=1", "d/"}));
}

TEST_P(DiskItems, FailWhereADeletedFolderIsStillThere) {
  startWith({"A/"});
  const QScopeGuard unhook([] { Disk::SetChangeHook({}); });
  Disk::SetChangeHook([](Disk::Change, const FilePath&) { throw UnauthorizedAccessException("no"); });
  EXPECT_THROW(WaitFor(folder("A")->DeleteAsync()), UnauthorizedAccessException);
}

TEST_P(DiskItems, KeepTheLastOfSeveralWrites) {
  std::vector<Task<>> writes{file("f")->WriteBytesAsync(QByteArray(8 << 20, 'x'))};
  writes.push_back(file("f")->WriteBytesAsync("last"));
  WaitFor(WhenAll(writes));
  EXPECT_EQ(disk->Read("f").left(9), "last");
}

TEST(BrokeredAndUnbrokered, DifferInTheirRules) {
  const struct {
    IvraItemImplementation Kind;
    QByteArray Overwritten, Text;
    QString NumberedFile;
    bool Replaces, IsEqualByPath, SeesGrowth, FindsParent, MindsExistingFolder, DeletesContentUnasked;
  } cases[] = {{Brokered, "abc3456789", "abc", "f (1).txt", true, true, true, true, true, true},
               {Unbrokered, "abc",
                "\xEF\xBB\xBF"
                "abc",
                "f(1).txt", false, false, false, false, false, false}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.NumberedFile.toStdString());
    const TempFolder disk;
    plant(disk, {"f.txt=0123456789", "d/f.txt=other"});
    const auto file = FileAt(disk / "f.txt", c.Kind);
    const auto top = FolderAt(disk.Path(), c.Kind);
    const auto sub = WaitFor(top->GetFolderAsync("d"));
    const auto works = [](auto task) { return !WaitFor(FailureOf(task)); };

    WaitFor(WaitFor(file->OpenStreamForWriteAsync())->WriteAsync("abc"));
    EXPECT_EQ(disk.Read("f.txt"), c.Overwritten);
    WaitFor(file->WriteTextAsync("abc"));
    EXPECT_EQ(disk.Read("f.txt"), c.Text);
    EXPECT_EQ(WaitFor(file->ReadTextAsync()), "abc");

    EXPECT_EQ(WaitFor(file->GetBasicPropertiesAsync()).Size, c.Text.size());
    disk.Write("f.txt", "much longer");
    EXPECT_EQ(WaitFor(file->GetBasicPropertiesAsync()).Size == 11, c.SeesGrowth);
    EXPECT_TRUE(WaitFor(dynamic_cast<IRefreshableIvraStoreItem&>(*file).RefreshAsync()));
    EXPECT_EQ(WaitFor(file->GetBasicPropertiesAsync()).Size, 11);

    EXPECT_EQ(WaitFor(top->CreateFileAsync("f.txt", Creating::GenerateUniqueName))->Name(), c.NumberedFile);
    EXPECT_EQ(works(file->CopyAsync(sub)), c.Replaces);
    EXPECT_EQ(file->Equals(*FileAt(file->Path(), c.Kind)), c.IsEqualByPath);
    EXPECT_EQ(WaitFor(file->GetParentFolderAsync()) != nullptr, c.FindsParent);
    EXPECT_EQ(!works(top->CreateFolderAsync("d", Creating::FailIfExists)), c.MindsExistingFolder);
    EXPECT_EQ(works(sub->DeleteAsync(StorageDeleteOption::PermanentDelete, false)), c.DeletesContentUnasked);
    WaitFor(file->DeleteAsync());
    EXPECT_FALSE(WaitFor(dynamic_cast<IRefreshableIvraStoreItem&>(*file).RefreshAsync()));
  }
}

TEST(StoreService, KnowsTheApplicationsOwnDataByWholeNames) {
  EXPECT_TRUE(std::dynamic_pointer_cast<IIvraUnbrokeredFolder>(FolderAt(ApplicationData::TemporaryFolder())));
  EXPECT_FALSE(CanBeUnbrokered(FilePath(ApplicationData::Root().ToString() + "Other/x")));
  EXPECT_THAT(WaitFor(FileAt(FilePath(":/Ivra/Strings/Ivra.Framework/en.json"))->ReadTextAsync()).toStdString(),
              testing::HasSubstr("Cancel"));
}

TEST(Disk, ARefusalNamesTheUsersFileAndNotTheHalfWrittenOne) {
  const TempFolder disk;
  const FilePath missing = disk / "drive/film.mp4";
  const auto failureOf = [](const std::function<void()>& work) {
    try {
      work();
    } catch (const IOException&) {
      return MessageOf(std::current_exception());
    }
    return QString("none");
  };
  for (const QString& said : {failureOf([&] { Disk::WriteSafely(missing, "x"); }),
                              failureOf([&] { Disk::WriteNew(missing, [](Disk::OpenFile&) {}); }),
                              failureOf([&] { Disk::Copy(disk.Write("a.mp4", "x"), missing, Disk::IfTaken::Fail); })})
    EXPECT_TRUE(said.contains("film.mp4") && !said.contains("~kova")) << said.toStdString();

  const QString writeProtected = failureOf([] { Disk::WriteSafely(FilePath("/sys/film.mp4"), "x"); });
  EXPECT_TRUE(writeProtected.contains("nothing in /sys may be changed")) << writeProtected.toStdString();
}

TEST(Disk, NoSweepTakesACopyBeforeItHasItsName) {
  const TempFolder disk;
  const FilePath original = disk.Write("a.txt", "here");
  Disk::SetChangeHook([&](Disk::Change change, const FilePath&) {
    if (change == Disk::Change::Rename) Disk::SweepUnfinished(disk.Path());
  });
  const auto unhook = qScopeGuard([] { Disk::SetChangeHook({}); });
  Disk::Copy(original, disk.Path() / "b.txt", Disk::IfTaken::Fail);
  EXPECT_EQ(Disk::ReadAll(disk.Path() / "b.txt"), "here");
}

TEST(Disk, IsNotFooledByLinks) {
  const TempFolder disk;
  plant(disk, {"A/x=1", "keep/k=2", "f=3"});
  link(disk, "A/loop", "A");
  link(disk, "A/out", "keep");
  link(disk, "alias", "A");
  link(disk, "l", "f");
  const LogRecorder log;

  EXPECT_EQ(Disk::List(disk / "A").size(), 2) << "whoever walks folder by folder would never end";
  Disk::Copy(disk / "A", disk / "C", Disk::IfTaken::Fail);
  EXPECT_TRUE(disk.Has("C/out/k") && !disk.Has("C/loop") && log.Contains("loop"));
  EXPECT_THROW(Disk::Copy(disk / "A", disk / "alias/in", Disk::IfTaken::Fail), InvalidOperationException);
  EXPECT_THROW(Disk::Move(disk / "l", disk / "f", Disk::IfTaken::Replace), InvalidOperationException);
  Disk::Move(disk / "A/x", disk / "alias/x", Disk::IfTaken::Replace);
  EXPECT_EQ(disk.Read("A/x"), "1");
  Disk::WriteSafely(disk / "l", "through");
  EXPECT_EQ(disk.Read("f"), "through");
  Disk::Delete(disk / "A");
  EXPECT_EQ(disk.Read("keep/k"), "2");
}

TEST(Disk, MovesAcrossDrives) {
  const TempFolder disk;
  const QTemporaryDir memory("/dev/shm/test-XXXXXX");
  const FilePath other(memory.path());
  if (!memory.isValid() || Disk::Stat(other)->Identity.first == Disk::Stat(disk.Path())->Identity.first)
    GTEST_SKIP() << "There is no second drive.";
  plant(disk, {"A/B/y=2"});
  Disk::CreateFolder(other / "A/old");
  const std::string latin1Name = (disk / "A/B").ToString().toStdString() + "/caf\xE9";
  std::ofstream(latin1Name) << "3";
  const LogRecorder quiet;
  EXPECT_THROW(Disk::Move(disk / "A", other / "A", Disk::IfTaken::Replace), IOException);
  ASSERT_TRUE(std::filesystem::remove(latin1Name)) << "lost, because its name is no UTF-8";

  std::stop_source stop;
  stop.request_stop();
  EXPECT_THROW(Disk::Move(disk / "A", other / "A", Disk::IfTaken::Replace, stop.get_token()),
               OperationCanceledException);
  EXPECT_TRUE(disk.Has("A/B/y") && Disk::Exists(other / "A/old"));

  Disk::Move(disk / "A", other / "A", Disk::IfTaken::Replace);
  EXPECT_EQ(Disk::ReadAll(other / "A/B/y"), "2");
  EXPECT_FALSE(disk.Has("A") || Disk::Exists(other / "A/old"));
}

TEST(WrittenPaths, LeadToWhatWasNumberedSinceAndNeverOutOfTheFolder) {
  const TempFolder disk;
  plant(disk, {"out.txt=", "in/2 - pages/1 - Peaks.jpg=", "in/2 - pages/3 - new.jpg=", "in/4 - Twin.jpg=",
               "in/5 - Twin.jpg=", "in/6 - kept.jpg=", "in/kept.jpg="});
  const std::pair<QString, QString> cases[] = {{"pages/peaks.jpg", "2 - pages/1 - Peaks.jpg"},
                                               {"1 - pages/2024 Peaks.jpg", "2 - pages/1 - Peaks.jpg"},
                                               {"kept.jpg", "kept.jpg"},
                                               {"Twin.jpg", ""},
                                               {"pages/new.png", ""},
                                               {"../out.txt", ""},
                                               {"pages/../../out.txt", ""}};
  for (const auto& [path, expected] : cases) {
    const auto item = WaitFor(disk.Folder("in")->TryGetWrittenItemAsync(path));
    EXPECT_EQ(item ? *item->Path().RelativeTo(disk / "in") : "", expected) << path;
  }
}

TEST(RelativePaths, FollowDotsAndEndInNothing) {
  const TempFolder disk;
  plant(disk, {"x.txt=", "in/f=", "in/images/a.png="});
  const std::pair<QString, QString> cases[] = {{" ./images//a.png ", "in/images/a.png"},
                                               {"Images\\A.png", "in/images/a.png"},
                                               {"../x.txt", "x.txt"},
                                               {"images/../f", "in/f"},
                                               {"none/../f", ""},
                                               {"images/..", ""},
                                               {" / ", ""}};
  for (const auto& [path, expected] : cases) {
    const auto item = WaitFor(disk.File("in/f")->GetItemFromRelativePathAsync(path));
    EXPECT_EQ(item ? *item->Path().RelativeTo(disk.Path()) : "", expected) << path;
  }
  EXPECT_TRUE(WaitFor(TryGetFileFromRelativePathAsync(disk.Folder("in"), "../x.txt")));
  EXPECT_EQ(WaitFor(TryGetFolderFromRelativePathAsync(disk.Folder("in/images"), "..\\..\\IN"))->Path(), disk / "in");
  EXPECT_EQ(WaitFor(TryGetFolderFromRelativePathAsync(disk.Folder(), "in/f")), nullptr);
}

TEST(NameCollisions, AreNumberedRefusedOrCleared) {
  const TempFolder disk;
  plant(disk, {"Report.TXT=", "report (1).txt="});
  const auto handle = [&](Naming option) {
    return WaitFor(IIvraStoreItem::HandleNameCollisionAsync(disk.Folder(), option, "report", ".txt"));
  };
  EXPECT_EQ(handle(Naming::GenerateUniqueName), "report (2)");
  EXPECT_THAT([&] { handle(Naming::FailIfExists); },
              testing::ThrowsMessage<AlreadyExistsException>(testing::StrEq("report.txt already exists")));
  WaitFor(disk.File("Report.TXT")->HandleNameCollisionAsync(Naming::ReplaceExisting, "report", ".txt"));
  EXPECT_TRUE(disk.Has("Report.TXT")) << "an item deleted itself";
  EXPECT_EQ(handle(Naming::ReplaceExisting), "report");
  EXPECT_FALSE(disk.Has("Report.TXT"));
}

TEST(CacheFolder, AnswersFromMemoryAndLivesAsLongAsAnyHandle) {
  const TempFolder disk;
  plant(disk, {"a.txt=", "z/deep/b.txt=b", "m/"});
  auto root = WaitFor(IvraCacheFolder::CacheAllChildrenAsync(StorageFolder(disk.Path())));
  WaitFor(root->CreateFileAsync("late.txt"));
  EXPECT_EQ(namesOf(root->GetItemsAsync().Result()), QStringList({"m", "z", "a.txt"}));
  EXPECT_FALSE(root->FileExistsAsync("late.txt").Result() || root->FileExistsAsync("z").Result());
  EXPECT_TRUE(WaitFor(root->GetFileAsync("late.txt")));

  auto file = root->TryGetFileAsync("Z/deep/B.txt").Result();
  const std::weak_ptr<IIvraFolder> watched = std::exchange(root, nullptr);
  WaitFor(file->RenameAsync("c.txt"));
  EXPECT_EQ(WaitFor(file->GetItemFromRelativePathAsync("../../z/deep/c.txt")), file);
  file.reset();
  Settle();
  EXPECT_TRUE(watched.expired());
  EXPECT_THROW(WaitFor(IvraCacheFolder::CacheAllChildrenAsync(StorageFolder(disk / "none"))), FileNotFoundException);
}

TEST(VirtualFolder, HoldsWhatItIsGivenAndRefusesChanges) {
  const TempFolder disk;
  const auto top = IvraVirtualFolder::Create(disk.Folder(), "top");
  const auto sub = top->AddFolder("img");
  sub->Add(FileAt(disk.Write("real.png")));
  EXPECT_EQ(sub->Path(), disk / "top/img");
  EXPECT_EQ(WaitFor(top->GetFileAsync("IMG/real.png"))->Path(), disk / "real.png");
  EXPECT_THROW(WaitFor(top->GetFileAsync("img")), FileNotFoundException);
  EXPECT_THROW(WaitFor(sub->DeleteContentsAsync(StorageDeleteOption::PermanentDelete)), NotSupportedException);
  EXPECT_TRUE(disk.Has("real.png"));
}

/// Stands for a cloud: it has only what the contract demands of a folder.
class ForeignFolder final : public IIvraFolder {
 public:
  explicit ForeignFolder(std::vector<std::shared_ptr<IIvraStoreItem>> items) : _items(std::move(items)) {}
  FilePath Path() const override { return FilePath("A"); }
  Framework::FileAttributes Attributes() const override { return {}; }
  Task<IvraBasicProperties> GetBasicPropertiesAsync() override { co_return {}; }
  Task<std::vector<std::shared_ptr<IIvraStoreItem>>> GetItemsAsync() override { co_return _items; }

 private:
  std::vector<std::shared_ptr<IIvraStoreItem>> _items;
};

TEST(ForeignFolder, ReplacesAFolderOnlyWithAWholeCopy) {
  const TempFolder disk;
  plant(disk, {"B/y=2", "d/A/old=3", "x=1"});
  const auto copy = [&](const QString& file) {
    const auto source = std::make_shared<ForeignFolder>(
        std::vector<std::shared_ptr<IIvraStoreItem>>{disk.Folder("B"), disk.File(file)});
    WaitFor(source->CopyAsync(disk.Folder("d"), Creating::ReplaceExisting));
  };
  EXPECT_THROW(copy("missing"), FileNotFoundException);
  EXPECT_EQ(disk.Tree(), QStringList({"B/y=2", "d/A/old=3", "x=1"}));
  copy("x");
  EXPECT_EQ(disk.Tree(), QStringList({"B/y=2", "d/A/B/y=2", "d/A/x=1", "x=1"}));
}

TEST(AskDisk, HoldsUpNobodyElseWhereTheDiskNeverAnswers) {
  QSemaphore answers;
  const int looks = 2 * QThreadPool::globalInstance()->maxThreadCount();
  const auto end = qScopeGuard([&] { answers.release(looks), Settle(); });
  const auto look = [&] {
    answers.acquire();
    return true;
  };
  for (int i = 0; i < looks; ++i)
    EXPECT_THROW(WaitFor(AskDisk(FilePath(QString("/share %1").arg(i)), look, 0ms)), TimeoutException);
  EXPECT_TRUE(WaitFor(RunInBackground([] { return true; })));

  EXPECT_THROW(WaitFor(AskDisk(FilePath("/share 1/Sales"), look, 24h)), TimeoutException) << "It waits once.";
  answers.release(looks + 1);
  Settle();
  EXPECT_TRUE(WaitFor(AskDisk(FilePath("/share 1/Sales"), look)));
}

}  // namespace
}  // namespace Ivra::Testing
