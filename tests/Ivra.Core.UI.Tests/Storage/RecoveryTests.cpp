#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <future>

#include "Ivra.Core.UI/Model/HoldsWork.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/OpenFile.h"
#include "Ivra.Framework/Storage/Disk/ProcessLock.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Sdk/Export/ExportedFiles.h"
#include "StoredProjectTest.h"
#include "Support/Project/LentEnvironment.h"
#include "Support/Project/SaveAsSomebodyElse.h"
#include "Support/Sabotage.h"
#include "Support/SilentDrive.h"

namespace {
std::atomic<int> looksAtPlan = 0;
}

/// Stands before the system's own, for all of this program.
extern "C" int statx(int folder, const char* path, int flags, unsigned wanted, struct statx* facts) noexcept {
  looksAtPlan += QByteArrayView(path).endsWith("/Plan.kova");
  return static_cast<int>(syscall(SYS_statx, folder, path, flags, wanted, facts));
}

namespace Ivra::Testing {
namespace {

class Recovery : public StoredProjectTest {
 protected:
  void work(const QString& text) {
    OpenNew();
    ShowPaper({{"text", text}});
    BackUp();
  }
  QStringList recoveredBoard() {
    const std::optional<ProjectInfo> project = Recover();
    if (!project) return {"nothing"};
    Open(*project);
    return board();
  }
  std::vector<SetAsideWork> setAside() { return WaitFor(Storage->GetSetAsideWorkAsync()); }
  QStringList boardOf(const SetAsideWork& work) {
    Open(WaitFor(Storage->RecoverLastProjectAsync(Finder(), work)).value());
    return board();
  }
  static FilePath sessionFile(const char* name) {
    return ApplicationData::TemporaryFolder() / "sessions" / Sessions().at(0) / name;
  }
  /// As for what is too large to be copied.
  void crashWithoutCopies() {
    Crash();
    Disk::Delete(sessionFile("copies"));
  }
};

TEST_F(Recovery, ThrowsAwayWhatMayHaveCausedTheCrash) {
  OpenNew();
  WaitFor(Storage->WriteCurrentProjectStateAsync(Current));
  EXPECT_EQ(Sessions().value(0).size(), 18);
  Crash();
  EXPECT_FALSE(Recover());
  EXPECT_TRUE(log.Contains("Project marked unsafe"));
}

TEST_F(Recovery, StaysApartFromAPackageThatWasSavedSince) {
  work("old");
  Import("offer.doc", "the offer");
  const auto file = SaveAs("Plan");
  Import("spare.doc", "on no board");
  Current->RemoveFromWorkspace(Current->Workspace()[2]);
  Save();
  ShowPaper({{"text", "unsaved"}});
  Import("late.doc", "a late import");
  BackUp();
  Crash();

  Recover();  // Its loading is cancelled, and the project opened as it was saved.
  Open(file);
  ShowPaper({{"text", "newer"}});
  Save();
  Close();

  for (const char* why : {"the first start", "after a second crash"}) {
    EXPECT_THAT(recoveredBoard(), ElementsAre("old", "the offer", "unsaved", "a late import")) << why;
    EXPECT_TRUE(Current->IsNew() && Current->IsOutdated()) << why << ": a save has to ask for another name.";
    EXPECT_EQ(Current->ImportedItems().Count(), 3) << why;
    BackUp();
    Crash();
  }
  recoveredBoard();
  SaveAs("Mine");
  Open(file);
  EXPECT_THAT(board(), ElementsAre("old", "the offer", "newer"));
}

TEST_F(Recovery, GoesOnInItsProjectAfterAnUpdateOfTheProgram) {
  work("saved");
  const auto file = SaveAs("Plan");
  ShowPaper({{"text", "unsaved"}});
  BackUp();
  Crash();
  // Earlier versions knew a save by its date, and that of its file.
  JsonObject meta = ParseJsonObject(EntryOf(file, "meta.json")),
             place = ParseJsonObject(Disk::ReadAll(sessionFile("package.json")));
  meta.Remove("Saves");
  ZipWriter package(file->StorageFile()->Path());
  package.CreateEntryFromBytes(PrintJson(meta), "meta.json", CompressionLevel::NoCompression);
  Disk::WriteSafely(file->StorageFile()->Path(), package.ToBytes());
  const qint64 date = Core::UI::ProjectMetaData::Parse(PrintJson(meta)).LastWriteTime.toMSecsSinceEpoch();
  place.Set("Dates", JsonArray{date, date + 20});
  Disk::WriteSafely(sessionFile("package.json"), PrintJson(place));

  EXPECT_THAT(recoveredBoard(), ElementsAre("saved", "unsaved"));
  EXPECT_FALSE(Current->IsNew());
  Save();
}

TEST_F(Recovery, OpensWhatSomebodyElseHasSavedWhereItHasNoWorkOfItsOwn) {
  const auto isWaiting = [&] {  // Its first start comes before the share's.
    pullDrive();
    Open(Recover().value());
    Current->MarkUnmodified();
    BackUp();
    Crash();
    plugDriveIn();
  };
  const auto workInHistory = [&] { Current->AddToHistory(ShowPaper({{"text", "mine"}})->Instance()), Save(); };
  const auto refresh = [&] {
    BackUp();
    WaitFor(std::exchange(Current, {})->CloseAsync(UnsavedImports::Keep));
    Open(Recover().value());
  };
  const struct {
    const char* Why;
    std::function<void()> Happen;
    bool IsWork;
  } cases[] = {
      {"only looked at", [&] { BackUp(), Crash(); }, false},
      {"saved", [&] { ShowPaper({{"text", "mine"}}), BackUp(), Save(), Crash(); }, false},
      {"it ends early again", [&] { BackUp(), Crash(), Open(Recover().value()), Crash(); }, false},
      {"its universe comes late", [&] { BackUp(), Crash(), isWaiting(); }, false},
      {"written on", [&] { BackUp(), ShowPaper({{"text", "mine"}}), BackUp(), Crash(); }, true},
      {"written on since the save", [&] { Save(), ShowPaper({{"text", "mine"}}), BackUp(), Crash(); }, true},
      {"written on before a second end",
       [&] { BackUp(), Crash(), Open(Recover().value()), ShowPaper({{"text", "mine"}}), BackUp(), Crash(); }, true},
      {"written on, and its universe comes late",
       [&] { ShowPaper({{"text", "mine"}}), BackUp(), Crash(), isWaiting(); }, true},
      {"only in the history", [&] { workInHistory(), Crash(); }, true},
      {"only in the history, and it ends early after a refresh", [&] { workInHistory(), refresh(), Crash(); }, true},
  };
  for (const auto& [why, happen, isWork] : cases) {
    SCOPED_TRACE(why);
    OpenNew();
    const auto file = SaveAs("Plan");
    Open(file);
    happen();
    SaveAsSomebodyElse(file->StorageFile()->Path());

    const ProjectInfo found = Recover().value();
    EXPECT_EQ(found.IsOutdated, isWork);
    EXPECT_EQ(found.IsCrashed, isWork);
    EXPECT_EQ(found.ProjectFile != nullptr, !isWork);
    Open(found);
    Close();
    EXPECT_THAT(Sessions(), IsEmpty());
    Disk::Delete(Files / "source/Sales/_projects");
  }
}

TEST_F(Recovery, LeavesImportsThatSomebodyElseMayHaveSaved) {
  const std::pair<const char*, std::function<void()>> ends[] = {
      {"not saved", [] {}},
      {"recovered and not saved", [&] { BackUp(), Crash(), recoveredBoard(); }},
      {"recovered as damaged", [&] { Crash(), Recover(); }},
      {"saved as another project", [&] { SaveAs("Copy"); }},
  };
  for (const auto& [why, end] : ends) {
    OpenNew();
    const auto file = SaveAs("Plan");
    Import("offer.doc", "the offer");
    const QString offer = Current->Workspace()[0]->Item()->Id();
    SaveAsSomebodyElse(file->StorageFile()->Path(), /*isMadeFromIt=*/true,
                       PrintJson(JsonObject{{"References", JsonArray{JsonObject{{"RelativePath", offer}}}}}));
    Import("late.doc", "a late import");  // Its list must not hide the change.
    end();
    Close();
    EXPECT_THAT(Files.Tree().filter("/Plan/imported/offer"), ElementsAre(testing::_)) << why;
    Disk::Delete(Files / "source/Sales/_projects");
  }
}

TEST_F(Recovery, ARefreshStaysWithItsPackageAndKnowsThatItWasChanged) {
  work("mine");
  const auto file = SaveAs("Plan");
  EXPECT_FALSE(WaitFor(Current->LastSavedFileInfo()->HasChangedAsync()));
  BackUp();
  SaveAsSomebodyElse(file->StorageFile()->Path());
  WaitFor(std::exchange(Current, {})->CloseAsync(UnsavedImports::Keep));

  EXPECT_THAT(recoveredBoard(), ElementsAre("mine"));
  EXPECT_FALSE(Current->IsNew());
  const auto changed = WaitFor(Storage->LookAtPackageAsync(Current)).Latest;
  ASSERT_TRUE(changed);
  WaitFor(Storage->SaveProjectAsync(Current, {.Replaced = changed}));
  EXPECT_FALSE(WaitFor(Current->LastSavedFileInfo()->HasChangedAsync()));
}

TEST_F(Recovery, BacksUpWhileTheImportedFilesCannotBeFlushed) {
  std::promise<void> disk;
  const std::pair<const char*, std::function<void()>> drives[] = {
      {"dying", [] { throw IOException("Input/output error"); }},
      {"silent", [answer = disk.get_future().share()] { answer.wait(); }},
  };
  for (const auto& [why, flush] : drives) {
    OpenNew();
    const auto plan = SaveAs("Plan");
    Import("offer.doc", "the offer");
    ShowPaper({{"text", why}});
    Disk::SetChangeHook([&](Disk::Change change, const FilePath& path) {
      if (change == Disk::Change::Flush && path.ToString().contains("/imported/")) flush();
    });
    BackUp();
    if (why == QString("silent")) disk.set_value();
    Crash();
    Disk::SetChangeHook({});
    EXPECT_THAT(recoveredBoard(), ElementsAre("the offer", why));
  }
}

TEST_F(Recovery, GoesBackToItsOwnPackageAndNotToANamesake) {
  work("first");
  const auto first = SaveAs("Plan");
  work("second");
  const auto second = SaveAs("Plan");
  ShowPaper({{"text", "unsaved"}});
  BackUp();
  Crash();

  EXPECT_THAT(recoveredBoard(), ElementsAre("second", "unsaved"));
  EXPECT_TRUE(Current->IsCrashed() && !Current->IsNew());
  EXPECT_EQ(Save()->StorageFile()->Path(), second->StorageFile()->Path());
  Open(first);
  EXPECT_THAT(board(), ElementsAre("first"));
}

TEST_F(Recovery, TakesNoCopyForThePackageOfADriveThatIsAway) {
  OpenNew();
  const FilePath given = exportTo("stick/Given.kova"), stick = given.Parent();
  Open(ReadExternal(given));
  BackUp();
  Crash();
  Disk::Copy(stick, stick.Parent() / "another stick", Disk::IfTaken::Fail);
  Disk::Delete(stick);
  EXPECT_FALSE(Recover().value().ProjectFile);
}

TEST_F(Recovery, AsksNothingWhereOnlyTheAccentsOfItsFolderAreStoredOtherwise) {
  const QString name = QString("Été").normalized(QString::NormalizationForm_C);
  OpenNew();
  const FilePath folder = SaveAs(name)->StorageFile()->Path().Parent();
  ShowPaper({{"text", "mine"}});
  BackUp();
  Crash();
  Disk::Move(folder, folder.Parent() / name.normalized(QString::NormalizationForm_D), Disk::IfTaken::Fail);
  EXPECT_THAT(recoveredBoard(), ElementsAre("mine"));
  Save();
}

TEST_F(Recovery, IsNeverOlderThanTheLastSave) {
  work("backed up");
  ShowPaper({{"text", "only saved"}});
  SaveAs("Plan");
  Crash();
  EXPECT_THAT(recoveredBoard(), ElementsAre("backed up", "only saved"));
}

TEST_F(Recovery, HasWhatPeopleDoWhileASaveTakesItsTime) {
  work("before");
  SaveAs("Plan");
  ShowPaper({{"text", "saved"}});
  SilentMoment silence([&](Disk::Change change, const FilePath& path) {
    return change == Disk::Change::Flush && path.IsInside(Files / "source");
  });
  const auto saving = Storage->SaveProjectAsync(Current);
  silence.WaitUntilReached();
  ShowPaper({{"text", "meanwhile"}});
  BackUp();
  silence.End();
  WaitFor(saving);
  Crash();
  EXPECT_THAT(recoveredBoard(), ElementsAre("before", "saved", "meanwhile"));
}

TEST_F(Recovery, HasABackupThatSucceedsOnlyWhileASaveSendsItsFiles) {
  work("before");
  SaveAs("Plan");
  ShowPaper({{"text", "saved"}});
  std::atomic_bool isFull = true;
  SilentMoment silence([&, sessions = ApplicationData::TemporaryFolder() / "sessions"](auto change, const auto& path) {
    if (isFull && path.IsInside(sessions)) throw DiskFullException("Full.");
    return change == Disk::Change::Flush && path.IsInside(Files / "source");
  });
  const auto saving = Storage->SaveProjectAsync(Current);
  silence.WaitUntilReached();
  isFull = false;
  ShowPaper({{"text", "meanwhile"}});
  BackUp();
  silence.End();
  WaitFor(saving);
  Crash();
  EXPECT_THAT(recoveredBoard(), ElementsAre("before", "saved", "meanwhile"));
}

TEST_F(Recovery, HasWhatPeopleDoWhileAFilmFollowsThemIntoANewProject) {
  work("before");
  std::atomic_int step = 0;  // The disk waits at odd ones.
  const auto goOn = [&] { ++step, step.notify_all(); };
  const QScopeGuard end([&] { goOn(), Disk::SetChangeHook({}); });
  Disk::SetChangeHook([&](Disk::Change change, const FilePath& path) {
    const QString awaited = step == 0 ? "Plan.kova" : "film.doc";
    if (step % 2 == 1 || step > 2 || path.Name() != awaited || !path.IsInside(Files / "source")) return;
    if (change == Disk::Change::Rename) step.wait(++step);
  });
  const auto saving = Storage->SaveProjectAsync(Current, {.Store = ProjectStore::Universe, .NewName = "Plan"});
  WaitUntil([&] { return step == 1; });
  Import("film.doc", "a film");
  goOn();
  WaitUntil([&] { return step == 3; });
  ShowPaper({{"text", "meanwhile"}});
  BackUp();
  goOn();
  WaitFor(saving);
  Crash();
  EXPECT_TRUE(recoveredBoard().contains("meanwhile"));
}

TEST_F(Recovery, HearsNothingOfAProjectThatIsClosed) {
  work("done with");
  const auto closed = Current;
  const auto straggle = [&] {
    WaitFor(Storage->MarkCurrentProjectAsSafeAsync(closed));
    WaitFor(Storage->WriteCurrentProjectStateAsync(closed));
  };
  Close();
  straggle();
  EXPECT_THAT(Sessions(), IsEmpty());

  work("the next");
  straggle();
  Crash();
  EXPECT_THAT(recoveredBoard(), ElementsAre("the next"));
}

TEST_F(Recovery, HoldsNoFileOfASessionThatGoes) {
  work("done with");
  std::atomic<bool> isFree = false;
  Disk::SetChangeHook([&](Disk::Change change, const FilePath& path) {
    const bool isIts = change == Disk::Change::Delete && path.Name() == "session.lock";
    if (isIts) isFree = Disk::ProcessLock::TryTake(path).has_value();
  });
  Close();
  Disk::SetChangeHook({});
  EXPECT_TRUE(isFree) << "In a home folder on a network, it would keep the session's folder.";
}

TEST_F(Recovery, LeavesALiveSessionAloneAndOffersEachDeadOneInTurn) {
  work("older");
  Crash();
  work("newer");
  Crash();
  work("alive");
  const auto otherProgram = std::pair(Storage, Current);
  Crash();

  EXPECT_THAT(recoveredBoard(), ElementsAre("newer"));
  EXPECT_TRUE(log.Contains("Multiple crashed sessions ! (2)"));
  Close();
  EXPECT_THAT(recoveredBoard(), ElementsAre("older"));
  Close();
  EXPECT_FALSE(Recover());
  EXPECT_EQ(Sessions().size(), 1);
}

TEST_F(Recovery, OpensNobodysWorkToStrangers) {
  Settings.IsSharedMode = true;
  for (const char* text : {"theirs", "ours"}) {
    work(text);
    Crash();
  }
  EXPECT_FALSE(Recover());
  ASSERT_EQ(setAside().size(), 2);
  EXPECT_THAT(boardOf(setAside()[0]), ElementsAre("ours"));

  BackUp();  // As a refresh does.
  WaitFor(std::exchange(Current, {})->CloseAsync(UnsavedImports::Keep));
  EXPECT_THAT(recoveredBoard(), ElementsAre("ours"));
}

TEST_F(Recovery, EndsWithTheLoginOnASharedComputer) {
  Settings.IsSharedMode = true;
  Disk::CreateFolder(ApplicationData::SharedLocalFolder());
  Disk::WriteSafely(ApplicationData::SharedLocalFolder() / "shared-pc", QByteArray());
  work("theirs");
  Crash();
  EXPECT_FALSE(Recover());
  EXPECT_EQ(setAside().size(), 1);
  QDir(qEnvironmentVariable("XDG_RUNTIME_DIR") + "/Kova").removeRecursively();
  EXPECT_EQ(setAside().size(), 0);
}

TEST_F(Recovery, FilesOnASharedComputersDiskGoWithTheirSession) {
  Settings.IsSharedMode = true;
  Disk::CreateFolder(ApplicationData::SharedLocalFolder());
  Disk::WriteSafely(ApplicationData::SharedLocalFolder() / "shared-pc", QByteArray());
  const auto onDisk = [] {
    QStringList names;
    for (const Disk::Entry& each : Disk::ListDeep(ApplicationData::TemporaryFolder()))
      if (!each.IsFolder) names.append(each.Path.Name());
    return names;
  };
  const auto crashWithFilm = [&] {
    work("written");
    Import("film.doc", "a film");
    BackUp();
    Crash();
    EXPECT_THAT(onDisk(), ElementsAre("film.doc"));
    WaitFor(Storage->ForgetVisitorsAsync());  // As each start does.
  };
  crashWithFilm();
  EXPECT_FALSE(Recover());
  WaitFor(Storage->ClearTemporaryFolderAsync());
  EXPECT_THAT(boardOf(setAside().at(0)), ElementsAre("written", "a film"));
  const auto saved = SaveAs("Plan");
  Close();
  WaitUntil([&] { return onDisk().isEmpty(); });
  Open(saved);
  EXPECT_THAT(board(), ElementsAre("written", "a film"));

  crashWithFilm();
  EXPECT_THAT(onDisk(), ElementsAre("film.doc"));
  QDir(qEnvironmentVariable("XDG_RUNTIME_DIR") + "/Kova").removeRecursively();  // As a power cut does.
  WaitFor(Storage->ForgetVisitorsAsync());
  EXPECT_THAT(onDisk(), testing::IsEmpty());
}

TEST_F(Recovery, ForgetsWhatAKiosksVisitorsHaveDone) {
  work("presenter's");
  Crash();
  OpenNew();
  Current->IsKiosk = true;
  BackUp();
  Crash();
  const auto hasState = [](const QString& session) {
    return Disk::Exists(ApplicationData::TemporaryFolder() / "sessions" / session / "state.json");
  };
  EXPECT_EQ(std::ranges::count_if(Sessions(), hasState), 1) << "the kiosk may never start again";
  WaitFor(Storage->ForgetVisitorsAsync());
  EXPECT_EQ(Sessions().size(), 1);
  EXPECT_THAT(recoveredBoard(), ElementsAre("presenter's"));
}

TEST_F(Recovery, KeepsWorkThatItsUserHasNotSeenYet) {
  work("precious");
  Crash();
  Recover();
  OpenNew();
  Close();

  Current = Project::Create(ToDescription(Recover().value()), LentEnvironment());
  WaitFor(Storage->PrepareCurrentProjectAsync(Current));
  Close();  // Cancelled while it was loading.
  EXPECT_THAT(recoveredBoard(), ElementsAre("precious"));
}

TEST_F(Recovery, OffersAtOnceTheSessionThatWasKept) {
  work("before the refresh");
  Import("offer.doc", "the offer");
  BackUp();
  WaitFor(std::exchange(Current, {})->CloseAsync(UnsavedImports::Keep));
  EXPECT_THAT(recoveredBoard(), ElementsAre("before the refresh", "the offer"));
}

TEST_F(Recovery, GoesOnInItsPackageWithoutItsUniverse) {
  work("a note");
  Show("a.doc");
  Import("offer.doc", "the offer");
  const auto file = SaveAs("Plan", ProjectStore::Local);
  ShowPaper({{"text", "unsaved"}});
  BackUp();
  Crash();
  pullDrive();
  const auto listing = WaitFor(Source->GetOrCreateEmptyUniverseAsync());

  EXPECT_THAT(recoveredBoard(), ElementsAre("a note", "the offer", "unsaved"));
  EXPECT_EQ(Current->UniverseInfo()->UId(), listing->UId()) << "The start page would show another location.";
  EXPECT_EQ(Save()->StorageFile()->Path(), file->StorageFile()->Path());
  Close();
  plugDriveIn();
  Open(file);
  EXPECT_THAT(board(), UnorderedElementsAre("a note", "the offer", "unsaved", "a.doc"));
}

TEST_F(Recovery, WaitsForItsUniverseWithWhatWasClosed) {
  OpenNew();
  const auto shown = Show("a.doc");
  const auto page = ItemInstance::From(shown->Instance())->GetOrCreatePage("2");
  WaitFor(page->Annotation()->AppendAsync(Ink::InkStroke({{1, 2}, {30, 40}}, {})));
  SaveAs("Plan", ProjectStore::Local);
  Current->AddToHistory(shown->Instance());
  Current->RemoveFromWorkspace(shown);
  BackUp();
  Crash();
  pullDrive();

  Open(Recover().value());
  EXPECT_TRUE(Current->AwaitsUniverse());
  Save();
  EXPECT_TRUE(Current->AwaitsUniverse()) << "No save has the history.";
  Crash();
  plugDriveIn();
  Open(Recover().value());
  EXPECT_TRUE(HistoryHoldsWork(*Current));
  EXPECT_FALSE(Current->AwaitsUniverse());
}

TEST_F(Recovery, KeepsAnItemWhoseFileIsAwayWithAllThatIsOnIt) {
  const auto annotate = [&] {
    const auto photo = ItemInstance::From(Show("a.doc")->Instance());
    const auto page = photo->GetOrCreatePage("2");
    WaitFor(page->Annotation()->AppendAsync(Ink::InkStroke({{1, 2}, {30, 40}}, {})));
    Current->CreateItemInstance(ShowPaper()->Item(), page, {{"text", "stuck on"}});
  };
  const auto onThePhoto = [&]() -> QStringList {
    for (const auto& shown : Current->Workspace()) {
      if (shown->Item()->Id() != u"a.doc") continue;
      const auto page = shown->Instance()->FindPage("2");
      return {page->Annotation()->IsEmpty() ? "no ink" : "ink", page->Instances().at(0)->Data().GetValue("text", "")};
    }
    return {"no photo"};
  };
  const QString photo = (Files / "source/Sales/a.doc").ToString(), away = photo + ".away";
  OpenNew();
  annotate();
  BackUp();
  Crash();

  QFile::rename(photo, away);
  Open(Recover().value());
  EXPECT_THAT(onThePhoto(), ElementsAre("no photo"));
  EXPECT_EQ(Current->Missing.Items.size(), 1);
  BackUp();
  const auto file = SaveAs("Plan");
  Crash();

  QFile::rename(away, photo);
  Open(Recover().value());
  EXPECT_THAT(onThePhoto(), ElementsAre("ink", "stuck on"));
  Open(file);
  EXPECT_THAT(onThePhoto(), ElementsAre("ink", "stuck on"));
  EXPECT_THAT(Current->Missing.Items, IsEmpty());
}

TEST_F(Recovery, KnowsTheUniverseThatComesLate) {
  OpenNew();
  ShowPaper()->AttachTo(Show("a.doc"));
  BackUp();
  Crash();

  pullDrive();
  for (int start = 0; start < 2; ++start) {
    EXPECT_THAT(recoveredBoard(), IsEmpty());
    EXPECT_EQ(Current->MissingUniverse(), Universe->UId());
    BackUp();
    Crash();
  }

  plugDriveIn();
  EXPECT_THAT(recoveredBoard(), ElementsAre("a.doc"));
  EXPECT_EQ(Current->UniverseInfo()->UId(), Universe->UId());
}

TEST_F(Recovery, ReturnsToWhatWasSavedWhileItsUniverseWasAway) {
  for (const bool isOfEarlierVersion : {false, true}) {
    SCOPED_TRACE(isOfEarlierVersion);
    OpenNew();
    Import("offer.doc", "the offer");
    const auto first = SaveAs("Plan");
    if (isOfEarlierVersion) saveWithEarlierVersion(first);
    BackUp();
    Crash();
    pullDrive();
    recoveredBoard();
    plugDriveIn();
    const auto file =
        WaitFor(Storage->SaveProjectAsync(Current, {.Store = ProjectStore::Universe,
                                                    .NewName = "Plan",
                                                    .Universe = WaitFor(Source->GetOrCreateEmptyUniverseAsync())}));

    ProjectInfo saved = WaitFor(file->GetProjectAsync());
    saved.Universe = Universe;  // It says whose it is.
    Open(saved);
    ShowPaper({{"text", "unsaved"}});
    BackUp();
    crashWithoutCopies();
    EXPECT_THAT(recoveredBoard(), UnorderedElementsAre("the offer", "unsaved"));
    EXPECT_EQ(Save()->StorageFile()->Path(), file->StorageFile()->Path());
    Close();
    Disk::Delete(Files / "source/_emptyUniverse");
    Disk::Delete(Files / "source/Sales/_projects");
  }
}

TEST_F(Recovery, ReturnsToAPackageWhoseDriveComesLate) {
  for (const bool isSilent : {false, true}) {
    OpenNew();
    const auto file = SaveAs("Plan");
    ShowPaper({{"text", "unsaved"}});
    Import("offer.doc", "the offer");  // Beside the package.
    BackUp();
    Crash();

    pullDrive();
    std::promise<void> silence;
    const auto wait = [answer = silence.get_future().share()] { return answer.wait(), true; };
    if (isSilent) EXPECT_THROW(WaitFor(AskDisk(Files / "source", wait, 0ms)), TimeoutException);
    looksAtPlan = 0;
    EXPECT_THAT(recoveredBoard(), UnorderedElementsAre("the offer", "unsaved"));
    if (isSilent) EXPECT_EQ(looksAtPlan, 0) << "They would wait for ever.";
    silence.set_value();
    Import("late.doc", "came meanwhile");
    BackUp();
    Crash();

    plugDriveIn();
    EXPECT_THAT(recoveredBoard(), UnorderedElementsAre("the offer", "unsaved", "came meanwhile"));
    EXPECT_FALSE(Current->IsNew());
    EXPECT_EQ(Save()->StorageFile()->Path(), file->StorageFile()->Path());
  }
}

TEST_F(Recovery, ReturnsToAPackageWhoseDriveHasAnotherPathNow) {
  OpenNew();
  SaveAs("Plan");
  Import("offer.doc", "the offer");
  BackUp();
  crashWithoutCopies();
  Disk::Move(Files / "source", Files / "elsewhere", Disk::IfTaken::Fail);
  Source = MakeShared<LocalUniverseSource>(nullptr, Files.Folder("elsewhere"), UniverseOrigin::Local,
                                           UniverseSourceNames{.Name = "Documents"}, [this] { return Settings; });
  EXPECT_THAT(recoveredBoard(), ElementsAre("the offer"));
  EXPECT_TRUE(Save()->StorageFile()->Path().IsInside(Files / "elsewhere"));
}

TEST_F(Recovery, KeepsWhatIsImportedWhileTheDriveOfItsPackageIsAway) {
  OpenNew();
  const auto file = SaveAs("Plan");
  pullDrive();
  Import("late.doc", "came meanwhile");
  const auto onlyCopy = FileAt(Files.Write("desk/offer.doc", "the offer"));
  WaitFor(Current->Imported().CreateFileImportItem(onlyCopy, /*move=*/true)->EnsureLoadedAsync());
  BackUp();
  Crash();

  plugDriveIn();
  for (int start = 0; start < 2; ++start) {
    EXPECT_THAT(recoveredBoard(), ElementsAre("came meanwhile"));
    BackUp();
    Crash();
  }
  recoveredBoard();
  EXPECT_EQ(Save()->StorageFile()->Path(), file->StorageFile()->Path());
  Open(file);
  EXPECT_THAT(board(), ElementsAre("came meanwhile"));
  EXPECT_EQ(Current->ImportedItems().Snapshot().size(), 2u);
}

TEST_F(Recovery, GivesWhatIsImportedWhileTheDriveIsAwayANameAndAPlaceOfItsOwn) {
  for (const bool crashes : {false, true}) {
    OpenNew();
    Import("offer.doc", "the offer");
    const auto file = SaveAs("Plan");
    pullDrive();
    Current->Imported().RemoveItem(Current->Imported().Items()[0]);
    Import("offer.doc", "a better offer");
    BackUp();
    if (crashes) Crash();

    plugDriveIn();
    if (crashes) recoveredBoard();
    Save();
    Import("late.doc", "came later");
    EXPECT_EQ(Current->ImportedItems().Snapshot().size(), 2u);
    Save();
    Open(file);
    EXPECT_THAT(board(), ElementsAre("a better offer", "came later"));
    EXPECT_EQ(Current->ImportedItems().Snapshot().size(), 2u);
  }
}

TEST_F(Recovery, ItsFirstSaveFetchesTheFilesOfADriveThatComesLate) {
  for (const bool crashesAgain : {false, true}) {
    OpenNew();
    SaveAs("Plan");
    Import("offer.doc", "the offer");
    Capture("a picture");
    BackUp();
    crashWithoutCopies();

    pullDrive();
    EXPECT_THAT(recoveredBoard(), IsEmpty());
    SaveAs("Early", ProjectStore::Local);
    EXPECT_EQ(Current->Missing.Files.size(), 2);
    BackUp();
    if (crashesAgain) Crash();

    plugDriveIn();
    if (crashesAgain) EXPECT_THAT(recoveredBoard(), UnorderedElementsAre("the offer", "a picture"));
    Open(Save());
    EXPECT_THAT(board(), UnorderedElementsAre("the offer", "a picture"));
  }
}

TEST_F(Recovery, TakesTheFilesAlongOnceTheirDriveIsBack) {
  OpenNew();
  SaveAs("Plan");
  Import("Offer.doc", "the offer");
  BackUp();
  crashWithoutCopies();
  pullDrive();
  EXPECT_THAT(recoveredBoard(), IsEmpty());
  plugDriveIn();
  const auto copy = SaveAs("Copy", ProjectStore::Local);
  EXPECT_TRUE(Current->Missing.Files.empty());
  Open(copy);
  EXPECT_THAT(board(), ElementsAre("the offer"));
}

TEST_F(Recovery, StaysApartWithTheFilesThatItsPackageLacks) {
  OpenNew();
  SaveAs("Plan");
  Import("offer.doc", "the offer");
  pullDrive();
  const auto copy = SaveAs("Copy", ProjectStore::Local);
  BackUp();
  SaveAsSomebodyElse(copy->StorageFile()->Path());
  Crash();

  plugDriveIn();
  EXPECT_THAT(recoveredBoard(), ElementsAre("the offer"));
  EXPECT_TRUE(Current->IsNew() && Current->IsOutdated());
  Open(SaveAs("Mine"));
  EXPECT_THAT(board(), ElementsAre("the offer"));
}

TEST_F(Recovery, LooksForTheFilesOfACloudNowhereOnThisComputer) {
  OpenNew();
  const auto plan = SaveAs("Plan");
  Import("offer.doc", "the offer");
  BackUp();
  const FilePath place = sessionFile("package.json");
  Disk::WriteSafely(place, Disk::ReadAll(place).replace(plan->StorageFile()->Path().ToString().toUtf8(), ""));
  crashWithoutCopies();
  pullDrive();

  recoveredBoard();
  SaveAs("Copy", ProjectStore::Local);
  ASSERT_EQ(Current->Missing.Files.size(), 1);
  EXPECT_EQ(Current->Missing.Files[0].Path, "");
}

TEST_F(Recovery, FindsTheFilesOfADriveThatWasAwayWhereverItsSaveWasKilled) {
  bool hasStruck = true;
  for (int step = 0; hasStruck && !HasFailure(); ++step) {
    OpenNew();
    const auto plan = SaveAs("Plan");
    Import("offer.doc", "the offer");
    BackUp();
    pullDrive();
    std::optional<Sabotage> sabotage(std::in_place, Mishap::Kill, step);
    try {
      SaveAs("Copy", ProjectStore::Local);
    } catch (const DiskFullException&) {
    }
    Settle();
    hasStruck = sabotage->HasStruck();
    sabotage.reset();
    Crash();

    plugDriveIn();
    EXPECT_THAT(recoveredBoard(), ElementsAre("the offer")) << "killed at step " << step;
    Close();
    Disk::Delete(plan->StorageFile()->Path().Parent());
  }
}

TEST_F(Recovery, OutlivesOneMoreEarlyEndAndThenWaitsForItsUser) {
  for (const char* text : {"first", "second"}) {
    work(text);
    Crash();
    for (int earlyEnd = 0; earlyEnd < 2; ++earlyEnd) {
      EXPECT_THAT(recoveredBoard(), ElementsAre(text));
      Crash();
    }
    EXPECT_FALSE(Recover());
  }
  ASSERT_EQ(setAside().size(), 2);
  EXPECT_THAT(boardOf(setAside()[0]), ElementsAre("second"));
  Crash();  // It does it again.
  EXPECT_FALSE(Recover());
  ASSERT_EQ(setAside().size(), 2);

  WaitFor(Storage->DiscardSetAsideAsync(setAside()[0]));
  EXPECT_THAT(boardOf(setAside().at(0)), ElementsAre("first"));
  Close();
  EXPECT_THAT(setAside(), IsEmpty());
}

TEST_F(Recovery, SetsAsideWhatIsDamagedAndOpensWhatIsLeftOfIt) {
  const struct {
    const char* Why;
    const char* File;
    QByteArray Good, Bad;
    QStringList Board;
  } cases[] = {
      {"one byte of the record", "meta.json", "\"FileVersion\"", "\"FileVersion", {"a.doc", "precious"}},
      {"the universe in it", "meta.json", "Sales", "S\"les", {"precious"}},
      {"the state", "state.json", "}", "", {}},
  };
  for (const auto& c : cases) {
    OpenNew();
    Show("a.doc");
    ShowPaper({{"text", "precious"}});
    BackUp();
    Crash();
    const FilePath path = sessionFile(c.File);
    QByteArray text = Disk::ReadAll(path);
    ASSERT_TRUE(text.contains(c.Good)) << c.Why;
    Disk::WriteSafely(path, text.replace(c.Good, c.Bad));

    if (c.Board.isEmpty()) {
      EXPECT_THAT([&] { recoveredBoard(); }, ThrowsMessage<InvalidDataException>(HasSubstr("recovered work")));
      Close();
    }
    EXPECT_FALSE(Recover()) << c.Why;
    ASSERT_EQ(setAside().size(), 1) << c.Why;
    if (!c.Board.isEmpty()) EXPECT_EQ(boardOf(setAside()[0]), c.Board) << c.Why;
    Close();
    for (const SetAsideWork& work : setAside()) WaitFor(Storage->DiscardSetAsideAsync(work));
  }
}

TEST_F(Recovery, KnowsWhatItsPackageLacksAlsoWhenItsRecordIsDamaged) {
  OpenNew();
  SaveAs("Plan");
  Import("offer.doc", "the offer");
  pullDrive();
  SaveAs("Copy", ProjectStore::Local);
  BackUp();
  Crash();
  const FilePath record = sessionFile("meta.json");
  Disk::WriteSafely(record, Disk::ReadAll(record).replace("\"FileVersion\"", "\"FileVersion"));

  plugDriveIn();
  EXPECT_FALSE(Recover());
  EXPECT_THAT(boardOf(setAside().at(0)), ElementsAre("the offer"));
}

TEST_F(Recovery, NeverUndoesASaveThatTheSessionCouldNotFollow) {
  for (const bool hasRoomAgain : {false, true}) {
    work("backed up");
    const auto file = SaveAs("Plan");
    ShowPaper({{"text", "only saved"}});
    Disk::SetChangeHook([](Disk::Change, const FilePath& path) {
      if (path.Name() == "state.json") throw DiskFullException("Full.");  // All else is small, and fits.
    });
    Save();
    Disk::SetChangeHook({});
    if (hasRoomAgain) {
      ShowPaper({{"text", "later"}});
      WaitFor(Storage->WriteCurrentProjectStateAsync(Current));
    }
    Crash();

    if (hasRoomAgain) {
      EXPECT_THAT(recoveredBoard(), ElementsAre("backed up", "only saved", "later"));
    } else {
      EXPECT_FALSE(Recover());
      Open(file);
      EXPECT_THAT(board(), ElementsAre("backed up", "only saved"));
    }
  }
}

TEST_F(Recovery, RemembersWhichImportsWereInNoSave) {
  const struct {
    const char* Why;
    bool IsSaved;
  } cases[] = {{"saved", true}, {"not saved", false}};
  for (const auto& c : cases) {
    OpenNew();
    ShowPaper();
    SaveAs("Plan");
    Import("offer.doc", "the offer");
    BackUp();
    if (c.IsSaved) Save();
    Crash();
    recoveredBoard();
    Close();
    EXPECT_EQ(Files.Tree().filter("_projects").filter("the offer").size(), c.IsSaved ? 1 : 0) << c.Why;
    Disk::Delete(Files / "source/Sales/_projects");
  }
}

TEST_F(Recovery, ThrowsAwayNothingThatASaveHasTakenWhichWasKilled) {
  bool hasStruck = true;
  for (int step = 0; hasStruck && !HasFailure(); ++step) {
    OpenNew();
    const auto plan = SaveAs("Plan");
    Open(plan);
    Import("offer.doc", "the offer");
    std::optional<Sabotage> sabotage(std::in_place, Mishap::Kill, step);
    WaitFor(FailureOf(Storage->SaveProjectAsync(Current)));
    Settle();
    hasStruck = sabotage->HasStruck();
    sabotage.reset();
    Crash();
    Recover();  // The session is unsafe until its first save has come to the end.
    Close();
    Open(plan);
    EXPECT_THAT(Current->Missing.Items, IsEmpty()) << "killed at step " << step;
    Close();
    Disk::Delete(Files / "source/Sales/_projects");
  }
}

TEST_F(Recovery, LeavesDeletedWhatSomebodyHasDeletedFromItsFolder) {
  OpenNew();
  const auto picture = FileAt(Files.Write("desk/offer.doc", "the offer"));
  WaitFor(Current->Imported().CreateFileImportItem(picture)->EnsureLoadedAsync());
  const FilePath folder = SaveAs("Plan")->StorageFile()->Path().Parent();
  BackUp();
  Crash();
  Disk::Delete(folder / "imported/offer.doc");

  recoveredBoard();
  EXPECT_EQ(Current->ImportedItems().Count(), 0);
  Open(Save());
  EXPECT_EQ(Current->ImportedItems().Count(), 0);
}

TEST_F(Recovery, CountsAnImportAsUnsavedThatNoBackupHasFollowed) {
  OpenNew();
  Open(SaveAs("Plan"));
  BackUp();
  Import("offer.doc", "the offer");
  Crash();
  Open(Recover().value());
  EXPECT_EQ(Current->ImportedItems().Count(), 1);
  EXPECT_TRUE(Current->IsCrashed()) << "Nobody would be asked about it.";
}

TEST_F(Recovery, BringsNothingBackThatItsUserHasRemoved) {
  OpenNew();
  Import("offer.doc", "the offer");
  SaveAs("Plan");
  BackUp();
  Settle();  // Until the session has a copy.
  Current->Imported().RemoveItem(Current->ImportedItems()[0]);
  Save();
  Crash();
  recoveredBoard();
  EXPECT_TRUE(Current->ImportedItems().IsEmpty());
}

TEST_F(Recovery, LeavesARemovedFileInItsProjectButNotOnTheBoard) {
  const struct {
    const char* Why;
    bool IsSaved, SavesAgain;
    int FilesLeft;
  } cases[] = {
      {"never saved", false, true, 1},
      {"saved, and not again", true, false, 2},
      {"saved twice", true, true, 1},
  };
  for (const auto& c : cases) {
    OpenNew();
    Import("offer.doc", "the offer");
    Import("price.doc", "the price");
    if (c.IsSaved) SaveAs("Plan");
    Current->Imported().RemoveItem(Current->ImportedItems()[0]);
    BackUp();
    Crash();
    EXPECT_THAT(recoveredBoard(), ElementsAre("the price")) << c.Why;
    EXPECT_EQ(Current->ImportedItems().Count(), 1) << c.Why;

    if (c.SavesAgain) SaveAs("Next");
    Close();
    EXPECT_EQ(Files.Tree().filter("/imported/").filter(c.SavesAgain ? "Next" : "Plan").size(), c.FilesLeft) << c.Why;
    Disk::Delete(Files / "source/Sales/_projects");
  }
}

TEST_F(Recovery, SweepsOnlyWhatDeadProgramsHaveLeftHalfWritten) {
  OpenNew();
  const auto file = SaveAs("Plan");
  Close();
  const FilePath projects = Files / "source/Sales/_projects";
  Files.Write("source/Sales/_projects/Plan/imported/.~kova-0123456789ab", "half a film");
  Files.Write("source/Sales/_projects/.~kova-ba9876543210/imported/film.doc", "of a first save");
  Files.Write("source/Sales/_projects/.~kova-notes", "a user's");
  const Disk::OpenFile inTheMaking(projects / ".~kova-aaaaaaaaaaaa", Disk::OpenFile::Mode::CreateNew);
  Open(file);
  Settle();

  const QStringList left = QDir(projects.ToString()).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot);
  EXPECT_THAT(left, UnorderedElementsAre(".~kova-aaaaaaaaaaaa", ".~kova-notes", "Plan"));
  EXPECT_FALSE(Files.Has("source/Sales/_projects/Plan/imported/.~kova-0123456789ab"));
}

TEST_F(Recovery, GivesAMovedFileBackUnlessItWasSaved) {
  bool isOfEarlierVersion = false;
  const auto crash = [&] {
    Crash();
    if (!isOfEarlierVersion) return;
    const QString desk = (Files / "desk/offer.doc").ToString();
    Disk::WriteSafely(sessionFile("moved.json"), PrintJson(JsonObject{{"imported/offer.doc", desk}}));
    Disk::Delete(sessionFile("imports.json"));
  };
  const struct {
    const char* Why;
    std::function<void()> Then;
    bool ComesBack;
  } cases[] = {
      {"the session was unsafe", [&] { crash(), Recover(); }, true},
      {"recovered and thrown away", [&] { BackUp(), crash(), recoveredBoard(); }, true},
      {"recovered and saved", [&] { BackUp(), crash(), recoveredBoard(), SaveAs("Plan"); }, false},
  };
  for (const bool isEarlier : {false, true}) {
    for (const auto& c : cases) {
      SCOPED_TRACE(testing::Message() << c.Why << ", of an earlier version: " << isEarlier);
      isOfEarlierVersion = isEarlier;
      OpenNew();
      const auto onlyCopy = FileAt(Files.Write("desk/offer.doc", "the offer"));
      WaitFor(Current->Imported().CreateFileImportItem(onlyCopy, /*move=*/true)->EnsureLoadedAsync());
      ASSERT_FALSE(Files.Has("desk/offer.doc"));
      c.Then();
      Close();
      EXPECT_THAT(Files.Tree().filter("offer"),
                  ElementsAre(c.ComesBack ? "desk/offer.doc=the offer"
                                          : "source/Sales/_projects/Plan/imported/offer.doc=the offer"));
      EXPECT_THAT(Sessions(), IsEmpty());
      Disk::Delete(Files / "source/Sales/_projects");
    }
  }
}

TEST_F(Recovery, SurvivesTheClearingOfTemporaryFiles) {
  work("precious");
  const auto beingSent = WaitFor(Storage->CreateTempExportProjectFileAsync(SaveAs("Plan")));
  const FilePath litter = ApplicationData::TemporaryFolder() / "litter.jpg";
  Disk::WriteSafely(litter, "x");
  const FilePath exports = ExportedFiles::Folder(), mailed = exports / "mailed/a.txt", saved = exports / "saved/a.txt";
  for (const FilePath& file : {mailed, saved}) {
    Disk::CreateFolder(file.Parent());
    Disk::WriteSafely(file, "x");
  }
  ExportedFiles::Keep({mailed});
  WaitFor(Storage->ClearTemporaryFolderAsync());

  EXPECT_FALSE(Disk::Exists(litter));
  EXPECT_FALSE(Disk::Exists(saved));
  EXPECT_TRUE(Disk::Exists(mailed));
  EXPECT_TRUE(Disk::Exists(beingSent->StorageFile()->Path()));
  Crash();
  EXPECT_THAT(recoveredBoard(), ElementsAre("precious"));
}

TEST_F(Recovery, WhatCannotGoKeepsNoOtherTemporaryFile) {
  const FilePath stuck = ApplicationData::TemporaryFolder() / "a.jpg", other = stuck.Parent() / "b.jpg";
  for (const FilePath& file : {stuck, other}) Disk::WriteSafely(file, "x");
  Disk::SetChangeHook([stuck](Disk::Change, const FilePath& path) {
    if (path == stuck) throw IOException("It is being written.");
  });
  const Subscription afterwards([] { Disk::SetChangeHook({}); });
  EXPECT_TRUE(WaitFor(FailureOf(Storage->ClearTemporaryFolderAsync())));
  EXPECT_FALSE(Disk::Exists(other));
}

// Each operation is stopped at its first step on the disk, then at its second, and so on until it gets through.

const QStringList OldBoard{"old note", "old import", "old capture"};
const QStringList NewBoard = OldBoard + QStringList{"new note", "new import"};

struct Operation {
  const char* Name;
  /// Whether the project is open, with the new board, when the operation begins.
  enum { Closed, OpenStored, OpenOutside } Start;
  /// Gives the package that it claims to have written, if any.
  std::shared_ptr<IProjectFileInfo> (*Run)(StoredProjects&, const ProjectInfo& stored);
};

const Operation operations[] = {
    {"Save", Operation::OpenStored, [](StoredProjects& app, const ProjectInfo&) { return app.Save(); }},
    {"SaveAs", Operation::OpenStored, [](StoredProjects& app, const ProjectInfo&) { return app.SaveAs("Copy"); }},
    {"SaveOutside", Operation::OpenOutside, [](StoredProjects& app, const ProjectInfo&) { return app.Save(); }},
    {"BackUp", Operation::OpenStored,
     [](StoredProjects& app, const ProjectInfo&) { return app.BackUp(), std::shared_ptr<IProjectFileInfo>(); }},
    {"Rename", Operation::Closed,
     [](StoredProjects& app, const ProjectInfo& stored) {
       return WaitFor(app.Storage->RenameProjectAsync(stored, "Renamed")).ProjectFile;
     }},
    {"RenameOpen", Operation::OpenStored,
     [](StoredProjects& app, const ProjectInfo&) {
       return WaitFor(app.Storage->RenameProjectAsync(app.Current, "Renamed")).ProjectFile;
     }},
    {"Export", Operation::Closed,
     [](StoredProjects& app, const ProjectInfo& stored) {
       return WaitFor(app.Storage->CreateTempExportProjectFileAsync(stored.ProjectFile));
     }},
};

class Interrupted : public testing::TestWithParam<Operation> {
 protected:
  static ProjectInfo setUp(StoredProjects& app) {
    app.OpenNew();
    app.ShowPaper({{"text", "old note"}});
    app.Import("old.doc", "old import");
    app.Capture("old capture");
    auto file = app.SaveAs("Plan");
    app.Close();
    if (GetParam().Start == Operation::OpenOutside) file = WaitFor(app.Storage->CreateTempExportProjectFileAsync(file));

    const ProjectInfo stored = WaitFor(file->GetProjectAsync());
    if (GetParam().Start == Operation::Closed) return stored;
    app.Open(stored);
    app.BackUp();
    app.ShowPaper({{"text", "new note"}});
    app.Import("new.doc", "new import");
    return stored;
  }

  /// Tells whether the mishap came before the operation's end.
  static bool runUntil(Mishap mishap, int step) {
    const QString name = GetParam().Name;
    StoredProjects app;
    const ProjectInfo stored = setUp(app);

    std::optional<Sabotage> sabotage(std::in_place, mishap, step);
    std::optional<std::shared_ptr<IProjectFileInfo>> result;
    try {
      result = GetParam().Run(app, stored);
    } catch (const DiskFullException&) {
      if (app.Current) EXPECT_TRUE(app.Current->ModifiedSinceLastSave());
    }
    Settle();
    const bool hasStruck = sabotage->HasStruck();
    EXPECT_TRUE(hasStruck || result);
    sabotage.reset();
    app.Crash();

    const auto oldOrNew = testing::AnyOf(OldBoard, NewBoard);
    if (GetParam().Start != Operation::Closed) {
      app.Open(app.Recover().value());
      EXPECT_FALSE(app.Current->IsNew());
      if (result && name == u"BackUp")
        EXPECT_EQ(BoardOf(*app.Current), NewBoard);
      else
        EXPECT_THAT(BoardOf(*app.Current), oldOrNew);
    }

    auto files = app.List();
    EXPECT_EQ(files.size(), name == u"SaveAs" && result ? 2u : 1u);
    if (stored.ProjectFile->IsExternal()) files.push_back(stored.ProjectFile);
    for (const auto& file : files) {
      app.Open(file);
      EXPECT_THAT(BoardOf(*app.Current), oldOrNew);
    }

    if (result && *result) {
      app.Open(*result);
      EXPECT_EQ(BoardOf(*app.Current), name.startsWith(u"Save") ? NewBoard : OldBoard);
      if (name.startsWith(u"Rename")) EXPECT_EQ(app.Current->Name(), "Renamed");
    }
    return hasStruck;
  }

  LogRecorder log;
};

TEST_P(Interrupted, LeavesTheOldProjectOrTheNewWholeAndNeverClaimsTooMuch) {
  for (const Mishap mishap : {Mishap::Kill, Mishap::FullDisk}) {
    int step = 0;
    for (bool hasStruck = true; hasStruck && !HasFailure(); ++step) {
      SCOPED_TRACE(testing::Message() << (mishap == Mishap::Kill ? "killed" : "disk full") << " at step " << step);
      hasStruck = runUntil(mishap, step);
    }
    EXPECT_GT(step, 4) << "The hook does not see the operation.";
  }
}

INSTANTIATE_TEST_SUITE_P(Storage, Interrupted, testing::ValuesIn(operations),
                         [](const auto& each) { return each.param.Name; });

}  // namespace
}  // namespace Ivra::Testing
