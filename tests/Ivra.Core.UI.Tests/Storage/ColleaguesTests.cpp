#include <future>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Framework/Storage/Disk/ChangeHook.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/FolderGoneException.h"
#include "Ivra.Framework/Storage/ReadDisk.h"
#include "StoredProjectTest.h"

namespace Ivra::Testing {
namespace {

/// Two people work on one share, each with a program of their own.
class Colleagues : public StoredProjectTest {
 protected:
  ~Colleagues() override {
    if (!_other.first) return;
    takeTurns();
    Close();
  }

  /// From here on, all that is done is done by the other one.
  void takeTurns() {
    const auto mine = std::pair(Storage, Current);
    if (_other.first)
      std::tie(Storage, Current) = _other;
    else
      Crash();  // Which starts another program.
    _other = mine;
  }
  /// Both have a project open that has an imported picture.
  std::shared_ptr<IProjectFileInfo> openBoth() {
    OpenNew();
    Import("Offer.doc", "the offer");
    const auto plan = SaveAs("Plan");
    takeTurns();
    Open(plan);
    return plan;
  }
  PackageFate fate() { return WaitFor(Storage->LookAtPackageAsync(Current)).Fate; }
  std::shared_ptr<IProjectFileInfo> findChanged() { return WaitFor(Storage->LookAtPackageAsync(Current)).Latest; }
  /// The user has been asked, and agrees.
  std::shared_ptr<IProjectFileInfo> replace(std::shared_ptr<IProjectFileInfo> changed) {
    return WaitFor(Storage->SaveProjectAsync(Current, {.Replaced = changed}));
  }
  void renameClosed(const std::shared_ptr<IProjectFileInfo>& file, const QString& name) {
    WaitFor(Storage->RenameProjectAsync(WaitFor(file->GetProjectAsync()), name));
  }
  /// On another drive than the program's data.
  QTemporaryDir moveToShare() {
    QTemporaryDir share("/dev/shm/share-XXXXXX");
    Source = MakeShared<LocalUniverseSource>(nullptr, FolderAt(FilePath(share.path())), UniverseOrigin::Local,
                                             UniverseSourceNames{.Name = "Share"}, [this] { return Settings; });
    Universe = WaitFor(Source->CreateUniverseAsync("Sales"));
    return share;
  }
  QStringList packages() const {
    QStringList found;
    for (const QString& file : Files.Tree().filter(".kova")) found << file.section(u'=', 0, 0).section(u'/', 3);
    return found;
  }

  /// What was "on its way" has come, and the open project's package gives way to it.
  void bringTogether(const FilePath& folder) const {
    Disk::Move(folder / "Project.kova", folder / "Project (conflicted copy).kova", Disk::IfTaken::Fail);
    Disk::Copy(Files / "on its way", folder, Disk::IfTaken::Merge);
    Disk::Delete(Files / "on its way");
  }
  /// "theirs", which is open, and "mine". Each goes on in their own, is asked nothing, and deletes nothing else.
  void expectTwoBoardsIn(const FilePath& folder, bool isMineOfEarlierVersion = false) {
    const auto boards = [&] {
      QStringList found;
      for (const auto& each : List()) {
        Open(each);
        found << board().join(' ');
      }
      Close();
      return found;
    };
    ShowPaper({{"text", "saved since"}});
    const auto asksNothing = [&] { return fate() == PackageFate::Unchanged || fate() == PackageFate::Renamed; };
    EXPECT_TRUE(asksNothing());
    replace(findChanged());
    BackUp();
    Crash();
    Open(Recover().value());
    EXPECT_FALSE(Current->IsNew());
    EXPECT_THAT(board(), ElementsAre("theirs", "saved since"));
    EXPECT_THAT(boards(), UnorderedElementsAre("mine", "theirs saved since"));
    const auto listed = List();
    renameClosed(listed.at(0), "Quarter");
    Open(listed.at(1));
    EXPECT_EQ(WaitFor(Universe->GetProjectFileAsync("Project"))->Name(), "Project") << "A link must open it still.";

    WaitFor(List().at(0)->DeleteAsync());
    EXPECT_THAT(boards(), ElementsAre("mine"));
    takeTurns();
    if (!isMineOfEarlierVersion) {
      ShowPaper({{"text", "mine too"}});
      EXPECT_TRUE(asksNothing());
      replace(findChanged());
    }
    Close();
    WaitFor(List().at(0)->DeleteAsync());
    EXPECT_FALSE(Disk::Exists(folder));
  }

 private:
  std::pair<std::shared_ptr<AppStorageService>, std::shared_ptr<Project>> _other;
};

TEST_F(Colleagues, ReplaceWhatTheOtherHasRenamedUnderItsNewName) {
  openBoth();
  ShowPaper({{"text", "mine"}});
  takeTurns();
  WaitFor(Storage->RenameProjectAsync(Current, "Quarter"));
  takeTurns();

  EXPECT_THROW(Save(), PackageChangedException);
  Open(replace(findChanged()));
  EXPECT_EQ(Current->Name(), "Quarter");
  EXPECT_THAT(board(), ElementsAre("the offer", "mine"));
  EXPECT_THAT(packages(), ElementsAre("Plan/Quarter.kova"));
}

TEST_F(Colleagues, ReplaceTheOthersNamesakeOfWhatWasImportedWhileTheShareWasAway) {
  const auto plan = openBoth();
  pullDrive();
  Import("photo.doc", "mine");
  plugDriveIn();
  takeTurns();
  Import("photo.doc", "theirs");
  Save();
  takeTurns();
  replace(findChanged());
  Open(plan);
  EXPECT_THAT(board(), ElementsAre("the offer", "mine"));
  EXPECT_EQ(Files.Tree().filter("source/").filter("=theirs").size(), 1) << "Their board may still show it.";
}

TEST_F(Colleagues, BringAlongAPictureOfOneNameEachBeforeASyncProgramHasMet) {
  openBoth();
  Import("photo.doc", "mine");
  const FilePath photo = Current->Workspace()[1]->Item()->Resource()->File()->Path();
  Disk::Move(photo, Files / "on its way", Disk::IfTaken::Fail);
  takeTurns();
  Import("photo.doc", "theirs");
  Save();
  Disk::Move(Files / "on its way", photo, Disk::IfTaken::Fail);
  takeTurns();
  Open(replace(findChanged()));
  EXPECT_THAT(board(), ElementsAre("the offer", "mine"));
  EXPECT_EQ(Current->Workspace()[1]->Item()->Name(), "photo");
}

TEST_F(Colleagues, TakeToAProjectOfTheirOwnNothingThatOnlyTheOthersBoardHas) {
  openBoth();
  takeTurns();
  Import("photo.doc", "confidential");
  takeTurns();
  Open(SaveAs("For a client"));
  EXPECT_THAT(board(), ElementsAre("the offer"));
  EXPECT_THAT(Files.Tree().filter("For a client/imported/"), ElementsAre(testing::_));
}

TEST_F(Colleagues, LeaveNothingBehindThatTheyHaveTakenBackAndNobodyElseHas) {
  const auto plan = openBoth();
  Import("seen.doc", "on both boards");
  takeTurns();
  Open(plan);
  takeTurns();
  Import("confidential.doc", "taken back");
  takeTurns();
  ShowPaper();
  Save();
  takeTurns();
  Close();
  EXPECT_THAT(Files.Tree().filter("/Plan/imported/").join(' ').toStdString(),
              AllOf(HasSubstr("=on both boards"), Not(HasSubstr("=taken back"))));
}

TEST_F(Colleagues, TakeAlongAPictureThatASyncProgramHasBroughtAfterItsBoard) {
  const auto plan = openBoth();
  const FilePath offer = Current->Workspace()[0]->Item()->Resource()->File()->Path();
  Disk::Move(offer, Files / "on its way", Disk::IfTaken::Fail);
  Open(plan);
  EXPECT_THAT(board(), IsEmpty());
  Disk::Move(Files / "on its way", offer, Disk::IfTaken::Fail);
  Open(SaveAs("For a client"));
  EXPECT_THAT(board(), ElementsAre("the offer"));
}

TEST_F(Colleagues, LeaveEachOtherTheNamesOfWhatRecoveredWorkImportsWhileTheShareIsAway) {
  openBoth();
  BackUp();
  Crash();
  pullDrive();
  Open(Recover().value());
  Import("photo.doc", "mine");
  BackUp();
  Crash();
  plugDriveIn();
  takeTurns();
  Import("photo.doc", "theirs");
  takeTurns();
  Open(Recover().value());
  Open(Save());
  EXPECT_THAT(board(), UnorderedElementsAre("the offer", "mine"));
}

TEST_F(Colleagues, NeverReplaceByARenameWhatAnEarlierVersionHasLeftBeside) {
  OpenNew();
  const auto plan = SaveAs("Plan");
  Close();
  Files.Write("source/Sales/_projects/Plan/Quarter.kova", "the other's");
  renameClosed(plan, "Quarter");
  EXPECT_EQ(Files.Read("source/Sales/_projects/Quarter/Quarter.kova"), "the other's");
  EXPECT_THAT(packages(), ElementsAre("Quarter/Quarter (1).kova", "Quarter/Quarter.kova"));
}

TEST_F(Colleagues, AreNotSuspectedWhereTheDriveGivesFilesADateOfItsOwn) {
  OpenNew();
  ShowPaper({{"text", "mine"}});
  const QString package = SaveAs("Plan")->StorageFile()->Path().ToString();
  BackUp();
  for (int day = 1; day < 3; ++day) {
    QFile file(package);
    ASSERT_TRUE(file.open(QFile::ReadWrite));
    ASSERT_TRUE(file.setFileTime(QDateTime({2024, 5, day}, {10, 30}), QFile::FileModificationTime));
    file.close();
    EXPECT_FALSE(findChanged());
    if (day == 1) Save();
  }
  Crash();
  Open(Recover().value());
  EXPECT_FALSE(Current->IsNew());
  Save();
}

TEST_F(Colleagues, OverwriteNothingThatWasSavedAfterTheQuestion) {
  const auto plan = openBoth();
  const auto saveTheirs = [&](const char* text) {
    takeTurns();
    ShowPaper({{"text", text}});
    replace(findChanged());
    takeTurns();
    return Disk::ReadAll(plan->StorageFile()->Path());
  };
  ShowPaper({{"text", "mine"}});
  EXPECT_FALSE(findChanged()) << "Nobody is asked yet.";
  for (const char* text : {"theirs", "theirs again"}) {
    const auto agreed = findChanged();
    const QByteArray theirs = saveTheirs(text);
    EXPECT_THROW(replace(agreed), PackageChangedException);
    EXPECT_EQ(Disk::ReadAll(plan->StorageFile()->Path()), theirs);
    EXPECT_TRUE(Current->ModifiedSinceLastSave());
    Disk::Delete(plan->StorageFile()->Path());  // Whoever agrees to replace nothing agrees to no more either.
  }
  Open(replace(findChanged()));
  EXPECT_THAT(board(), ElementsAre("the offer", "mine"));
}

TEST_F(Colleagues, AreNotAskedAboutASaveThatHasChangedNothing) {
  const auto plan = openBoth();
  takeTurns();
  Import("photo.doc", "theirs");  // It lies beside the package, and is in no save yet.
  takeTurns();
  Open(plan);
  Save();
  takeTurns();
  ShowPaper({{"text", "theirs"}});
  EXPECT_FALSE(findChanged());
  Save();

  Disk::Delete(plan->StorageFile()->Path());
  replace(findChanged());
  Open(plan);
  EXPECT_THAT(board(), ElementsAre("the offer", "theirs", "theirs"))
      << "Whoever saves a deleted project wants it back.";
}

TEST_F(Colleagues, GoOnInAFolderThatTheOtherHasRenamed) {
  const auto refresh = [&] {
    BackUp();
    WaitFor(std::exchange(Current, {})->CloseAsync(UnsavedImports::Keep));
    Open(Recover().value());
  };
  const auto recover = [&] {
    BackUp();
    Crash();
    Open(Recover().value());
  };
  const struct {
    const char* Why;
    std::function<void()> Then;
  } cases[] = {{"saved", [] {}}, {"refreshed", refresh}, {"recovered", recover}};
  for (const auto& [why, then] : cases) {
    SCOPED_TRACE(why);
    const auto plan = openBoth();
    ShowPaper({{"text", "mine"}});
    takeTurns();
    Close();
    renameClosed(plan, "Quarter");
    takeTurns();

    then();
    Open(replace(findChanged()));
    EXPECT_EQ(Current->Name(), "Quarter");
    EXPECT_THAT(board(), ElementsAre("the offer", "mine"));
    EXPECT_THAT(packages(), ElementsAre("Quarter/Quarter.kova"));
    Close();
    Disk::Delete(Files / "source/Sales/_projects");
  }
}

TEST_F(Colleagues, LeaveAloneANewProjectThatHasTheFormerName) {
  for (const bool isRecovered : {false, true}) {
    SCOPED_TRACE(isRecovered);
    const auto plan = openBoth();
    ShowPaper({{"text", "mine"}});
    takeTurns();
    Close();
    renameClosed(plan, "Quarter");
    OpenNew();
    Import("new.doc", "new");
    const auto newcomer = SaveAs("Plan");
    Close();
    takeTurns();

    if (isRecovered) {
      BackUp();
      Crash();
      Open(Recover().value());
    }
    Import("photo.doc", "imported since");
    EXPECT_THAT(Files.Tree().filter("/Plan/imported/"), ElementsAre(testing::_));
    Open(replace(findChanged()));
    EXPECT_EQ(Current->Name(), "Quarter");
    EXPECT_THAT(board(), ElementsAre("the offer", "mine", "imported since"));
    EXPECT_THAT(Files.Tree().filter("/Plan/imported/"), ElementsAre(testing::_));
    Open(newcomer);
    EXPECT_THAT(board(), ElementsAre("new"));
    Close();
    Disk::Delete(Files / "source/Sales/_projects");
  }
}

TEST_F(Colleagues, OpenTheLatestSaveOfAFolderThatASyncProgramKeeps) {
  OpenNew();
  const FilePath package = SaveAs("Plan")->StorageFile()->Path();
  const auto copyTo = [&](const char* name) { Disk::WriteSafely(package.Parent() / name, Disk::ReadAll(package)); };
  copyTo("Plan (conflicted copy).kova");
  ShowPaper({{"text", "saved since"}});
  Save();
  copyTo("Plan (backup).kova");
  const qint64 date = Disk::Stat(package)->ModifiedMs;
  for (const qint64 rounding : {1, 1000, 2000}) {  // A file manager gives a copy the original's date.
    const QString name = QString("A copy of Plan (%1).kova").arg(rounding);
    copyTo(qPrintable(name));
    QFile copy((package.Parent() / name).ToString());
    ASSERT_TRUE(copy.open(QFile::ReadWrite));
    ASSERT_TRUE(
        copy.setFileTime(QDateTime::fromMSecsSinceEpoch(date / rounding * rounding), QFile::FileModificationTime));
  }

  for (const auto& file : {List().at(0), WaitFor(Universe->GetProjectFileAsync("Plan"))})
    EXPECT_EQ(file->StorageFile()->Path(), package);
}

TEST_F(Colleagues, GoOnInOnePackageWhereASyncProgramHasLeftTwo) {
  const FilePath package = openBoth()->StorageFile()->Path();
  takeTurns();
  const QByteArray before = Disk::ReadAll(package);
  ShowPaper({{"text", "theirs"}});
  Save();
  Disk::Move(package, package.Parent() / "Plan (conflicted copy).kova", Disk::IfTaken::Fail);
  Disk::WriteSafely(package, before);
  takeTurns();

  EXPECT_THROW(Save(), PackageChangedException) << "The next opening would show theirs.";
  ShowPaper({{"text", "mine"}});
  EXPECT_THROW(Save(), PackageChangedException) << "It would hide this.";
  const auto saved = replace(findChanged());
  EXPECT_FALSE(findChanged());
  Save();
  EXPECT_EQ(List().at(0)->StorageFile()->Path(), saved->StorageFile()->Path());
  takeTurns();
  EXPECT_TRUE(findChanged());
}

TEST_F(Colleagues, KeepApartTheirTwoProjectsThatASyncProgramHasBroughtIntoOneFolder) {
  for (const bool isEarlierVersion : {false, true}) {
    SCOPED_TRACE(isEarlierVersion);
    // Each computer has a copy of the universe, and finds the name free.
    OpenNew();
    Import("mine.doc", "mine");
    const auto mine = SaveAs("Project");
    if (isEarlierVersion) saveWithEarlierVersion(mine);
    const FilePath folder = mine->StorageFile()->Path().Parent();
    Disk::Move(folder, Files / "on its way", Disk::IfTaken::Fail);
    takeTurns();
    OpenNew();
    Import("theirs.doc", "theirs");
    SaveAs("Project");
    bringTogether(folder);
    expectTwoBoardsIn(folder, isEarlierVersion);
  }
}

TEST_F(Colleagues, KeepApartTheirSavesOfOneProjectThatASyncProgramHasBroughtTogether) {
  OpenNew();
  const auto project = SaveAs("Project");
  const FilePath folder = project->StorageFile()->Path().Parent();
  takeTurns();
  Open(project);
  takeTurns();
  Disk::Copy(folder, Files / "their copy", Disk::IfTaken::Fail);
  Import("mine.doc", "mine");
  Save();
  Disk::Move(folder, Files / "on its way", Disk::IfTaken::Fail);
  Disk::Move(Files / "their copy", folder, Disk::IfTaken::Fail);
  takeTurns();
  Import("theirs.doc", "theirs");
  Save();
  bringTogether(folder);
  expectTwoBoardsIn(folder);
}

TEST_F(Colleagues, ListWhatTheyHaveRenamedAndNotTheCopyBesideIt) {
  OpenNew();
  const FilePath package = SaveAs("Plan")->StorageFile()->Path();
  Disk::WriteSafely(package.Parent() / "Plan - Copy.kova", Disk::ReadAll(package));
  Close();
  renameClosed(List().at(0), "Q3");
  ASSERT_EQ(List().size(), 1);
  EXPECT_EQ(List().at(0)->Name(), "Q3");
}

TEST_F(Colleagues, KeepAFileThatThePackageBesideTheirsStillShows) {
  OpenNew();
  Import("Offer.doc", "the offer");
  const auto plan = SaveAs("Plan");
  const FilePath package = plan->StorageFile()->Path();
  auto meta = ParseJsonObject(EntryOf(plan, "meta.json"));
  meta.Set("Saves", ToJson(QStringList("a colleague's")));
  ZipWriter theirs(package);
  theirs.CreateEntryFromBytes(PrintJson(meta), "meta.json", CompressionLevel::NoCompression);
  Disk::WriteSafely(package.Parent() / "Plan (conflicted copy).kova", theirs.ToBytes());
  Current->Imported().RemoveItem(Current->Imported().Items()[0]);
  Save();
  Import("Offer.doc", "a better offer");
  Save();
  EXPECT_EQ(Disk::ReadAll(package.Parent() / "imported/Offer.doc"), "the offer");
}

TEST_F(Colleagues, WorkOnACopyOfAFolderThatIsNeverTakenForTheOriginal) {
  for (const bool hasItsName : {false, true}) {
    SCOPED_TRACE(hasItsName);
    OpenNew();
    const FilePath monday = SaveAs("Monday")->StorageFile()->Path().Parent(), tuesday = monday.Parent() / "Tuesday";
    Disk::Copy(monday, tuesday, Disk::IfTaken::Fail);
    takeTurns();
    Open(WaitFor(Universe->GetProjectFileAsync("Tuesday")));
    Import("Offer.doc", "theirs");
    Save();
    Close();
    takeTurns();
    Import("Offer.doc", "mine");
    Save();
    BackUp();
    Settle();
    Disk::Delete(monday);
    if (hasItsName) Disk::Move(tuesday, monday, Disk::IfTaken::Fail);

    for (int start = 0; start < 2; ++start) {
      Crash();
      Open(Recover().value());
      EXPECT_THAT(board(), ElementsAre("mine"));
      BackUp();
      Settle();
    }
    Close();
    Disk::Delete(monday.Parent());
  }
}

TEST_F(Colleagues, BringTheirSavedWorkBackWhereTheOtherHasReplacedIt) {
  for (const bool isMadeFromIt : {true, false}) {
    const auto plan = openBoth();
    ShowPaper({{"text", "mine"}});
    Save();
    takeTurns();
    if (isMadeFromIt) Open(plan);
    ShowPaper({{"text", "theirs"}});
    isMadeFromIt ? Save() : replace(findChanged());
    takeTurns();

    Crash();
    const ProjectInfo found = Recover().value();
    EXPECT_EQ(found.IsOutdated, !isMadeFromIt);
    Open(found);
    EXPECT_EQ(board(), QStringList({"the offer", "mine"}) + QStringList(isMadeFromIt, "theirs"));
    Close();
    Disk::Delete(Files / "source/Sales/_projects");
  }
}

TEST_F(Colleagues, GoOnInTheirOwnSaveWhereASyncProgramHasPutItBesideTheOthers) {
  const FilePath package = openBoth()->StorageFile()->Path();
  const QByteArray before = Disk::ReadAll(package);
  takeTurns();
  ShowPaper({{"text", "theirs"}});
  Save();
  const QByteArray theirs = Disk::ReadAll(package);
  Disk::WriteSafely(package, before);  // It has not reached us yet.
  takeTurns();
  ShowPaper({{"text", "mine"}});
  Save();
  BackUp();
  const FilePath copy = package.Parent() / "Plan (conflicted copy).kova";
  Disk::Move(package, copy, Disk::IfTaken::Fail);
  Disk::WriteSafely(package, theirs);

  Crash();
  Open(Recover().value());
  EXPECT_THAT(board(), ElementsAre("the offer", "mine"));
  ShowPaper({{"text", "the next day"}});
  EXPECT_EQ(Save()->StorageFile()->Path(), copy);
  EXPECT_EQ(Disk::ReadAll(package), theirs);
}

TEST_F(Colleagues, AreAskedAlsoWhereTheOtherHasBroughtAnEarlierSaveBack) {
  const FilePath package = openBoth()->StorageFile()->Path();
  const QByteArray earlier = Disk::ReadAll(package);
  ShowPaper({{"text", "mine"}});
  Save();
  Disk::WriteSafely(package, earlier);
  EXPECT_THROW(Save(), PackageChangedException);
  EXPECT_EQ(Disk::ReadAll(package), earlier);
}

TEST_F(Colleagues, MakeTheDaysBoardOnlyOnce) {
  const auto openNamed = [&] { Open(DescribeNamedProject(Universe, "Today")); };
  openNamed();
  takeTurns();
  openNamed();
  Save();
  takeTurns();
  EXPECT_TRUE(findChanged());
  EXPECT_THROW(Save(), PackageChangedException);
  EXPECT_EQ(List().size(), 1u);
}

TEST_F(Colleagues, AreKnownAlsoWhereTheOtherHasAnEarlierVersion) {
  const auto plan = openBoth();
  saveWithEarlierVersion(plan);
  EXPECT_THROW(Save(), PackageChangedException);
  Open(plan);
  ShowPaper({{"text", "mine"}});
  EXPECT_FALSE(findChanged());
  Save();
  EXPECT_FALSE(findChanged());

  saveWithEarlierVersion(plan);
  Open(plan);
  takeTurns();
  Open(plan);
  ShowPaper({{"text", "theirs"}});
  Save();
  takeTurns();
  ShowPaper({{"text", "mine too"}});
  EXPECT_THROW(Save(), PackageChangedException);
  replace(findChanged());
  takeTurns();
  EXPECT_NE(fate(), PackageFate::Deleted) << "It is still the same project.";
}

TEST_F(Colleagues, KeepWhatTheySaveWhileTheOtherRenames) {
  OpenNew();
  const auto plan = SaveAs("Plan");
  const FilePath package = plan->StorageFile()->Path();
  const QByteArray before = Disk::ReadAll(package);
  ShowPaper({{"text", "theirs"}});
  Save();
  Close();
  const QByteArray theirs = Disk::ReadAll(package);
  Disk::WriteSafely(package, before);
  bool hasSaved = false;
  Disk::SetChangeHook([&](Disk::Change change, const FilePath& path) {
    const bool isWritten = change == Disk::Change::Flush && path.Parent() == package.Parent();
    if (!isWritten || std::exchange(hasSaved, true)) return;
    QFile file(package.ToString());
    EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write(theirs) == theirs.size());
  });
  renameClosed(plan, "Quarter");
  Disk::SetChangeHook({});
  EXPECT_TRUE(hasSaved);
  Open(List().at(0));
  EXPECT_EQ(Current->Name(), "Quarter");
  EXPECT_THAT(board(), ElementsAre("theirs"));
}

TEST_F(Colleagues, AreToldOfAFolderThatTheOtherHasRenamedAndThenDeleted) {
  const auto plan = openBoth();
  takeTurns();
  Close();
  renameClosed(plan, "Quarter");
  takeTurns();
  BackUp();
  Crash();
  Open(Recover().value());
  Disk::Delete(Files / "source/Sales/_projects/Quarter");
  EXPECT_EQ(fate(), PackageFate::Deleted);
  EXPECT_THROW(Save(), FolderGoneException) << "There is nothing to replace, so the question would come for ever.";
}

TEST_F(Colleagues, AreToldOfADeletedProjectAlsoWhereAnotherHasItsPlace) {
  const auto plan = openBoth();
  takeTurns();
  Close();
  WaitFor(plan->DeleteAsync());
  OpenNew();
  SaveAs("Plan");
  takeTurns();
  EXPECT_EQ(fate(), PackageFate::Deleted) << "Nobody may leave the last place of it unasked.";
  EXPECT_THROW(Save(), Framework::FolderGoneException) << "A save needs another place.";
}

TEST_F(Colleagues, TakeTheFilesAlongFromAFolderThatTheOtherHasRenamed) {
  const auto plan = openBoth();
  takeTurns();
  Close();
  renameClosed(plan, "Quarter");
  takeTurns();
  Open(SaveAs("Copy"));
  EXPECT_THAT(board(), ElementsAre("the offer"));
}

TEST_F(Colleagues, KeepThePicturesOfTheirBoardsThatTheOtherDeletes) {
  const auto recover = [&] {
    Current->MarkModified();  // Or it would give way to what the other has saved.
    BackUp();
    Crash();
    Open(Recover().value());
    EXPECT_THAT(board(), ElementsAre("the offer"));
  };
  const struct {
    const char* Why;
    bool IsProjectDeleted;
    std::function<void()> Happen;
  } cases[] = {
      {"a picture", false, [] {}},
      {"a picture, and we recover", false, recover},
      {"the project", true, [] {}},
      {"the project, and we recover", true, recover},
  };
  std::optional<QTemporaryDir> share;
  for (const char* place : {"on the program's drive", "on a share"}) {
    if (place == QString("on a share")) share = moveToShare();
    for (const auto& [why, isProjectDeleted, happen] : cases) {
      SCOPED_TRACE(testing::Message() << why << ' ' << place);
      const auto plan = openBoth();
      BackUp();
      Settle();
      takeTurns();
      Current->Imported().RemoveItem(Current->Imported().Items()[0]);
      Save();
      Close();
      if (isProjectDeleted) {
        WaitFor(plan->DeleteAsync());
        OpenNew();
        Import("Offer.doc", "of another project");
        SaveAs("Plan");
        Close();
      }
      takeTurns();

      happen();
      Open(isProjectDeleted ? SaveAs("Mine") : replace(findChanged()));
      EXPECT_THAT(board(), ElementsAre("the offer"));
      Close();
      Disk::Delete(Universe->StorageFolder()->Path() / "_projects");
    }
  }
}

TEST_F(Colleagues, KeepThePicturesOfABoardFromItsSaveOn) {
  OpenNew();
  Import("Offer.doc", "the offer");
  const auto plan = SaveAs("Plan");
  Open(plan);
  Save();
  Crash();
  WaitFor(plan->DeleteAsync());
  Open(Recover().value());
  EXPECT_THAT(board(), ElementsAre("the offer"));
}

TEST_F(Colleagues, CopyNothingMoreIntoASessionThatHasEnded) {
  const QTemporaryDir share = moveToShare();
  OpenNew();
  for (int i = 0; i < 30; ++i) Import(QString("%1.doc").arg(i), "an offer");
  Open(SaveAs("Plan"));
  BackUp();
  Close();
  EXPECT_THAT(Sessions(), IsEmpty());
}

TEST_F(Colleagues, SaveOnTheirComputerWhatLiesOnAShareThatHasFallenSilent) {
  const QTemporaryDir folder = moveToShare();
  const FilePath share(folder.path());
  OpenNew();
  ShowPaper({{"text", "mine"}});
  SaveAs("Plan");

  std::promise<void> silence;
  const auto wait = [answer = silence.get_future().share()] { return answer.wait(), true; };
  EXPECT_THROW(WaitFor(AskDisk(share, wait, 0ms)), TimeoutException);
  for (int i = 0; i < 2 * QThread::idealThreadCount(); ++i) Safe::Forget(ReadDisk(share, wait));
  const auto saving = Storage->SaveProjectAsync(Current, {.Store = ProjectStore::Local, .NewName = "Copy"});
  EXPECT_NO_THROW(WaitFor(WithTimeout(saving, 1min, "It waits for the share.")));
  silence.set_value();
}

TEST_F(Colleagues, KnowADeletedProjectFromADriveThatIsAway) {
  const auto expectGone = [&] { EXPECT_THROW(Save(), FolderGoneException); };
  const auto plan = openBoth();
  const FilePath folder = plan->StorageFile()->Path().Parent(), kept = Files / "kept";
  Disk::Copy(folder, folder.Parent() / "Plan (yesterday)", Disk::IfTaken::Fail);
  ShowPaper({{"text", "mine"}});
  Save();
  Disk::Copy(folder, kept, Disk::IfTaken::Fail);
  WaitFor(plan->DeleteAsync());
  expectGone();

  for (const char* copy : {"Plan - Copy", "Plan - Copy (2)"})
    Disk::Copy(kept, folder.Parent() / copy, Disk::IfTaken::Fail);
  expectGone();  // Nobody knows which of the two was meant.

  pullDrive();  // The universe alone, while its location is there.
  expectGone();
  plugDriveIn();
  Disk::Move(Files / "source", Files / "away", Disk::IfTaken::Fail);
  const std::exception_ptr failure = WaitFor(FailureOf(Storage->SaveProjectAsync(Current)));
  EXPECT_TRUE(Framework::Is<FileNotFoundException>(failure) && !Framework::Is<FolderGoneException>(failure));
}

}  // namespace
}  // namespace Ivra::Testing
