#include <gmock/gmock.h>

#include <QRandomGenerator>

#include "Ivra.Core.UI/Model/Import/ItemImportedSource.h"
#include "Ivra.Core.UI/Services/App/Saving.h"
#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Core.UI/Storage/Package/ProjectPackager.h"
#include "Ivra.Framework/Core/Async/UserAction.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/FolderGoneException.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/Streams/FileStream.h"
#include "Ivra.Office365Plugin/OneDriveForBusinessPlugin.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"
#include "Support/Cloud/Tenant.h"
#include "Support/FakeUI.h"
#include "Support/LogRecorder.h"
#include "Support/Project/SaveAsSomebodyElse.h"
#include "Support/Project/ServedProject.h"
#include "Support/TempFolder.h"

namespace Ivra::Office365Plugin {
namespace {

using namespace Testing;
using Fault = GraphServer::Fault;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

struct TextPlugin final : Sdk::IItemExtensionPlugin {
  static constexpr auto Id = "Test.Text";
  void Initialize(Sdk::ItemExtensionInfo& kind) override {
    kind.SetExtension<Sdk::IItemExtension>();
    kind.AddIdentifier(ResourceStoreType::File, {"txt"});
  }
};

/// Work on a project whose universe lies in the user's drive, while the line to it is cut here and there.
struct CloudProjects : testing::Test {
  CloudProjects() {
    const QString fair = Org.Cloud.AddFolder("Fair", Org.Cloud.AddFolder("Kovalis"));
    Org.Cloud.AddFile("note.txt", "x", fair);
    Org.WriteSettings();
    Install();
    Served.emplace();
    Served->Register<OneDriveForBusinessPlugin>();
    Served->Register<TextPlugin>();
    WaitFor(Resolve<Sdk::IOneDriveTutorialService>()->TutorialUIAsync());
    WaitFor(Resolve<UniverseService>()->EnsureSourcesLoadedAsync());
  }
  ~CloudProjects() override {
    Org.Network->SetOnline(true);
    Served->Close();
  }

  void Install() {
    Org.Install();
    User = FakeUI::Install();
  }

  static std::shared_ptr<IUniverseInfo> Universe() {
    const auto plugin = Resolve<UniverseService>()->GetSourceProviders().at(0).Provider;
    const auto source = Resolve<UniverseService>()->GetCloudSources(*plugin).at(0);
    return WaitFor(source->GetUniverseAsync("Fair"));
  }
  std::shared_ptr<Project> OpenNew() const {
    Served->Close();
    Served->App().OpenNewProject(Universe());
    WaitFor(Served->App().PrepareProjectAsync());
    return Served->App().CurrentProject();
  }
  void RecoverFromCrash() {
    WaitFor(Served->App().KeepWorkAsync());
    Served->Crash([this] { Install(); });
    Served->Register<OneDriveForBusinessPlugin>();
    Served->Register<TextPlugin>();
    WaitFor(Resolve<UniverseService>()->EnsureSourcesLoadedAsync());
    Served->Open(WaitFor(Served->App().RecoverLastProjectAsync()).value());
  }
  /// Something that tells one state from the next.
  void Write(const QString& text) const { Served->App().CurrentProject()->Data().SetValue("text", text); }
  Task<> SaveAsync(const QString& name = {}, ProjectStore store = ProjectStore::Universe) const {
    std::optional<Core::UI::ProjectSaveOptions> options;
    if (!name.isEmpty()) options = {name, Universe()->Source(), store};
    return Served->App().SaveCurrentProjectAsync(ProjectStore::Universe, options, {});
  }

  /// A colleague goes on with "Trip". Their client writes into the file, or puts a new one in its place.
  void SaveTheirs(const QString& text, bool isNewFile = false) {
    GraphServer::Item& package = *Org.Cloud.Find("Kovalis/Fair/_projects/Trip/Trip.kova");
    const FilePath file = Home.Write("theirs.kova", Org.Cloud.ContentOf(package));
    auto state = Core::UI::ProjectPackager::ReadState(Framework::OpenBlocking(file)).State;
    state.Data.Set("text", text);
    ZipWriter theirs(file);
    theirs.CreateEntryFromBytes(state.Print(), "state.json", CompressionLevel::NoCompression);
    const QByteArray written = theirs.ToBytes();
    Disk::WriteSafely(file, written);
    SaveAsSomebodyElse(file);
    if (!isNewFile) {
      package.Content = Disk::ReadAll(file);
      package.File = {};
      package.Modified = package.Modified.addSecs(1);
      ++package.ChangedAt;
      return;
    }
    const QString folder = package.ParentId;
    Org.Cloud.Delete(package.Id);
    Org.Cloud.AddFile("Trip.kova", Disk::ReadAll(file), folder);
  }
  /// The user has been asked, and agrees.
  void Replace() const {
    const auto changed = WaitFor(Served->App().LookAtPackageAsync()).Latest;
    WaitFor(Served->App().SaveCurrentProjectAsync(ProjectStore::Universe, {}, {}, changed));
  }

  /// What the server has of all projects: "Trip: 2", by their folders and texts. Fails for a package that is not whole.
  QStringList Stored() {
    static const QRegularExpression package("Kovalis/Fair/_projects/([^/]+)/([^/]+\\.kova)(?= |$)");
    QStringList found;
    const QString tree = Org.Cloud.Tree();
    for (auto match = package.globalMatch(tree); match.hasNext();) {
      const auto each = match.next();
      const FilePath file = Home.Write("package.kova", Org.Cloud.ContentOf(*Org.Cloud.Find(each.captured(0))));
      const auto state = Core::UI::ProjectPackager::ReadState(Framework::OpenBlocking(file)).State;
      found << each.captured(1) + ": " + state.Data["text"].ToText();
    }
    return found;
  }

  /// Does it again and again, from the same beginning, with another request cut each time: until none is. Whatever
  /// fails is tried once more, with a whole line.
  void WalkWithCuts(const std::function<void()>& prepare, const std::function<Task<>()>& road,
                    const std::function<void(bool hasFailed)>& check) {
    for (const Fault& fault : {Fault{.Status = 500}, Fault{}}) {
      for (int request = 0;; ++request) {
        SCOPED_TRACE(testing::Message() << "request " << request
                                        << (fault.Status ? " refused" : " done, its answer lost"));
        prepare();
        Settle();
        Org.Cloud.FailAfter(request, fault);
        const bool hasFailed = WaitFor(FailureOf(road())) != nullptr;
        const bool wasWhole = Org.Cloud.IsFaultPending();
        Org.Cloud.FailAfter(1 << 30, {});
        check(hasFailed);
        if (hasFailed) {
          ASSERT_FALSE(wasWhole);
          WaitFor(road());
          check(false);
        }
        if (wasWhole || HasFailure()) break;
      }
    }
  }

  LogRecorder Log;
  Tenant Org;
  TempFolder Home;
  std::shared_ptr<FakeUI> User;
  std::optional<ServedProject> Served;
};

/// Faults in the time that questions take show only where the answers do take some.
struct CloudProjectsAtAnySpeed : CloudProjects, testing::WithParamInterface<std::chrono::milliseconds> {
  CloudProjectsAtAnySpeed() { Org.Cloud.SetDelay(GetParam()); }
};
INSTANTIATE_TEST_SUITE_P(, CloudProjectsAtAnySpeed, testing::Values(0ms, 300ms));

TEST_F(CloudProjects, EverySaveLeavesAWholePackageOldOrNew) {
  int number = 0;
  QString name;
  WalkWithCuts(
      [&] {
        OpenNew();
        name = "First" + QString::number(++number);
        Write("1");
      },
      [&] { return SaveAsync(name); },
      [&](bool hasFailed) {
        EXPECT_EQ(Served->App().CurrentProject()->ModifiedSinceLastSave(), hasFailed);
        if (!hasFailed) EXPECT_EQ(Stored().filter(name).filter(": 1").size(), 1) << Stored().join(", ").toStdString();
      });

  OpenNew();
  Write("0");
  WaitFor(SaveAsync("Trip"));
  QString text = "0", before;
  WalkWithCuts(
      [&] {
        before = text;
        text = QString::number(++number);
        Write(text);
      },
      [&] { return SaveAsync(); },
      [&](bool hasFailed) {
        EXPECT_EQ(Served->App().CurrentProject()->ModifiedSinceLastSave(), hasFailed);
        const QStringList trip = Stored().filter("Trip: ");
        ASSERT_EQ(trip.size(), 1);
        EXPECT_TRUE(trip[0] == "Trip: " + text || (hasFailed && trip[0] == "Trip: " + before)) << trip[0].toStdString();
      });
}

TEST_F(CloudProjects, RenamingAndDeletingLeaveTheProjectWholeOrGone) {
  OpenNew();
  Write("1");
  WaitFor(SaveAsync("Trip"));
  int number = 0;
  QString name = "Trip";
  WalkWithCuts([&] { name = "Name" + QString::number(++number); },
               [&]() -> Task<> {
                 const auto stored = co_await Universe()->GetProjectFilesAsync();
                 co_await Served->App().RenameProjectAsync(co_await stored.at(0)->GetProjectAsync(), name);
               },
               [&](bool hasFailed) {
                 ASSERT_EQ(Stored().size(), 1) << Org.Cloud.Tree().toStdString();
                 EXPECT_TRUE(Stored()[0].endsWith(": 1"));
                 if (!hasFailed) EXPECT_EQ(Served->App().CurrentProject()->Name(), name);
               });
  Served->Close();
  WalkWithCuts(
      [&] {
        OpenNew();
        Write("2");
        WaitFor(SaveAsync("Other"));
        Served->Close();
      },
      [&]() -> Task<> {
        for (const auto& stored : co_await Universe()->GetProjectFilesAsync())
          if (stored->RelativeId().startsWith("Other")) co_await stored->DeleteAsync();
      },
      [&](bool hasFailed) {
        if (!hasFailed) EXPECT_EQ(Stored().filter("Other").size(), 0);
      });
}

TEST_P(CloudProjectsAtAnySpeed, ASaveReplacesWhatAColleagueHasRenamed) {
  OpenNew();
  WaitFor(SaveAsync("Trip"));
  const auto* package = Org.Cloud.Find("Kovalis/Fair/_projects/Trip/Trip.kova");
  const FilePath theirs = Home.Write("Quarter.kova", Org.Cloud.ContentOf(*package));
  const QByteArray renamed = Core::UI::ProjectPackager::RenameProject(theirs, "Quarter").ToBytes();
  const QString folder = Org.Cloud.Find("Kovalis/Fair/_projects/Trip")->Id;
  Org.Cloud.Delete(package->Id);
  Org.Cloud.AddFile("Quarter.kova", renamed, folder);

  Write("2");
  EXPECT_EQ(WaitFor(Served->App().LookAtPackageAsync()).Fate, PackageFate::Renamed);
  Replace();
  EXPECT_THAT(Stored(), ElementsAre("Trip: 2")) << Org.Cloud.Tree().toStdString();
  EXPECT_TRUE(Org.Cloud.Find("Kovalis/Fair/_projects/Trip/Quarter.kova"));
  EXPECT_EQ(Served->App().CurrentProject()->Name(), "Quarter");
}

TEST_F(CloudProjects, PeopleWhoWorkInTurnsLoseNothing) {
  for (const bool isNewFile : {false, true}) {
    SCOPED_TRACE(isNewFile);
    OpenNew();
    Write("mine");
    WaitFor(SaveAsync("Trip"));
    const auto listed = WaitFor(WaitFor(Universe()->GetProjectFilesAsync()).at(0)->GetProjectAsync());
    Served->Close();
    SaveTheirs("theirs", isNewFile);
    Served->Open(listed);
    EXPECT_EQ(Served->App().CurrentProject()->Data().GetValue<QString>("text"), "theirs");
    Write("mine again");
    WaitFor(SaveAsync());
    EXPECT_EQ(WaitFor(Served->App().LookAtPackageAsync()).Fate, PackageFate::Unchanged);

    SaveTheirs("theirs, while the board stayed open", isNewFile);
    EXPECT_EQ(WaitFor(Served->App().LookAtPackageAsync()).Fate, PackageFate::MadeFromOurs);
    Write("mine at last");
    int number = 0;
    WalkWithCuts([&] { SaveTheirs(QString::number(++number), isNewFile); },
                 [&]() -> Task<> { co_await FailureOf(SaveAsync()); },
                 [&](bool) { EXPECT_THAT(Stored(), ElementsAre("Trip: " + QString::number(number))); });
    Replace();
    EXPECT_THAT(Stored(), ElementsAre("Trip: mine at last"));
    Org.Cloud.Delete(Org.Cloud.Find("Kovalis/Fair/_projects/Trip")->Id);
  }
}

TEST_F(CloudProjects, AFileThatIsMovedInLeavesThisComputerOnlyOnceItHasArrived) {
  OpenNew();
  WaitFor(SaveAsync("Trip"));
  const auto project = Served->App().CurrentProject();
  /// Each has a name of its own there, which begins with that of the file.
  const auto imported = [&](const QString& name) {
    QByteArrayList contents;
    for (const QString& path : Org.Cloud.Tree().split(' '))
      if (path.startsWith("Kovalis/Fair/_projects/Trip/imported/" + StemOf(name) + u'-'))
        contents << Org.Cloud.ContentOf(*Org.Cloud.Find(path));
    return contents;
  };
  int number = 0;
  QString name;
  FilePath file;
  WalkWithCuts(
      [&] {
        name = QString("offer%1.txt").arg(++number);
        file = Home.Write("mine/" + name, "the only copy");
      },
      [&]() -> Task<> {
        const auto item = project->Imported().CreateImportItem(name, Core::UI::MoveFileImportLoader(FileAt(file)));
        co_await item->EnsureLoadedAsync();
        if (item->State() == Core::ItemState::Error) throw Exception("The import has failed.");
      },
      [&](bool hasFailed) {
        EXPECT_TRUE(Disk::Exists(file)) << "until the project is saved";
        EXPECT_FALSE(hasFailed) << "what the cloud does not take stays on this computer";
        if (imported(name).isEmpty()) WaitFor(SaveAsync());
        EXPECT_THAT(imported(name), ElementsAre("the only copy")) << "and no second one";
      });
  WaitFor(SaveAsync());
  EXPECT_FALSE(Disk::Exists(file));

  const FilePath unsaved = Home.Write("mine/unsaved.txt", "another");
  const auto item =
      project->Imported().CreateImportItem("unsaved.txt", Core::UI::MoveFileImportLoader(FileAt(unsaved)));
  WaitFor(item->EnsureLoadedAsync());
  EXPECT_THAT(imported("unsaved.txt"), ElementsAre("another"));
  Served->Close();
  EXPECT_TRUE(Disk::Exists(unsaved)) << "closing without saving undoes it";
  EXPECT_THAT(imported("unsaved.txt"), testing::IsEmpty());
}

TEST_F(CloudProjects, ACameraPictureIsNeverLostAndLeavesNoSecondCopy) {
  OpenNew();
  WaitFor(SaveAsync("Trip"));
  const auto project = Served->App().CurrentProject();
  int number = 0;
  FilePath photo;
  WalkWithCuts(
      [&] {
        photo = ApplicationData::TemporaryFolder() / QString("photo%1.txt").arg(++number);
        Disk::WriteSafely(photo, "the only copy");
      },
      [&]() -> Task<> {
        Served->App().ImportCameraCaptureFile(FileAt(photo));
        const auto shown = Core::UI::WorkspaceItemInstance::From(project->Workspace().Snapshot().back());
        const Task<> preparing = shown->PrepareAsync();
        shown->Close();  // It comes all the same.
        co_await FailureOf(preparing);
        while (project->IsImporting()) co_await Delay(1ms);
      },
      [&](bool) {
        Settle();
        EXPECT_EQ(project->ImportedItems().Count(), number) << "what the cloud does not take stays on this computer";
        EXPECT_FALSE(Disk::Exists(photo));
      });
}

TEST_F(CloudProjects, ACaptureAndAProjectsSecondPlaceAreWholeOrAbsent) {
  OpenNew();
  Write("1");
  WaitFor(SaveAsync("Trip"));
  int number = 0;
  QString name;
  WalkWithCuts([&] { name = "shot" + QString::number(++number); },
               [&]() -> Task<> {
                 const auto source = FileAt(Home.Write("shot.txt", "a picture"));
                 const auto item = Served->App().CurrentProject()->Captures().CreateFileCaptureItem(source, name);
                 co_await item->EnsureLoadedAsync();
                 if (item->State() == Core::ItemState::Error) throw Exception("The capture has failed.");
               },
               [&](bool hasFailed) {
                 EXPECT_FALSE(hasFailed) << "what the cloud does not take stays on this computer";
                 if (Org.Cloud.Tree().count('/' + name) == 0) WaitFor(SaveAsync());
                 EXPECT_EQ(Org.Cloud.Tree().count('/' + name), 1) << Org.Cloud.Tree().toStdString();
               });
  WaitFor(SaveAsync());
  const int shots = number;
  WalkWithCuts([&] { name = "Second" + QString::number(++number); }, [&] { return SaveAsync(name); },
               [&](bool hasFailed) {
                 EXPECT_EQ(Stored().filter("Trip: 1").size(), 1);
                 if (!hasFailed) EXPECT_EQ(Stored().filter(name).size(), 1);
                 if (!hasFailed) EXPECT_EQ(Org.Cloud.Tree().count(name + "/captures/shot"), shots) << Org.Cloud.Tree();
                 if (hasFailed) name += "b";  // The first try may have taken its name.
               });
}

TEST_F(CloudProjects, WithoutANetworkNothingIsLostAndTheWorkStaysWhereItBelongs) {
  OpenNew();
  Write("1");
  WaitFor(SaveAsync("Trip"));
  Write("2");
  Org.Network->SetOnline(false);
  EXPECT_THAT([&] { WaitFor(SaveAsync()); }, testing::ThrowsMessage<Exception>(HasSubstr("without a network")));
  EXPECT_TRUE(Served->App().CurrentProject()->ModifiedSinceLastSave());

  RecoverFromCrash();
  EXPECT_EQ(Served->App().CurrentProject()->Data().GetValue<QString>("text"), "2");
  EXPECT_EQ(Served->App().CurrentProject()->Name(), "Trip");

  Org.Network->SetOnline(true);
  WaitFor(SaveAsync());
  EXPECT_THAT(Stored(), ElementsAre("Trip: 2"));
}

TEST_F(CloudProjects, NobodyIsAskedAboutASaveOfTheirOwnWhoseAnswerWasLost) {
  OpenNew();
  Write("1");
  WaitFor(SaveAsync("Trip"));
  Write("2");
  Org.Cloud.Fail("PUT", {Fault{}});
  EXPECT_TRUE(WaitFor(FailureOf(SaveAsync())));
  EXPECT_THAT(Stored(), ElementsAre("Trip: 2")) << "It has arrived.";
  Org.Network->SetOnline(false);
  Write("3");
  EXPECT_TRUE(WaitFor(FailureOf(SaveAsync())));

  Org.Network->SetOnline(true);
  EXPECT_EQ(WaitFor(Served->App().LookAtPackageAsync()).Fate, PackageFate::Unchanged);
  WaitFor(SaveAsync());
  EXPECT_THAT(Stored(), ElementsAre("Trip: 3"));
}

TEST_F(CloudProjects, OneThatWaitsOnThisComputerIsOpenedThereAndGoesToItsCloudLater) {
  OpenNew();
  Org.Network->SetOnline(false);
  Write("1");
  WaitFor(SaveAsync("Trip", ProjectStore::Local));
  Served->Close();

  const auto kept = WaitFor(Universe()->GetProjectFilesAsync());
  ASSERT_EQ(kept.size(), 1u);
  Served->Open(WaitFor(kept[0]->GetProjectAsync()));
  Org.Network->SetOnline(true);
  WaitFor(SaveAsync("Trip"));
  EXPECT_THAT(Stored(), ElementsAre("Trip: 1"));
}

TEST_P(CloudProjectsAtAnySpeed, OneThatAColleagueDeletesIsSavedElsewhereWithAllItsFiles) {
  OpenNew();
  const auto item =
      Served->App().CurrentProject()->Imported().CreateFileImportItem(FileAt(Home.Write("offer.txt", "the only copy")));
  WaitFor(item->EnsureLoadedAsync());
  WaitFor(SaveAsync("Trip"));
  Org.Cloud.Delete(Org.Cloud.Find("Kovalis/Fair/_projects/Trip")->Id);
  Write("2");
  EXPECT_THROW(WaitFor(SaveAsync()), FolderGoneException);
  Org.Network->SetOnline(false);
  EXPECT_THAT([&] { WaitFor(SaveAsync()); }, testing::Throws<OfflineException>()) << "what is out of reach is not gone";
  Org.Network->SetOnline(true);

  const auto plugin = Resolve<UniverseService>()->GetSourceProviders().at(0).Provider;
  Resolve<UniverseService>()->GetCloudSources(*plugin).at(0)->Invalidate();
  Universe();  // Listing a drive tidies up the copies of its files.
  Settle();
  WaitFor(SaveAsync("Again"));
  EXPECT_THAT(Stored(), ElementsAre("Again: 2"));
  const auto* arrived = Org.Cloud.Find("Kovalis/Fair/_projects/Again/imported/offer.txt");
  ASSERT_TRUE(arrived);
  EXPECT_EQ(Org.Cloud.ContentOf(*arrived), "the only copy");
}

TEST_F(CloudProjects, ASavePutsBackWhatSomebodyHasTidiedAwayAndTheBoardStillHas) {
  OpenNew();
  WaitFor(SaveAsync("Trip"));
  const auto item =
      Served->App().CurrentProject()->Imported().CreateFileImportItem(FileAt(Home.Write("offer.txt", "the only copy")));
  WaitFor(item->EnsureLoadedAsync());
  WaitFor(SaveAsync());
  Served->Open(WaitFor(WaitFor(Universe()->GetProjectFilesAsync()).at(0)->GetProjectAsync()));
  WaitFor(Served->App().CurrentProject()->Imported().Items()[0]->EnsureLoadedAsync());

  const QString folder = "Kovalis/Fair/_projects/Trip/imported",
                picture = folder + u'/' + item->Resource()->File()->Name();
  for (const QString& gone : {picture, folder}) {
    Org.Cloud.Delete(Org.Cloud.Find(gone)->Id);
    Write(gone);
    WaitFor(SaveAsync());
    ASSERT_TRUE(Org.Cloud.Find(picture)) << Org.Cloud.Tree();
    EXPECT_EQ(Org.Cloud.ContentOf(*Org.Cloud.Find(picture)), "the only copy");
  }
}

TEST_P(CloudProjectsAtAnySpeed, WhatIsImportedWithoutANetworkOutlivesACrashAndGoesWithTheNextSave) {
  OpenNew();
  WaitFor(SaveAsync("Trip"));
  Org.Network->SetOnline(false);
  const auto import = [this](const QString& name) {
    const auto item = Served->App().CurrentProject()->Imported().CreateFileImportItem(
        FileAt(Home.Write(name + "/offer.txt", name.toUtf8())));
    WaitFor(item->EnsureLoadedAsync());
    EXPECT_EQ(item->State(), Core::ItemState::Loaded);
  };
  import("first");
  import("second");
  EXPECT_THROW(WaitFor(SaveAsync()), OfflineException);
  EXPECT_EQ(Served->App().CurrentProject()->Imported().Items().Count(), 2);
  const QString folder = "Kovalis/Fair/_projects/Trip";  // A colleague, who has a network, imports a namesake.
  Org.Cloud.AddFile("offer.txt", "theirs", Org.Cloud.AddFolder("imported", Org.Cloud.Find(folder)->Id));

  RecoverFromCrash();
  EXPECT_EQ(Served->App().CurrentProject()->Imported().Items().Count(), 2);

  Org.Network->SetOnline(true);
  WaitFor(SaveAsync());
  QByteArrayList contents;
  for (const QString& path : Org.Cloud.Tree().split(' '))
    if (path.startsWith(folder + "/imported/offer")) contents << Org.Cloud.ContentOf(*Org.Cloud.Find(path));
  EXPECT_THAT(contents, testing::UnorderedElementsAre("first", "second", "theirs")) << Org.Cloud.Tree();
}

TEST_F(CloudProjects, WhatIsMadeHereShowsBeforeItHasGoneUpAndOutlivesACrash) {
  const auto project = OpenNew();
  WaitFor(SaveAsync("Trip"));
  Org.Cloud.Fail("createUploadSession", {{.IsSilent = true}});
  const auto item =
      project->Imported().CreateImportItem("link.txt", Core::UI::UriLinkImportLoader(QUrl("https://example.org")));
  const Task<> loading = item->EnsureLoadedAsync();
  WaitUntil([&] { return project->Imported().OriginalOf(*item) != nullptr; });
  WaitFor(SaveAsync());
  EXPECT_TRUE(project->IsImporting()) << "A save does not wait for it.";

  RecoverFromCrash();
  EXPECT_EQ(Served->App().CurrentProject()->Imported().Items().Count(), 1);
  WaitFor(SaveAsync());
  EXPECT_EQ(Org.Cloud.Tree().count("/Trip/imported/link"), 1) << Org.Cloud.Tree();
}

TEST_F(CloudProjects, ASaveLosesPatienceWithABusyCloudAndEndsWhenTheUserCancels) {
  OpenNew();
  WaitFor(SaveAsync("Trip"));
  Write("2");
  std::stop_source cancel;
  const Subscription acting = UserAction::Begin(cancel.get_token());
  Org.Cloud.Fail("PUT", {{.Status = 429, .RetryAfter = "600"}});
  EXPECT_THAT([&] { WaitFor(SaveAsync()); }, testing::ThrowsMessage<Exception>(HasSubstr("too busy")));

  Org.Cloud.Fail("PUT", {{.IsSilent = true}});
  Org.Cloud.TakeLog();
  const Task<> saving = SaveAsync();
  WaitUntil([&] { return !Org.Cloud.TakeLog().filter("PUT").isEmpty(); });
  cancel.request_stop();
  EXPECT_TRUE(IsCancellation(WaitFor(FailureOf(saving))));
  EXPECT_TRUE(Served->App().CurrentProject()->ModifiedSinceLastSave());
}

TEST_F(CloudProjects, WhatIsOnItsWayOutlivesASaveThatIsCanceled) {
  OpenNew();
  WaitFor(SaveAsync("Trip"));
  Org.Cloud.Fail("PUT", {{.IsSilent = true}});
  Org.Cloud.TakeLog();
  std::stop_source cancel;
  Subscription saving = UserAction::Begin(cancel.get_token());
  const auto item =
      Served->App().CurrentProject()->Imported().CreateFileImportItem(FileAt(Home.Write("offer.txt", "the only copy")));
  const Task<> arriving = item->EnsureLoadedAsync();
  WaitUntil([&] { return !Org.Cloud.TakeLog().filter(QRegularExpression("PUT|SLICE")).isEmpty(); });
  cancel.request_stop();
  saving.Reset();
  WaitFor(arriving);
  ASSERT_EQ(item->State(), Core::ItemState::Loaded);
  WaitFor(SaveAsync());
  const QString picture = "Kovalis/Fair/_projects/Trip/imported/" + item->Resource()->File()->Name();
  ASSERT_TRUE(Org.Cloud.Find(picture)) << Org.Cloud.Tree();
  EXPECT_EQ(Org.Cloud.ContentOf(*Org.Cloud.Find(picture)), "the only copy");
}

TEST_F(CloudProjects, ASaveThatSendsAFileReplacesNothingThatAColleagueSavesMeanwhile) {
  OpenNew();
  WaitFor(SaveAsync("Trip"));
  Org.Network->SetOnline(false);  // The file waits for the next save.
  const auto item =
      Served->App().CurrentProject()->Imported().CreateFileImportItem(FileAt(Home.Write("offer.txt", "content")));
  WaitFor(item->EnsureLoadedAsync());
  Org.Network->SetOnline(true);
  Org.Cloud.SetDelay(100ms);
  Org.Cloud.TakeLog();
  Write("ours");
  const Task<> saving = SaveAsync();
  WaitUntil([&] { return !Org.Cloud.TakeLog().filter(QRegularExpression("(PUT|POST) .*offer")).isEmpty(); });
  SaveTheirs("theirs");
  EXPECT_TRUE(Framework::Is<Core::UI::PackageChangedException>(WaitFor(FailureOf(saving))));
  EXPECT_THAT(Stored(), ElementsAre("Trip: theirs"));
  Replace();
  EXPECT_THAT(Stored(), ElementsAre("Trip: ours"));
}

TEST_F(CloudProjects, APackageThatGoesUpReplacesNothingThatAColleagueSavesMeanwhile) {
  OpenNew();
  WaitFor(SaveAsync("Trip"));
  const auto saveWhile = [&](const QString& text, const std::function<void()>& change) {
    Write(text);
    Org.Cloud.SetDelay(100ms);
    Org.Cloud.TakeLog();
    const Task<> saving = SaveAsync();
    WaitUntil([&] { return !Org.Cloud.TakeLog().isEmpty(); });  // The last look. The upload is still to arrive.
    change();
    const std::exception_ptr failure = WaitFor(FailureOf(saving));
    Org.Cloud.SetDelay(0ms);
    return failure;
  };
  QByteArray noise(4'000'000, 0);  // Too large for one request.
  std::ranges::generate(noise, [random = QRandomGenerator(1)]() mutable { return char(random.generate()); });
  for (const QString& ours : {QString("ours"), QString(noise.toBase64())}) {
    EXPECT_TRUE(Framework::Is<Core::UI::PackageChangedException>(saveWhile(ours, [&] { SaveTheirs("theirs"); })));
    EXPECT_TRUE(Stored() == QStringList("Trip: theirs"));
    Replace();
    EXPECT_TRUE(Stored() == QStringList("Trip: " + ours));
  }

  const auto touch = [&] { ++Org.Cloud.Find("Kovalis/Fair/_projects/Trip/Trip.kova")->ChangedAt; };
  EXPECT_FALSE(saveWhile("2", touch)) << "Only a column has changed.";
  EXPECT_FALSE(saveWhile("3", [&] { Org.Cloud.KnowsVersions = false; }));
  Org.Cloud.KnowsVersions = true;
  const auto forget = [&] { Org.Cloud.Fail("PUT", {{.Status = 503, .RetryAfter = "0", .IsDone = true}}); };
  EXPECT_FALSE(saveWhile("4", forget)) << "It meets itself when it is sent again.";
  const auto stumbleThenSave = [&] {
    Org.Cloud.Fail("PUT", {{.Status = 412}});
    WaitUntil([&] { return !Org.Cloud.TakeLog().isEmpty(); });  // It has looked once more, and will send it again.
    SaveTheirs("theirs");
  };
  EXPECT_TRUE(Framework::Is<Core::UI::PackageChangedException>(saveWhile("5", stumbleThenSave)));
  Replace();
  const Fault stumble{.Status = 409, .RetryAfter = "0", .Code = "resourceModified"};
  const std::vector<Fault> refusals[] = {{stumble}, {stumble, stumble, stumble}, {{.Status = 400}}, {{.Status = 501}}};
  for (const auto& faults : refusals) {
    const QString text = QString("%1, %2 times").arg(faults[0].Status).arg(faults.size());
    EXPECT_FALSE(saveWhile(text, [&] { Org.Cloud.Fail("PUT", faults); })) << "Nobody else has written.";
    EXPECT_THAT(Stored(), ElementsAre("Trip: " + text));
  }
}

TEST_F(CloudProjects, RenamingKeepsWhatAColleagueSavesBeforeAndMeanwhile) {
  OpenNew();
  WaitFor(SaveAsync("Trip"));
  WaitFor(Served->App().LookAtPackageAsync());  // As whoever leaves the board does.
  Served->Close();
  const auto listed = WaitFor(WaitFor(Universe()->GetProjectFilesAsync()).at(0)->GetProjectAsync());
  SaveTheirs("theirs");
  Org.Cloud.SetDelay(100ms);
  Org.Cloud.TakeLog();
  Org.Cloud.Fail("/content", {{.Status = 500}});  // This computer has an older copy.
  const auto renaming = Served->App().RenameProjectAsync(listed, "Tour");
  WaitUntil([&] { return !Org.Cloud.TakeLog().filter("CONTENT").isEmpty(); });  // The upload is still to arrive.
  EXPECT_TRUE(UserAction::Current()) << "A slow cloud would count as away.";
  SaveTheirs("theirs again");
  WaitFor(renaming);
  EXPECT_THAT(Stored(), ElementsAre("Tour: theirs again"));
}

TEST_F(CloudProjects, AFileWhoseUploadTheServiceHasForgottenIsSentAnew) {
  OpenNew();
  WaitFor(SaveAsync("Trip"));
  Org.Cloud.SetDelay(100ms);
  const auto item =
      Served->App().CurrentProject()->Imported().CreateFileImportItem(FileAt(Home.Write("offer.txt", "content")));
  const Task<> arriving = item->EnsureLoadedAsync();
  WaitUntil([&] { return !Org.Cloud.TakeLog().filter("createUploadSession").isEmpty(); });
  Org.Cloud.ForgetUploads();
  WaitFor(arriving);
  EXPECT_FALSE(item->Resource()->File()->DiskPath());
}

TEST_F(CloudProjects, ABusyCloudThatSixFilesWaitForCostsTheirUserThatTimeOnceAndTheSlowestIsNamed) {
  OpenNew();
  for (const char* name : {"1.txt", "2.txt", "3.txt", "4.txt", "5.txt", "6.txt"})
    WaitFor(Served->App()
                .CurrentProject()
                ->Imported()
                .CreateFileImportItem(FileAt(Home.Write(name, name)))
                ->EnsureLoadedAsync());
  std::stop_source cancel;
  Subscription saving = UserAction::Begin(cancel.get_token());
  Org.Cloud.Fail("4.txt", {{.IsSilent = true}});
  const auto progress = std::make_shared<Framework::UIProgressInfo>();
  const Task<> silent = Served->App().SaveCurrentProjectAsync(
      ProjectStore::Universe, Core::UI::ProjectSaveOptions{"Trip", Universe()->Source()}, progress);
  WaitUntil([&] { return progress->Details() == "4.txt"; });
  cancel.request_stop();
  EXPECT_TRUE(IsCancellation(WaitFor(FailureOf(silent))));

  saving = UserAction::Begin();
  UserAction::Current()->Patience = 5s;
  Org.Cloud.Fail("PUT", std::vector<Fault>(6, {.Status = 429, .RetryAfter = "1"}));
  WaitFor(SaveAsync("Trip"));
}

TEST_F(CloudProjects, RefusalsAreToldInTheUsersWords) {
  OpenNew();
  WaitFor(SaveAsync("Trip"));
  const struct {
    int Status;
    const char* Says;
  } cases[] = {
      {507, "is full"}, {403, "don’t have the right"}, {404, "can’t be found any more"}, {423, "somebody else"}};
  for (const auto& [status, says] : cases) {
    Write(says);
    Org.Cloud.Fail("PUT", {{.Status = status}});
    EXPECT_THAT([&] { WaitFor(SaveAsync()); }, testing::ThrowsMessage<Exception>(HasSubstr(says)));
  }
}

}  // namespace
}  // namespace Ivra::Office365Plugin
