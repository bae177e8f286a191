#include <sys/inotify.h>
#include <unistd.h>

#include "Ivra.Core.UI/Storage/Projects/ProjectListing.h"
#include "Ivra.Core.UI/Storage/Universes/CloudUniverseSource.h"
#include "Ivra.Core.UI/Storage/Universes/UniverseInfo.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/FolderGoneException.h"
#include "StoredProjectTest.h"
#include "Support/SilentDrive.h"

namespace Ivra::Testing {
namespace {

class Saving : public StoredProjectTest {
 protected:
  QString pathOf(const std::shared_ptr<IProjectFileInfo>& file) const {
    return file->StorageFile()->Path().RelativeTo(Files / "source/Sales/_projects").value_or("elsewhere");
  }
  QString find(const QString& id) const {
    const auto file = WaitFor(Universe->GetProjectFileAsync(id));
    return file ? pathOf(file) : "nothing";
  }
  /// As the application does while the universe is away.
  void openAlone(const std::shared_ptr<IProjectFileInfo>& file) {
    ProjectInfo project = WaitFor(file->GetProjectAsync());
    project.Universe = UniverseInfo::DefaultEmptyUniverse();
    Open(project);
  }
  ProjectInfo saved(const QString& name) { return WaitFor(SaveAs(name)->GetProjectAsync()); }
};

TEST_F(Saving, KeepsWhateverWasImportedOrCapturedWheneverAndIntoWhatever) {
  const auto recover = [&] {
    BackUp();
    Crash();
    Open(Recover().value());
  };
  const auto openOutside = [&] { Open(ReadExternal(exportTo("Given.kova"))); };
  const std::pair<const char*, std::function<void()>> projects[] = {
      {"new", [] {}},
      {"just saved", [&] { SaveAs("First"); }},
      {"saved and opened", [&] { Open(SaveAs("First", ProjectStore::Local)); }},
      {"renamed while open", [&] { SaveAs("First"), WaitFor(Storage->RenameProjectAsync(Current, "Other")); }},
      {"from outside", openOutside},
      {"new and recovered", recover},
      {"saved and recovered", [&] { SaveAs("First"), recover(); }},
      {"from outside and recovered", [&] { openOutside(), recover(); }},
  };
  const std::pair<const char*, std::function<std::shared_ptr<IProjectFileInfo>()>> saves[] = {
      {"save", [&] { return Save(); }},
      {"save as", [&] { return SaveAs("Second"); }},
      {"crash, then save", [&] { return recover(), Save(); }},
  };

  for (const auto& [kind, become] : projects) {
    for (const auto& [how, save] : saves) {
      for (const bool hasEarlyOnes : {true, false}) {
        SCOPED_TRACE(testing::Message() << kind << ", " << how << ", early imports: " << hasEarlyOnes);
        QStringList expected{"late import", "late capture"};
        OpenNew();
        if (hasEarlyOnes) {
          Import("early.doc", "early import");
          Capture("early capture");
          expected = QStringList{"early import", "early capture"} + expected;
        }
        become();
        Import("late.doc", "late import");
        Capture("late capture");
        const auto file = save();
        EXPECT_EQ(EntriesOf(file).size(), file->IsExternal() ? 2 + expected.size() : 2);

        Open(file);
        EXPECT_EQ(board(), expected) << log.Troubles().join('\n').toStdString();
      }
    }
  }
}

TEST_F(Saving, KeepsTheNamesOfWhatCameIntoASavedProject) {
  const struct {
    QString File, Shown;
  } cases[] = {
      {"Quarterly results of the northern region 2026.doc", "Quarterly results of the northern region 2026"},
      {"Re\u0301sume\u0301 of the whole team, by its leader.doc", "R\u00E9sum\u00E9 of the whole team, by its leader"},
      {"Invoice-c12345.doc", "Invoice-c12345"},
      {"24.05.17_14h05.doc", "24.05.17_14h05"},
      {"shop.kvurl", "Our shop"}};
  QStringList expected;
  OpenNew();
  const auto plan = SaveAs("Plan");
  for (const auto& [file, shown] : cases) {
    const auto source = FileAt(Files.Write("incoming/" + file, "uri=https://example.org\nname=Our shop"));
    WaitFor(Current->Imported().CreateFileImportItem(source)->EnsureLoadedAsync());
    expected << shown;
  }
  const auto page = Current->Captures().CreateFileCaptureItem(FileAt(Files.Write("incoming/12.doc", "a page")),
                                                              "Quarterly results of the northern region_12");
  WaitFor(page->EnsureLoadedAsync());
  Current->CreateWorkspaceInstance(page);
  const QString capture = page->Name();

  for (int opening = 0; opening < 3; ++opening) {
    Current->MarkModified();
    Save();
    Open(plan);
    QStringList names;
    for (const auto& item : Current->ImportedItems()) names << item->Name().normalized(QString::NormalizationForm_C);
    EXPECT_EQ(names, expected);
    EXPECT_EQ(Current->Captures().Items()[0]->Name(), capture);
  }
}

TEST_F(Saving, KeepsTheFilesThatTheSettingsHideAndShowsThoseOfTheBoard) {
  for (const bool isOnBoard : {false, true}) {
    const QString copy = isOnBoard ? "With" : "Without";
    OpenWith.DisableImported = false;
    OpenNew();
    Import("offer.doc", "the offer");
    if (!isOnBoard) Current->RemoveFromWorkspace(Current->Workspace()[0]);
    const FilePath outside = exportTo(copy + ".kova");
    const auto stored = Current->LastSavedFileInfo();
    OpenWith.DisableImported = true;

    Open(ReadExternal(outside));
    EXPECT_EQ(board(), isOnBoard ? QStringList("the offer") : QStringList());
    EXPECT_EQ(EntryOf(Save(), "imported/offer.doc"), "the offer");
    Open(stored);
    EXPECT_EQ(board(), isOnBoard ? QStringList("the offer") : QStringList());
    SaveAs(copy);
    EXPECT_EQ(Files.Read("source/Sales/_projects/" + copy + "/imported/offer.doc"), "the offer");
  }
}

TEST_F(Saving, NamesFolderAndPackageSafelyAndFindsThemAgain) {
  Settings.MaxProjectNameLength = 8;
  const struct {
    QString Name, Path;
  } cases[] = {{"Plan", "Plan/Plan.kova"},
               {"../a:b", ".._a_b/.._a_b.kova"},
               {"Quarter one", "Quarter…/Quarter….kova"},
               {"Quarter two", "Quarter… (1)/Quarter….kova"}};
  OpenNew();
  for (const auto& c : cases) EXPECT_EQ(pathOf(SaveAs(c.Name)), c.Path);
  for (const auto& c : cases) EXPECT_EQ(find(c.Name), c.Path);
  EXPECT_EQ(pathOf(SaveAs("")), "_/project.kova");
  EXPECT_EQ(SaveAs("Plan")->UId(), "Local//Sales/Plan%20%281%29");
  EXPECT_EQ(find("Plan (1)"), "Plan (1)/Plan.kova");
  EXPECT_EQ(find("Pla"), "nothing");
  EXPECT_EQ(find(".."), "nothing");
}

TEST_F(Saving, LooksIntoItsPackageOnASlowShareNoMoreThanItMust) {
  OpenNew();
  const FilePath package = SaveAs("Plan")->StorageFile()->Path();
  ShowPaper();
  const int looks = inotify_init1(IN_NONBLOCK);
  inotify_add_watch(looks, package.ToString().toUtf8().constData(), IN_OPEN | IN_CLOSE);  // Equal ones would be joined.
  Save();
  int count = 0;
  for (inotify_event look; read(looks, &look, sizeof look) == sizeof look;) count += (look.mask & IN_OPEN) != 0;
  close(looks);
  EXPECT_EQ(count, 2) << "for its name, and to see whether a colleague was quicker";
}

TEST_F(Saving, ReplacesItsPackageAlsoWhereThatWasRenamedOutside) {
  OpenNew();
  SaveAs("Plan");
  Close();
  const QString folder = (Files / "source/Sales/_projects/Plan").ToString();
  QFile::rename(folder + "/Plan.kova", folder + "/A copy.kova");

  Open(List()[0]);
  ShowPaper({{"text", "new"}});
  EXPECT_EQ(pathOf(Save()), "Plan/A copy.kova");
  Open(List()[0]);
  EXPECT_THAT(board(), ElementsAre("new"));
}

TEST_F(Saving, IntoAStoreThatIsNoneChangesNothing) {
  OpenNew();
  Show("a.doc");
  EXPECT_THAT([&] { SaveAs("Plan", ProjectStore::Usb); },
              ThrowsMessage<NotSupportedException>("Unsupported project store \"Usb\""));
  EXPECT_THAT([&] { SaveAs("Plan", ProjectStore(3)); },
              ThrowsMessage<ArgumentException>("Unrecognized project store \"3\""));
  EXPECT_TRUE(Current->IsNew() && Current->Name().isEmpty() && Current->ModifiedSinceLastSave());
}

TEST_F(Saving, GivesAnEmptyUniverseItsFolderAndMovesTheProjectThere) {
  Open({.Universe = Source->EmptyUniverse(), .IsNew = true});
  SaveAs("Plan");
  EXPECT_TRUE(Files.Has("source/_emptyUniverse/_projects/Plan/Plan.kova"));
  EXPECT_TRUE(Current->UniverseInfo()->StorageFolder());

  const auto file = WaitFor(Storage->SaveProjectAsync(Current, {ProjectStore::Universe, "Moved", Universe}));
  EXPECT_EQ(WaitFor(file->GetProjectAsync()).UId, "Local//Sales/Moved");
  EXPECT_TRUE(Current->UniverseInfo()->Equals(*Universe));
}

TEST_F(Saving, IsWaitedForByClosing) {
  OpenNew();
  Import("offer.doc", "the offer");
  const auto saving = Storage->SaveProjectAsync(Current, {.NewName = "Plan"});
  Close();
  Open(WaitFor(saving));
  EXPECT_THAT(board(), ElementsAre("the offer"));
}

TEST_F(Saving, ListsLocalProjectsFirstAndThoseOfOtherSourcesOnRequest) {
  const auto names = [&](const std::shared_ptr<IUniverseInfo>& universe) {
    QStringList all;
    for (const auto& file : WaitFor(universe->GetProjectFilesAsync())) all.append(file->Name());
    return all;
  };
  const auto inCloud = [&](const QString& id) {
    const auto source =
        MakeShared<CloudUniverseSource>(UniverseSourceNames{.RelativeId = id}, StorageProviderInfo{.Id = "Sky"}, true,
                                        std::any(), [this] { return Settings; });
    return source->EmptyUniverse();
  };
  OpenNew();
  SaveAs("A");
  const auto local = SaveAs("B", ProjectStore::Local);
  Files.Write("source/Sales/_projects/No package/notes.txt");
  EXPECT_EQ(local->StorageFile()->Path(),
            ApplicationData::LocalFolder() / "projects" / Framework::Hash("Local/") / "Sales/_projects/B/B.kova");
  EXPECT_THAT(names(Universe), ElementsAre("B", "A"));

  std::stop_source stop;
  const auto listing = Core::UI::GetProjectFilesInfoAsync(Universe, /*anySource=*/false, stop.get_token());
  stop.request_stop();
  EXPECT_THAT(WaitFor(listing), IsEmpty());

  WaitFor(Storage->SaveProjectAsync(Current, {ProjectStore::Local, "C", inCloud("ann|library")}));
  EXPECT_THAT(names(inCloud("bob|library")), ElementsAre("C"));
  EXPECT_THAT(names(inCloud("ann|other")), IsEmpty());
  Settings.AnySource = true;
  EXPECT_THAT(names(inCloud("ann|other")), ElementsAre("C"));
}

TEST_F(Saving, RenamingCarriesEverythingOver) {
  OpenNew();
  saved("New");
  Import("offer.doc", "the offer");
  const ProjectInfo old = saved("Old");
  Close();
  Files.Write("source/Sales/_projects/Old/loose.txt", "loose");
  Files.Write("source/Sales/_projects/Old/a/b/deep.txt", "deep");

  const ProjectInfo renamed = WaitFor(Storage->RenameProjectAsync(old, "New"));
  EXPECT_EQ(renamed.Name, "New");
  EXPECT_EQ(pathOf(renamed.ProjectFile), "New (1)/New.kova");
  EXPECT_FALSE(Files.Has("source/Sales/_projects/Old"));
  EXPECT_EQ(Files.Read("source/Sales/_projects/New (1)/loose.txt"), "loose");
  EXPECT_EQ(Files.Read("source/Sales/_projects/New (1)/a/b/deep.txt"), "deep");
  Open(renamed);
  EXPECT_THAT(board(), ElementsAre("the offer"));

  WaitFor(Storage->RenameProjectAsync(renamed, "While open"));
  EXPECT_EQ(Current->Name(), "While open");
  EXPECT_THAT(board(), ElementsAre("the offer"));
  EXPECT_EQ(find("While open"), pathOf(Save()));
}

TEST_F(Saving, TouchesNothingAroundAnOutsidePackage) {
  OpenNew();
  Import("offer.doc", "the offer");
  const FilePath given = exportTo("Given.kova");
  for (const char* name : {"tax.pdf", "imported/private.doc", "Exported.kova", "Taken.kova"})
    Files.Write(QString("Downloads/") + name, "mine");

  Open(ReadExternal(given));
  const auto file = Save();
  EXPECT_TRUE(file->IsExternal());
  EXPECT_EQ(file->StorageFile()->Path(), given);
  Close();
  EXPECT_THAT(EntriesOf(WaitFor(Storage->CreateTempExportProjectFileAsync(file))),
              ElementsAre("meta.json", "state.json", "imported/offer.doc"));

  const auto renamed = WaitFor(Storage->RenameProjectAsync(ReadExternal(given), "Taken")).ProjectFile;
  EXPECT_EQ(renamed->StorageFile()->Path(), Files / "Downloads/Taken (1).kova");
  WaitFor(renamed->DeleteAsync());
  EXPECT_THAT(Files.Tree().filter("Downloads/"),
              UnorderedElementsAre("Downloads/tax.pdf=mine", "Downloads/imported/private.doc=mine",
                                   "Downloads/Exported.kova=mine", "Downloads/Taken.kova=mine"));
}

TEST_F(Saving, TakesTheFilesAlongFromAPackageThatLiesAboveTheSession) {
  OpenNew();
  Import("offer.doc", "the offer");
  const FilePath given = ApplicationData::Root() / "Given.kova";
  Disk::Copy(exportTo("Given.kova"), given, Disk::IfTaken::Fail);
  Open(ReadExternal(given));
  Open(SaveAs("Plan"));
  EXPECT_THAT(board(), ElementsAre("the offer"));
}

TEST_F(Saving, AnExportHasAllFilesAndAPlaceOfItsOwn) {
  OpenNew();
  Import("offer.doc", "the offer");
  const auto file = SaveAs("Plan"), namesake = SaveAs("Plan");
  Close();
  Files.Write("source/Sales/_projects/Plan/loose.txt");
  Files.Write("source/Sales/_projects/Plan/Z.kova");
  Files.Write("source/Sales/_projects/Plan/_captures/old.jpg");

  const auto copy = WaitFor(Storage->CreateTempExportProjectFileAsync(file));
  WaitFor(Storage->CreateTempExportProjectFileAsync(namesake));
  EXPECT_EQ(copy->Name(), "Plan");
  EXPECT_THAT(EntriesOf(copy),
              ElementsAre("meta.json", "state.json", "imported/loose.txt", "imported/offer.doc", "captures/old.jpg"));

  WaitFor(file->DeleteAsync());
  EXPECT_TRUE(file->IsDeleted());
  EXPECT_FALSE(Files.Has("source/Sales/_projects/Plan"));
  EXPECT_EQ(List().size(), 1u);
}

TEST_F(Saving, AnExportLeavesOutCapturesThatNobodyCouldReachThere) {
  OpenNew();
  Capture("a picture");
  const auto plan = SaveAs("Plan");
  const auto exported = [&] {
    return EntriesOf(WaitFor(Storage->CreateTempExportProjectFileAsync(plan))).filter("captures/").size();
  };
  const auto shown = Current->Workspace()[0];
  WaitFor(shown->PrepareAsync());
  Current->RemoveFromWorkspace(shown);
  Save();
  EXPECT_EQ(exported(), 0);
  Current->AddToFavorites(shown->Instance());
  Save();
  EXPECT_EQ(exported(), 1);

  const FilePath package = plan->StorageFile()->Path();
  ZipWriter damaged(package);
  damaged.CreateEntryFromBytes("{", "state.json", CompressionLevel::NoCompression);
  Disk::WriteSafely(package, damaged.ToBytes());
  EXPECT_EQ(exported(), 1) << "Somebody may repair it.";
}

TEST_F(Saving, NeverMakesAVanishedUniverseAnewButKeepsTheProjectOnThisComputer) {
  const auto source = std::dynamic_pointer_cast<LocalUniverseSource>(Source);
  OpenNew();
  Show("a.doc");
  WaitFor(source->LookAtDiskAsync(Universe));
  EXPECT_FALSE(Source->ReadOnly());

  pullDrive();  // As an unmounted drive, whose empty place stays.
  EXPECT_THROW(SaveAs("Plan"), FileNotFoundException);
  EXPECT_FALSE(Files.Has("source/Sales"));
  WaitFor(source->LookAtDiskAsync(Universe));
  EXPECT_TRUE(Source->ReadOnly());
  SaveAs("Plan", ProjectStore::Local);

  plugDriveIn();
  WaitFor(source->LookAtDiskAsync(Universe));
  EXPECT_FALSE(Source->ReadOnly());
  ASSERT_EQ(List().size(), 1);
  Open(List()[0]);
  EXPECT_THAT(board(), ElementsAre("a.doc"));
}

TEST_F(Saving, TellsAnUnmountedShareFromAUniverseThatHasNothing) {
  const QTemporaryDir share("/dev/shm/share-XXXXXX");
  const QString place = (Files / "source/Sales").ToString();
  pullDrive();
  QFile::link(share.path(), place);
  OpenNew();
  SaveAs("Plan");
  QFile::remove(place);
  Files.MakeFolder("source/Sales");
  for (const SaveOptions& save : {SaveOptions(), SaveOptions{.Store = ProjectStore::Universe, .NewName = "Copy"}}) {
    const std::exception_ptr failure = WaitFor(FailureOf(Storage->SaveProjectAsync(Current, save)));
    EXPECT_TRUE(Framework::Is<FileNotFoundException>(failure) && !Framework::Is<FolderGoneException>(failure));
  }
  EXPECT_FALSE(Files.Has("source/Sales/_projects"));

  OpenNew();
  SaveAs("Plan");
  EXPECT_TRUE(Files.Has("source/Sales/_projects/Plan/Plan.kova"));
  Disk::Delete(Files / "source/Sales/_projects");
  EXPECT_EQ(WaitFor(Storage->LookAtPackageAsync(Current)).Fate, PackageFate::Deleted);
}

TEST_F(Saving, CanBeLeftWhereTheDiskFallsSilentMeanwhile) {
  for (const bool isNew : {true, false}) {
    OpenNew();
    if (!isNew) SaveAs("Plan");
    Import("offer.doc", "the offer");
    SilentMoment silence([&](Disk::Change change, const FilePath& path) {
      return change == Disk::Change::Write && path.IsInside(Files / "source");
    });
    std::stop_source stop;
    const auto saving = Storage->SaveProjectAsync(
        Current, {ProjectStore::Universe, isNew ? std::optional<QString>("Plan") : std::nullopt, nullptr},
        {.CancellationToken = stop.get_token()});
    silence.WaitUntilReached();
    stop.request_stop();
    EXPECT_TRUE(IsCancellation(WaitFor(FailureOf(saving))));
    EXPECT_TRUE(SaveAs("Here", ProjectStore::Local)) << "nothing waits for that disk";

    silence.End();
    EXPECT_EQ(Files.Tree().filter("source/Sales/_projects/Plan/Plan.kova").size(), isNew ? 0 : 1);
    EXPECT_THAT(log.Troubles(), IsEmpty());
    Close();
  }
}

TEST_F(Saving, ThatWasCancelledReplacesNothingOnceItsDiskAnswers) {
  OpenNew();
  SaveAs("Plan");
  const auto package = [&] { return Files.Read("source/Sales/_projects/Plan/Plan.kova"); };
  const QByteArray before = package();
  ShowPaper();
  SilentMoment silence([&](Disk::Change change, const FilePath& path) {
    return change == Disk::Change::Flush && path.IsInside(Files / "source");
  });
  std::stop_source stop;
  const auto saving = Storage->SaveProjectAsync(Current, {}, {.CancellationToken = stop.get_token()});
  silence.WaitUntilReached();
  stop.request_stop();
  EXPECT_TRUE(IsCancellation(WaitFor(FailureOf(saving))));

  silence.End();
  EXPECT_TRUE(package() == before);
  EXPECT_TRUE(Current->ModifiedSinceLastSave());
  Save();
  EXPECT_FALSE(package() == before);
}

TEST_F(Saving, ElsewhereLeavesOutWhatCannotBeReadAndFetchesItLater) {
  OpenNew();
  SaveAs("Plan");
  Import("offer.doc", "the offer");
  ShowPaper({{"text", "a note"}});
  pullDrive();

  const auto file = SaveAs("Copy", ProjectStore::Local);
  EXPECT_EQ(Current->Missing.Files.size(), 1);
  EXPECT_EQ(Current->Workspace().Count(), 2);

  plugDriveIn();
  const auto again = Save();
  EXPECT_EQ(again->StorageFile()->Path(), file->StorageFile()->Path());
  EXPECT_THAT(Current->Missing.Files, IsEmpty());
  Open(again);
  EXPECT_THAT(board(), ElementsAre("the offer", "a note"));
}

TEST_F(Saving, KeepsOrNamesAFileThatSomebodyElseHasDeleted) {
  QString place = "source/Sales/_projects/Plan/imported/offer.doc";
  const auto removeElsewhere = [&] { Disk::Delete(Files / place); };
  const auto expectKept = [&](const QString& contents) {
    removeElsewhere();
    Save();
    EXPECT_EQ(Files.Read(place), contents);
    EXPECT_THAT(Current->Missing.Files, IsEmpty());
  };
  OpenNew();
  Import("offer.doc", "the offer");
  const auto file = SaveAs("Plan");
  expectKept("the offer");
  BackUp();
  Crash();
  Open(Recover().value());
  expectKept("the offer");

  Current->Imported().RemoveItem(Current->Imported().Items()[0]);
  Save();
  Import("offer.doc", "a better offer");
  const QString name = Current->Imported().Items()[0]->Resource()->File()->Name();
  place = "source/Sales/_projects/Plan/imported/" + name;
  Save();
  Settle();  // Until the session has a copy of that one, too.
  expectKept("a better offer");

  Open(file);
  removeElsewhere();
  Save();
  ASSERT_EQ(Current->Missing.Files.size(), 1);
  EXPECT_EQ(Current->Missing.Files[0].Name, "imported/" + name);
  EXPECT_TRUE(Current->Missing.Files[0].IsDeleted);

  Files.Write(place, "a better offer");
  Open(file);
  EXPECT_THAT(board(), ElementsAre("a better offer"));
  removeElsewhere();
  Save();
  EXPECT_EQ(Current->Missing.Files.size(), 1);
}

TEST_F(Saving, ForgetsNoPlaceThatItCouldNotReadForAMoment) {
  OpenNew();
  SaveAs("Plan");
  Import("offer.doc", "the offer");
  pullDrive();
  const auto copy = SaveAs("Copy", ProjectStore::Local);
  Close();
  plugDriveIn();

  const FilePath records = ApplicationData::LocalFolder() / "missing-files";
  const FilePath record = Disk::List(records).at(0).Path, aside = Files / "record.json";
  const std::pair<const char*, std::function<void()>> faults[] = {
      {"damaged", [&] { Disk::WriteSafely(record, "{\"PagesId\": \x01"); }},
      {"cannot be read", [&] { Disk::CreateFolder(record); }},
  };
  for (const auto& [why, breakIt] : faults) {
    Disk::Copy(record, aside, Disk::IfTaken::Replace);
    Disk::Delete(record);
    breakIt();
    Open(copy);
    EXPECT_THAT(board(), IsEmpty()) << why;
    Disk::Delete(record);
    Disk::Copy(aside, record, Disk::IfTaken::Fail);
    Save();
    Open(copy);
    EXPECT_THAT(board(), ElementsAre("the offer")) << why;
  }
}

TEST_F(Saving, NeverMakesAProjectsFolderAnewWhereItsDriveWas) {
  const auto expectRefusal = [&] {
    EXPECT_THROW(Save(), FileNotFoundException);
    EXPECT_FALSE(Files.Has("source/Sales"));
    plugDriveIn();
  };
  OpenNew();
  SaveAs("Plan");
  pullDrive();
  Import("offer.doc", "its first file");
  expectRefusal();

  OpenNew();
  const QString other = SaveAs("Other", ProjectStore::Local)->StorageFile()->Path().Parent().ToString();
  Import("offer.doc", "the offer");
  QDir().rename(other, other + "-away");
  SaveAs("Copy");
  QDir().rename(other + "-away", other);
  pullDrive();
  expectRefusal();
}

TEST_F(Saving, ListsOnceWhatWasImportedWhileTheDriveWasAway) {
  OpenNew();
  Open(SaveAs("Plan"));
  pullDrive();
  Import("offer.doc", "its first file");
  plugDriveIn();
  Save();
  Import("photo.doc", "the next");
  EXPECT_EQ(Current->ImportedItems().Count(), 2);
}

TEST_F(Saving, FindsWhatItHadToLeaveOutAtAnyLaterOpening) {
  const auto closeAndRename = [&](const std::shared_ptr<IProjectFileInfo>& file) {
    Close();
    return WaitFor(Storage->RenameProjectAsync(WaitFor(file->GetProjectAsync()), "Renamed")).ProjectFile;
  };
  const struct {
    const char* Why;
    std::function<std::shared_ptr<IProjectFileInfo>(std::shared_ptr<IProjectFileInfo>)> Then;
  } cases[] = {
      {"closed", [&](const auto& file) { return Close(), file; }},
      {"closed and renamed", closeAndRename},
      {"crashed", [&](const auto& file) { return BackUp(), Crash(), Open(Recover().value()), Crash(), file; }},
      {"saved once more without them", [&](const auto& file) { return openAlone(file), Save(), file; }},
      {"and as another project",
       [&](const auto& file) { return openAlone(file), SaveAs("Next", ProjectStore::Local); }},
  };
  for (const auto& [why, then] : cases) {
    OpenNew();
    SaveAs("Plan");
    Import("offer.doc", "the offer");
    Capture("a picture");
    pullDrive();
    const auto file = then(SaveAs("Copy", ProjectStore::Local));
    Close();

    plugDriveIn();
    Open(file);
    EXPECT_THAT(board(), testing::IsSupersetOf({QString("the offer"), QString("a picture")})) << why;
    EXPECT_TRUE(Current->Missing.AreFilesBack) << why;
    Save();
    Close();
    Disk::Delete(Files / "source/Sales/_projects");
    Open(file);
    EXPECT_THAT(board(), testing::IsSupersetOf({QString("the offer"), QString("a picture")})) << why;
    EXPECT_FALSE(Current->Missing.AreFilesBack) << why;
  }
}

TEST_F(Saving, TakesNoOtherFileOfThatName) {
  OpenNew();
  SaveAs("Plan");
  Import("offer.doc", "the offer");
  const FilePath place = Current->Imported().Items()[0]->Resource()->File()->Path();
  pullDrive();
  const auto copy = SaveAs("Copy", ProjectStore::Local);
  openAlone(copy);
  Import("offer.doc", "another offer");
  Save();
  Close();

  plugDriveIn();
  const FilePath elsewhere = Files / "offer.doc";
  QFile::rename(place.ToString(), elsewhere.ToString());
  Disk::WriteSafely(place, "private");
  Open(copy);
  EXPECT_THAT(board(), ElementsAre("another offer"));
  Save();

  Disk::Delete(place);
  QFile::rename(elsewhere.ToString(), place.ToString());
  Open(copy);
  EXPECT_THAT(board(), UnorderedElementsAre("the offer", "another offer"));
}

TEST_F(Saving, GivesNoFileToAStrangersProjectInItsPlace) {
  OpenNew();
  Import("offer.doc", "theirs");
  const auto theirs = SaveAs("Theirs", ProjectStore::Local);
  OpenNew();
  SaveAs("Plan");
  Import("offer.doc", "mine");
  pullDrive();
  const auto copy = SaveAs("Copy", ProjectStore::Local);
  Close();
  plugDriveIn();
  Disk::Copy(theirs->StorageFile()->Path(), copy->StorageFile()->Path(), Disk::IfTaken::Replace);

  Open(copy);
  EXPECT_THAT(board(), IsEmpty());
  Save();
  EXPECT_THAT(Files.Tree().filter("/imported/").filter("mine").size(), 1);
}

TEST_F(Saving, NeverReplacesAPackageThatHoldsItsFilesByOneThatLacksSome) {
  OpenNew();
  Import("offer.doc", "the offer");
  const FilePath given = exportTo("Given.kova");
  Open(ReadExternal(given));
  Disk::Delete(ApplicationData::TemporaryFolder() / "sessions" / Sessions().at(0) / "imported/offer.doc");
  EXPECT_THROW(Save(), FileNotFoundException);
  Open(ReadExternal(given));
  EXPECT_THAT(board(), ElementsAre("the offer"));
}

TEST_F(Saving, ProjectsOnThisComputerOutliveTheirUniversesName) {
  OpenNew();
  Show("a.doc");
  SaveAs("Plan", ProjectStore::Local);
  Close();
  const auto all = [&] {
    QStringList names;
    for (const auto& universe : WaitFor(Source->GetUniversesAsync()))
      for (const auto& file : WaitFor(universe->GetProjectFilesAsync()))
        names.append(universe->Name() + '/' + file->Name());
    return names;
  };
  EXPECT_THAT(all(), ElementsAre("Sales/Plan"));

  const QString universe = (Files / "source/Sales").ToString(), renamed = (Files / "source/Marketing").ToString();
  QDir().rename(universe, renamed);
  EXPECT_THAT(all(), ElementsAre("_emptyUniverse/Plan"));
  Open(WaitFor(Source->EmptyUniverse()->GetProjectFilesAsync()).at(0));
  EXPECT_EQ(Current->MissingUniverse(), "Local//Sales");
  Save();

  QDir().rename(renamed, universe);
  Open(List().at(0));
  EXPECT_THAT(board(), ElementsAre("a.doc"));
  Close();
  QDir().rename((Files / "source").ToString(), (Files / "gone").ToString());
  EXPECT_EQ(WaitFor(Source->EmptyUniverse()->GetProjectFilesAsync()).size(), 1) << "It is on a drive that is away.";
}

TEST_F(Saving, KeepsEachFileThatItNamesWhileOthersArrive) {
  const auto source = FileAt(Files.Write("incoming/film.doc", "a film"));
  for (int round = 0; round < 12; ++round) {
    OpenNew();
    SaveAs("Plan");
    std::vector<std::shared_ptr<Core::Item>> films;
    std::vector<Task<>> arriving;
    for (int i = 0; i < 10; ++i) {
      films.push_back(Current->Imported().CreateFileImportItem(source));
      Current->CreateWorkspaceInstance(films.back());
      arriving.push_back(films.back()->EnsureLoadedAsync());
    }
    while (!films[static_cast<size_t>(round % 5)]->Resource()) WaitFor(Yield());
    const auto file = Save();
    Open(file);
    EXPECT_THAT(Current->Missing.Items, IsEmpty()) << "round " << round;
    Close();
    WaitFor(file->DeleteAsync());
  }
}

TEST_F(Saving, KeepsTheFileOfAnItemThatSomebodyRemovesMeanwhile) {
  OpenNew();
  Import("film.doc", "a film");
  Capture("a capture");
  SilentMoment silence(
      [&](Disk::Change, const FilePath& path) { return path.Name() == "imported" && path.IsInside(Files / "source"); });
  const auto saving = Storage->SaveProjectAsync(Current, {.Store = ProjectStore::Universe, .NewName = "Plan"});
  silence.WaitUntilReached();
  Current->Captures().RemoveItem(Current->Captures().Items()[0]);
  silence.End();
  Open(WaitFor(saving));
  EXPECT_THAT(Current->Missing.Items, IsEmpty());
}

TEST_F(Saving, MakesNoFolderAnewThatSomebodyDeletesMeanwhile) {
  for (const bool isWriting : {false, true}) {
    OpenNew();
    Import("offer.doc", "the offer");
    const FilePath folder = SaveAs("Plan")->StorageFile()->Path().Parent();
    ShowPaper();
    Disk::SetChangeHook([&](Disk::Change change, const FilePath& path) {
      if (isWriting ? change == Disk::Change::Flush && path.Parent() == folder : path.Name() == "state.json")
        QDir(folder.ToString()).removeRecursively();
    });
    const auto failure = WaitFor(FailureOf(Storage->SaveProjectAsync(Current)));
    Disk::SetChangeHook({});
    EXPECT_TRUE(isWriting ? Framework::Is<PackageChangedException>(failure)
                          : Framework::Is<FolderGoneException>(failure));
    EXPECT_FALSE(Disk::Exists(folder));
  }
}

/// Comes once the task is done.
Core::UI::ImportLoader lateFile(const TaskSource<>& arrival) {
  return {Logger("Test"), [arrival](Core::UI::ImportTarget target) -> Task<std::shared_ptr<IIvraFile>> {
            co_await arrival.GetTask();
            co_return co_await target.Folder->CreateFileAsync(target.FileName,
                                                              CreationCollisionOption::GenerateUniqueName);
          }};
}

TEST_F(Saving, WaitsForFilesThatNobodyHasPutOnTheBoardAndForThoseThatComeMeanwhile) {
  OpenNew();
  const TaskSource<> first, second;
  std::vector<Task<>> loading;
  const auto send = [&](const TaskSource<>& arrival) {
    loading.push_back(Current->Imported().CreateImportItem("photo.doc", lateFile(arrival))->EnsureLoadedAsync());
  };
  send(first);
  const Task<> finishing = Current->FinishImportsAsync();
  send(second);
  for (const TaskSource<>& arrival : {first, second}) {
    Settle();
    EXPECT_FALSE(finishing.IsDone());
    EXPECT_TRUE(Current->IsImporting());
    arrival.SetResult();
  }
  WaitFor(finishing);
  EXPECT_FALSE(Current->IsImporting());
  EXPECT_EQ(Current->ImportedItems().Count(), 2);
}

TEST_F(Saving, WaitsForNoFileOnceTheProjectIsClosed) {
  OpenNew();
  const TaskSource<> never;
  const Task<> loading = Current->Imported().CreateImportItem("film.doc", lateFile(never))->EnsureLoadedAsync();
  const Task<> finishing = Current->FinishImportsAsync();
  WaitFor(Current->CloseAsync(UnsavedImports::Keep));
  EXPECT_TRUE(IsCancellation(WaitFor(FailureOf(finishing))));
}

TEST_F(Saving, NamesNoFileThatIsStillOnItsWay) {
  OpenNew();
  const TaskSource<> arrival;
  const auto film = Current->Imported().CreateImportItem("film.doc", lateFile(arrival));
  Current->CreateWorkspaceInstance(film);
  const Task<> loading = film->EnsureLoadedAsync();
  EXPECT_TRUE(Current->IsImporting());
  EXPECT_FALSE(EntryOf(SaveAs("Early"), "state.json").contains("film"));

  const Task<> finishing = Current->FinishImportsAsync();
  Settle();
  EXPECT_FALSE(finishing.IsDone());
  arrival.SetResult();
  WaitFor(finishing);
  EXPECT_FALSE(Current->IsImporting());
  Open(SaveAs("Plan"));
  EXPECT_THAT(board(), ElementsAre("film.doc"));
}

}  // namespace
}  // namespace Ivra::Testing
