#include <QClipboard>
#include <QDir>
#include <QGuiApplication>
#include <future>
#include <thread>

#include "Ivra.Core.UI/Model/Import/ItemImportedSource.h"
#include "Ivra.Core.UI/Storage/Projects/ProjectFileInfo.h"
#include "Ivra.Framework/Storage/Disk/ChangeHook.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Zip/ZipWriter.h"
#include "Ivra.Sdk/Activities/IActivitiesService.h"
#include "Ivra.Sdk/Activities/IActivitySession.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Ivra.UI/Activation/Activations.h"
#include "Ivra.UI/Items/Blanksheet/BlanksheetPlugin.h"
#include "Ivra.UI/Pages/Project/SideBar/Settings/SettingsPanelViewModel.h"
#include "Ivra.UI/Services/Dialogs/DialogService.h"
#include "Ivra.UI/Services/Shell/NoticeService.h"
#include "ProjectPageTest.h"
#include "Support/Audience/AudiencePlugin.h"
#include "Support/Audience/Phone.h"
#include "Support/ManualClock.h"
#include "Support/Project/SaveAsSomebodyElse.h"
#include "Support/Project/SourceFolder.h"
#include "Support/SilentDrive.h"
#include "Support/TempFolder.h"

namespace Ivra::UI {
namespace {

using namespace Testing;

class LeavingAProject : public ProjectPageTest {
 protected:
  Task<RequestCloseResult> requestClose() { return _app.Page().RequestCloseProjectAsync({}, true); }
  void waitForExit() {
    WaitUntil([&] { return !_app.Window().isVisible(); });
  }
  void saveAs(const QString& name) {
    SideBarViewModel& bar = *_app.Page().LeftBar();
    bar.ShowPanel(SideBarViewModel::Panel::Settings);
    dynamic_cast<SettingsPanelViewModel&>(*bar.Toolbox()->Current().ViewModel).SaveAsCommand()->Execute();
    _app.Find("saveButton");
    _app.Type(name);
  }
  /// A picture that comes once the task is done.
  std::shared_ptr<Core::Item> importLate(const QString& name, const TaskSource<>& arrival) {
    const auto load = [arrival](Core::UI::ImportTarget target) -> Task<std::shared_ptr<IIvraFile>> {
      co_await WaitAsync(arrival.GetTask(), target.Progress.CancellationToken);
      const auto file =
          co_await target.Folder->CreateFileAsync(target.FileName, CreationCollisionOption::GenerateUniqueName);
      co_await file->WriteBytesAsync(picture(Qt::blue));
      co_return file;
    };
    return Core::UI::Project::From(_app.Page().Project())->Imported().CreateImportItem(name, {Logger("Test"), load});
  }
  /// Waits for its placeholder, which comes a moment later, and changes the project.
  void showLate(const TaskSource<>& arrival) { _app.ItemOf(*service().ShowItem(importLate("Pier.png", arrival))); }
  void activate(const FilePath& file) { Setup::ActivateShell(ActivationFromArgs({.Arguments = {file.ToString()}})); }
};

TEST_F(LeavingAProject, AsksNothingWithoutChangesOrWhereSavingIsDisabled) {
  _app.Open();
  EXPECT_EQ(WaitFor(requestClose()), RequestCloseResult::ExitWithoutSaving);
  EXPECT_TRUE(_app.Page<StartPageViewModel>());

  openAndChange();
  setWorkspaceSettings(R"({"disableSaving": true})");
  EXPECT_EQ(WaitFor(requestClose()), RequestCloseResult::ExitWithoutSaving);
  EXPECT_FALSE(service().CurrentProject());
}

TEST_F(LeavingAProject, StaysUnlessAButtonSaysOtherwise) {
  const std::pair<const char*, std::function<void()>> ways[] = {
      {"its button", [&] { tap("Cancel"); }},
      {"Escape", [&] { _app.Key(Qt::Key_Escape); }},
      {"code", [&] { Resolve<DialogService>()->DismissTop(); }},
      {"the question where to save", [&] { tap("Save"), _app.Key(Qt::Key_Escape); }},
  };
  openAndChange();
  for (const auto& [why, cancel] : ways) {
    const auto closing = requestClose();
    _app.Find("Save your changes?");
    cancel();
    EXPECT_EQ(WaitFor(closing), RequestCloseResult::Canceled) << why;
    EXPECT_EQ(_app.Page().Project()->Workspace().Count(), 1) << why;
  }
}

TEST_F(LeavingAProject, HasOneDialogForAllWhoAskAndEndsTheProgramAfterSaving) {
  openAndChange();
  const ProjectInfo stored = _app.Project.Save();
  _app.Show("Tower.png");

  _app.Window().setWindowStates(Qt::WindowMinimized);
  _app.Window().close();  // As a taskbar can. Nobody would see the question.
  EXPECT_FALSE(_app.Window().windowStates() & Qt::WindowMinimized);
  _app.Window().close();
  service().RequestCloseProject();
  _app.Page().ResetProject();
  EXPECT_EQ(WaitFor(requestClose()), RequestCloseResult::Canceled);
  EXPECT_TRUE(_app.Window().isVisible());
  _app.SavePicture("quit");
  tap("Save");

  waitForExit();
  EXPECT_FALSE(Resolve<DialogService>()->IsOpen());
  EXPECT_EQ(_app.Project.Open(stored)->Workspace().Count(), 2);
}

TEST_F(LeavingAProject, AsksAlsoWhereTheOnlyChangeIsStillBeingWritten) {
  _app.Project.Register<Items::BlanksheetPlugin>();
  service().OpenNewProject();
  _app.OpenCurrent();
  const auto project = Core::UI::Project::From(service().CurrentProject());
  WaitUntil([&] { return !project->Workspace()[0]->InteractionState().IsManipulationOrAnimation; });
  project->MarkUnmodified();
  for (const QPointF place : {QPointF(600, 400), QPointF(640, 420), QPointF(680, 400)}) _app.PenTo(place);
  ASSERT_FALSE(project->ModifiedSinceLastSave());

  const auto closing = requestClose();
  tap("Cancel");
  EXPECT_EQ(WaitFor(closing), RequestCloseResult::Canceled);
  _app.LiftPen();
}

TEST_F(LeavingAProject, AsksWhileTheAudienceTakesPartAndTellsItsPhones) {
  struct Vote final : Sdk::ActivityBase {
    using ActivityBase::ActivityBase;
    QString Name() const override { return "vote"; }
    void MapEvents() override {}
  };
  AudienceService audience;
  Resolve<Sdk::ICoreActivitiesService>()->RegisterPlugin(std::make_shared<AudiencePlugin>(audience.Address()));
  _app.Open();
  const auto session = Resolve<Sdk::IActivitiesService>()->Session();
  WaitFor(session->Start());
  Phone phone(audience, "Ada");
  WaitFor(phone.JoinAsync());
  WaitUntil([&] { return !session->Users().IsEmpty(); });

  auto closing = requestClose();  // Between two votes.
  _app.Find("Leave the project?");
  tap("Cancel");
  EXPECT_EQ(WaitFor(closing), RequestCloseResult::Canceled);
  ASSERT_TRUE(WaitFor(session->GetOrCreateActivity<Vote>("17", true, false)->StartAsync()));

  closing = requestClose();
  _app.Find("Leave the project?");
  tap("Cancel");
  EXPECT_EQ(WaitFor(closing), RequestCloseResult::Canceled);
  EXPECT_EQ(phone.CountHeard("StopActivity"), 0);

  audience.Rules.IsDown = true;
  audience.CutBoard();
  WaitUntil([&] { return session->State() == Sdk::SessionState::Error; });
  closing = requestClose();
  _app.Find("Leave the project?");
  tap("Cancel");
  EXPECT_EQ(WaitFor(closing), RequestCloseResult::Canceled);
  audience.Rules.IsDown = false;
  WaitFor(session->Start());
  ASSERT_TRUE(WaitFor(session->GetOrCreateActivity<Vote>("17", true, false)->StartAsync()));

  audience.Rules.Calls = AudienceService::Answer::Held;
  closing = requestClose();
  tap("Leave");
  EXPECT_TRUE(Resolve<DialogService>()->IsLoading()) << "what people do now would be lost";
  audience.ReleaseAnswers();
  EXPECT_EQ(WaitFor(closing), RequestCloseResult::ExitWithoutSaving);
  WaitUntil([&] { return phone.CountHeard("StopActivity") == 1; });
}

TEST_F(LeavingAProject, AsksAboutWorkThatOnlyTheHistoryHolds) {
  openAndChange();
  const auto tower = service().CurrentProject()->Workspace()[0];
  tower->Data().SetValue("activity.data", 1);
  WaitFor(service().CloseItemInstanceAsync(tower));
  _app.Project.Save();
  ASSERT_FALSE(service().CurrentProject()->ModifiedSinceLastSave());

  auto closing = requestClose();
  _app.Find("Leave the project?");
  _app.SavePicture("leave");
  tap("Cancel");
  EXPECT_EQ(WaitFor(closing), RequestCloseResult::Canceled);
  closing = requestClose();
  _app.Find("Leave the project?");
  service().CurrentProject()->Data().SetValue("votes", 7);  // The audience goes on.
  tap("Leave");
  _app.Find("Save your changes?");
  tap("Cancel");
  EXPECT_EQ(WaitFor(closing), RequestCloseResult::Canceled);
  _app.Project.Save();

  closing = requestClose();
  _app.Find("Leave the project?");
  tap("Leave");
  EXPECT_EQ(WaitFor(closing), RequestCloseResult::ExitWithoutSaving);

  _app.Project.Open();
}

TEST_F(LeavingAProject, NamesWhatCouldNotBeImported) {
  openAndChange();
  _app.Project.Save();
  const TaskSource<> arrival;
  showLate(arrival);
  auto closing = requestClose();
  tap("Save");
  _app.Find("Waiting for files that are still on their way…");
  arrival.SetException(std::make_exception_ptr(FileNotFoundException("The card was pulled out.")));
  const char* lost =
      "Pier could not be imported. If you haven’t imported it again since, do so while you have it, or it won’t be "
      "saved.";
  _app.Find(lost);
  tap("Cancel");
  EXPECT_EQ(WaitFor(closing), RequestCloseResult::Canceled);

  const TaskSource<> another;
  another.SetResult();
  showLate(another);  // It may come from another card, whose pictures have the same names.
  _app.Project.Save();
  closing = requestClose();
  _app.Find(lost);
  tap("Leave");
  EXPECT_EQ(WaitFor(closing), RequestCloseResult::ExitWithoutSaving);
}

TEST_F(LeavingAProject, WhatIsOpenedDuringTheQuestionOpensAfterwards) {
  const struct {
    const char* Why;
    bool IsNamed;
    const char* Expected;
  } cases[] = {{"the last one", false, "Third"}, {"the one that the question names", true, "First"}};
  std::vector<FilePath> packages;
  for (const char* name : {"First", "Second", "Third"}) {
    openAndChange();
    packages.push_back(_app.Project.Save(name).ProjectFile->StorageFile()->Path());
  }
  for (const auto& c : cases) {
    openAndChange();
    if (c.IsNamed)
      activate(packages[0]);
    else
      service().RequestCloseProject();
    _app.Find("Save your changes?");
    for (const size_t i : {1, 2}) {
      activate(packages[i]);
      Settle();
    }
    tap("Don’t save");
    WaitUntil([&] { return service().CurrentProject() && service().CurrentProject()->Name() == c.Expected; });
    _app.Page();  // The next row must not open its project while this one still loads.
  }
}

TEST_F(LeavingAProject, WhatIsOpenedWhileTheProjectIsOpenedAnewOpensAfterwards) {
  openAndChange();
  const FilePath other = _app.Project.Save("Other").ProjectFile->StorageFile()->Path();
  const FilePath tower = _app.Project.Folder() / "Tower.png";
  const auto refresh = [&] { _app.Page().RefreshUniverseCommand()->Execute(); };
  const struct {
    const char* Why;
    std::function<void()> Begin;
    std::function<void()> GoOn = [] {};
  } ways[] = {
      {"a refresh", refresh},
      {"Save as…", [&] { saveAs("Copy"); }, [&] { tap("saveButton"); }},
      {"a rename",
       [&] {
         _app.Page().LeftBar()->RenameProjectCommand()->Execute();
         WaitUntil([&] { return _app.Shell().HasOpenPopups(); });
         Settle();
         _app.Type("Renamed");
         _app.Key(Qt::Key_Return);
       }},
  };
  for (const auto& way : ways) {
    SCOPED_TRACE(way.Why);
    openAndChange();
    _app.Project.Save("Trip");
    way.Begin();
    activate(other);
    Settle();
    way.GoOn();
    WaitUntil([&] { return service().CurrentProject() && service().CurrentProject()->Name() == "Other"; });
    _app.Page();
  }

  const auto before = service().CurrentProject();
  saveAs("Pictures");
  for (int times = 0; times < 2; ++times) {
    activate(tower);
    Settle();
  }
  tap("saveButton");
  WaitUntil([&] {
    const auto project = service().CurrentProject();
    return project && project != before && project->Workspace().Count() == 3;
  });
}

TEST_F(LeavingAProject, ACopyIsProposedUnderANameThatNoOtherProjectHas) {
  openAndChange();
  _app.Project.Save("Trip");
  for (const QString name : {"Trip (2)", "Trip (3)"}) {
    saveAs("");
    tap("saveButton");
    WaitUntil([&] {
      const auto project = service().CurrentProject();
      return project && project->Name() == name && !Resolve<DialogService>()->IsOpen();
    });
  }
}

TEST_F(LeavingAProject, ASaveAsksBeforeItReplacesWhatSomebodyElseHasSaved) {
  openAndChange();
  const FilePath package = _app.Project.Save().ProjectFile->StorageFile()->Path();
  _app.Show("Tower.png");
  SaveAsSomebodyElse(package);
  const QByteArray theirs = Disk::ReadAll(package);
  const auto leave = [&](const QString& answer) {
    const auto closing = requestClose();
    tap("Save");
    _app.Find("Replace “Project”?");
    _app.SavePicture("replace");
    tap(answer);
    return closing;
  };

  EXPECT_EQ(WaitFor(leave("Cancel")), RequestCloseResult::Canceled);
  const auto elsewhere = leave("Save as…");
  tap("Save");
  EXPECT_EQ(WaitFor(elsewhere), RequestCloseResult::Saved);
  EXPECT_EQ(Disk::ReadAll(package), theirs);
  EXPECT_EQ(WaitFor(_app.Project.Universe()->GetProjectFilesAsync()).size(), 2);
}

TEST_F(LeavingAProject, AsksAboutSavedWorkThatOnlyThisBoardHasStill) {
  const auto openCopy = [&](const FilePath& package, const FilePath& folder) {
    const FilePath copy = folder / "Copy.kova";
    Disk::Copy(package, copy, Disk::IfTaken::Replace);
    WaitFor(service().CloseProjectAsync());
    service().OpenProject(WaitFor(service().TryReadExternalPackageAsync(FileAt(copy))));
    _app.OpenCurrent();
  };
  const QString drive = _app.Project.Folder().Parent().ToString();
  const auto pull = [&] { QDir().rename(drive, drive + "-away"); };
  const struct {
    std::function<void(const FilePath&)> Happen;
    bool IsAsked;
  } cases[] = {
      {[](const FilePath& package) { SaveAsSomebodyElse(package, /*isMadeFromIt=*/false); }, true},
      {[](const FilePath& package) { SaveAsSomebodyElse(package); }, false},
      {[](const FilePath& package) { Disk::Delete(package.Parent()); }, true},
      {[&](const FilePath& package) {
         openCopy(package, package.Parent());
         Disk::Delete(package.Parent());
       },
       true},
      {[&](const FilePath& package) {
         openCopy(package, package.Parent());
         pull();
       },
       false},
      {[&](const FilePath& package) {
         openCopy(package, _app.Project.Folder());
         pull();
       },
       false},
  };
  const QString warning = "Somebody else has replaced, deleted or moved what was saved from this board.";
  for (const auto& [happen, isAsked] : cases) {
    for (const bool hasChanges : {false, true}) {
      openAndChange();
      happen(_app.Project.Save().ProjectFile->StorageFile()->Path());
      if (hasChanges) service().RequireProject()->Data().SetValue("text", "unsaved");
      const auto closing = requestClose();
      if (isAsked || hasChanges) {
        _app.Find("Save your changes?");
        EXPECT_EQ(_app.TryFind(warning) != nullptr, isAsked);
        _app.SavePicture("replaced");
        tap("Don’t save");
      }
      EXPECT_EQ(WaitFor(closing), RequestCloseResult::ExitWithoutSaving);
      QDir().rename(drive + "-away", drive);
    }
  }

  openAndChange();
  const FilePath next = _app.Project.Save("Next").ProjectFile->StorageFile()->Path();
  openAndChange();
  Disk::Delete(_app.Project.Save().ProjectFile->StorageFile()->Path().Parent());
  activate(next);
  _app.Find("This project has to be closed to open project file Next.kova.\n\n" + warning);
  _app.SavePicture("replaced-for-next");
  tap("Cancel");
}

/// As on a slow share, whoever finds a link that leads back, which is logged, needs a second for it.
struct SlowShare final : Framework::ILogger, Framework::ILoggerFactory, std::enable_shared_from_this<SlowShare> {
  std::shared_ptr<ILogger> GetLogger(const QString&) override { return shared_from_this(); }
  void Write(Framework::LogEntryLevel, const QString& message, const std::exception_ptr&) override {
    if (message.contains("leads back")) std::this_thread::sleep_for(1s);
  }
};

TEST_F(LeavingAProject, TellsThatItWasDeletedAlsoWhereTheOthersTakeLongToLookThrough) {
  openAndChange();
  const FilePath projects = _app.Project.Save().ProjectFile->StorageFile()->Path().Parent().Parent();
  Disk::Delete(projects / "Project");
  Disk::CreateFolder(projects / "Other");
  QFile::link(projects.ToString(), (projects / "Other/Link").ToString());
  const auto previous = Framework::SetLoggerFactory(std::make_shared<SlowShare>());
  const auto closing = requestClose();
  WaitUntil([&] { return closing.IsDone() || _app.TryFind("Save your changes?"); });
  EXPECT_TRUE(_app.TryFind("Somebody else has replaced, deleted or moved what was saved from this board."));
  Framework::SetLoggerFactory(previous);
  if (!closing.IsDone()) tap("Cancel");
}

TEST_F(LeavingAProject, TellsThatItWasDeletedAlsoAfterALogout) {
  openAndChange();
  const FilePath package = _app.Project.Save().ProjectFile->StorageFile()->Path();
  const auto isTold = [&](const std::function<void()>& happen) {
    WaitFor(service().CloseProjectAsync(UnsavedWork::Keep));
    happen();
    service().OpenProject(WaitFor(service().RecoverLastProjectAsync()).value());
    _app.OpenCurrent();
    const auto closing = requestClose();
    _app.Find("Save your changes?");
    const bool isTold =
        _app.TryFind("Somebody else has replaced, deleted or moved what was saved from this board.") != nullptr;
    tap("Don’t save");
    EXPECT_EQ(WaitFor(closing), RequestCloseResult::ExitWithoutSaving);
    return isTold;
  };
  EXPECT_TRUE(isTold([&] { Disk::Delete(package.Parent()); }));

  service().OpenProject(DescribeNamedProject(_app.Project.Universe(), "Day"));
  _app.OpenCurrent();
  _app.Show("Tower.png");
  const FilePath universe = _app.Project.Folder();
  const auto takeItsName = [&] { SourceFolder{universe.Parent()}.AddProject(universe.Name(), {.Name = "Day"}); };
  EXPECT_FALSE(isTold(takeItsName)) << "It was never saved.";
}

TEST_F(LeavingAProject, ASaveWithNothingToAddOffersWhatSomebodyElseHasMadeOfIt) {
  openAndChange();
  const FilePath package = _app.Project.Save().ProjectFile->StorageFile()->Path();
  const auto before = service().CurrentProject();
  SaveAsSomebodyElse(package);
  const QByteArray theirs = Disk::ReadAll(package);
  const std::pair<const char*, bool> answers[] = {{"Cancel", false}, {"Open", true}, {"Open", false}};
  for (const auto& [answer, doesAudienceGoOn] : answers) {
    EXPECT_EQ(service().CurrentProject(), before);
    Core::UI::Project::From(before)->MarkUnmodified();
    _app.Page().LeftBar()->SaveProjectAction()->Execute();
    _app.Find("Open the latest “Project”?");
    _app.SavePicture("latest");
    if (doesAudienceGoOn) before->Data().SetValue("votes", 7);
    tap(answer);
    if (doesAudienceGoOn) {
      _app.Find("Replace “Project”?");
      tap("Cancel");
    }
    Settle();
  }
  WaitUntil([&] { return service().CurrentProject() && service().CurrentProject() != before; });
  EXPECT_EQ(_app.Page().Project()->Workspace().Count(), 1);
  EXPECT_EQ(Disk::ReadAll(package), theirs);
}

TEST_F(LeavingAProject, ASaveGoesOnInAFolderThatSomebodyElseHasRenamedButAsksAboutACopy) {
  openAndChange();
  const TempFolder outside;
  outside.Write("Pier.png", picture(Qt::red));
  service().ImportFiles({outside.File("Pier.png")});
  const auto before = _app.Page().Project();
  WaitUntil([&] { return before->ImportedItems().Count() == 1; });
  const FilePath projects = _app.Project.Save().ProjectFile->StorageFile()->Path().Parent().Parent();
  Disk::Move(projects / "Project", projects / "Renamed", Disk::IfTaken::Fail);
  ZipWriter namesake;
  namesake.CreateEntryFromBytes(R"({"FolderId": "another"})", "meta.json", CompressionLevel::NoCompression);
  Disk::CreateFolder(projects / "Project");
  Disk::WriteSafely(projects / "Project/Project.kova", namesake.ToBytes());
  _app.Show("Tower.png");

  _app.Page().LeftBar()->SaveProjectAction()->Execute();
  WaitUntil([&] { return service().CurrentProject() && service().CurrentProject() != before; });
  const auto pier = _app.Page().Project()->ImportedItems()[0];
  EXPECT_EQ(pier->Resource()->File()->Path(), projects / "Renamed/imported/Pier.png");
  EXPECT_FALSE(_app.Page().Project()->ModifiedSinceLastSave());

  Disk::Copy(projects / "Renamed", projects / "Copy", Disk::IfTaken::Fail);
  Disk::Delete(projects / "Renamed");
  _app.Show("Tower.png");
  _app.Page().LeftBar()->SaveProjectAction()->Execute();
  _app.Find("Save in “Copy”?");
  tap("Cancel");

  SaveAsSomebodyElse(projects / "Copy/Project.kova");
  Disk::Move(projects / "Copy", projects / "Theirs", Disk::IfTaken::Fail);
  _app.Show("Tower.png");
  _app.Page().LeftBar()->SaveProjectAction()->Execute();
  _app.Find("Replace “Theirs”?");
  tap("Cancel");
}

TEST_F(LeavingAProject, OneThatSomebodyElseHasDeletedIsSavedAnew) {
  openAndChange();
  const FilePath package = _app.Project.Save().ProjectFile->StorageFile()->Path();
  _app.Show("Tower.png");
  Disk::Delete(package);
  const auto asking = requestClose();
  tap("Save");
  _app.Find("Replace “Project”?");
  _app.Find("Somebody else has replaced, deleted or moved what was saved from this board.");
  tap("Cancel");
  EXPECT_EQ(WaitFor(asking), RequestCloseResult::Canceled);

  Disk::Delete(package.Parent());
  const auto closing = requestClose();
  tap("Save");
  _app.Find("Somebody has deleted or moved “Project”. Save it to another place.");
  tap("Close");
  tap("saveButton");
  EXPECT_EQ(WaitFor(closing), RequestCloseResult::Saved);
  EXPECT_TRUE(Disk::Exists(package));
}

TEST_F(LeavingAProject, WithItsDriveAwayItIsSavedOnThisComputerAndTheBoardStays) {
  openAndChange();
  _app.Project.Save();
  const TempFolder outside;
  outside.Write("Pier.png", picture(Qt::red));
  service().ImportFiles({outside.File("Pier.png")});
  const auto project = service().RequireProject();
  const auto showsPier = [&] { return _app.Picture().pixelColor(640, 450) == QColor(Qt::red); };
  WaitUntil(showsPier);
  const QString universe = _app.Project.Folder().ToString();
  QDir().rename(universe, universe + "-away");

  _app.Tap("leftMenu");
  saveAs("Here");
  tap("saveButton");
  WaitUntil([&] { return project->Name() == "Here" && !Resolve<DialogService>()->IsOpen(); });
  EXPECT_TRUE(Resolve<NoticeService>()->Message().contains("Pier.png"));
  _app.SavePicture("drive-away");
  EXPECT_EQ(service().CurrentProject(), project);
  EXPECT_TRUE(showsPier());
  EXPECT_TRUE(_app.TryFind("Here"));

  QDir().rename(universe + "-away", universe);
  const FilePath package = _app.Project.Save().ProjectFile->StorageFile()->Path();
  EXPECT_TRUE(Disk::List(package.Parent() / "imported").at(0).Path.Name().startsWith("Pier-"));
}

TEST_F(LeavingAProject, RecoveredWorkWaitsForItsUniverseWithWhatIsAddedMeanwhile) {
  _app.Project.Register<Items::BlanksheetPlugin>();
  openAndChange();
  WaitFor(service().CloseProjectAsync(UnsavedWork::Keep));
  const QString location = _app.Project.Folder().Parent().ToString();
  QDir().rename(location, location + "-away");

  service().OpenProject(WaitFor(service().RecoverLastProjectAsync()).value());
  _app.OpenCurrent();
  EXPECT_TRUE(Resolve<NoticeService>()->Message().contains("start Kova again"));
  _app.SavePicture("universe-away");
  service().ShowItem(_app.Project->GetOrCreatePluginItem<Items::BlanksheetExtension>(Items::BlanksheetPlugin::Id));
  auto closing = requestClose();
  tap("Keep");
  EXPECT_EQ(WaitFor(closing), RequestCloseResult::ExitWithoutSaving);

  QDir().rename(location + "-away", location);
  service().OpenProject(WaitFor(service().RecoverLastProjectAsync()).value());
  EXPECT_EQ(_app.OpenCurrent().Project()->Workspace().Count(), 2);
  closing = requestClose();
  tap("Don’t save");
  EXPECT_EQ(WaitFor(closing), RequestCloseResult::ExitWithoutSaving);
  EXPECT_FALSE(WaitFor(service().RecoverLastProjectAsync()));
}

TEST_F(LeavingAProject, RecoveredWorkWhoseUniverseSomebodyHasRenamedIsKeptOrDeletedByItsUser) {
  openAndChange();
  WaitFor(service().CloseProjectAsync(UnsavedWork::Keep));
  const QString universe = _app.Project.Folder().ToString();
  QDir().rename(universe, universe + " 2026");

  const auto recover = [&] { return WaitFor(service().RecoverLastProjectAsync()); };
  const std::pair<const char*, RequestCloseResult> answers[] = {{"Cancel", RequestCloseResult::Canceled},
                                                                {"Keep", RequestCloseResult::ExitWithoutSaving},
                                                                {"Delete", RequestCloseResult::ExitWithoutSaving}};
  for (const auto& [answer, expected] : answers) {
    if (!service().CurrentProject()) {
      service().OpenProject(recover().value());
      _app.OpenCurrent();
    }
    const auto closing = requestClose();
    _app.Find("Keep this work for later?");
    _app.SavePicture("universe-lost");
    tap(answer);
    EXPECT_EQ(WaitFor(closing), expected) << answer;
  }
  EXPECT_FALSE(recover());
}

TEST_F(LeavingAProject, WhatIsSavedWithoutItsUniverseGoesOnBeingSavedThere) {
  openAndChange();
  const TempFolder mail;
  const FilePath given = mail / "Given.kova", universe = _app.Project.Folder();
  Disk::Copy(_app.Project.Save().ProjectFile->StorageFile()->Path(), given, Disk::IfTaken::Fail);
  _app.Project.Close();
  Disk::Delete(universe);

  const auto reopen = [&](const std::function<void()>& start) {
    const auto before = service().CurrentProject();
    start();
    WaitUntil([&] { return service().CurrentProject() && service().CurrentProject() != before; });
    _app.Page();
  };
  service().OpenProject(WaitFor(service().TryReadExternalPackageAsync(FileAt(given))));
  _app.OpenCurrent();
  saveAs("Trip");
  reopen([&] { tap("saveButton"); });

  const std::pair<const char*, std::function<void()>> ways[] = {
      {"after that save", [] {}},
      {"refreshed", [&] { reopen([&] { _app.Page().RefreshUniverseCommand()->Execute(); }); }},
      {"recovered",
       [&] {
         WaitFor(service().CloseProjectAsync(UnsavedWork::Keep));
         service().OpenProject(WaitFor(service().RecoverLastProjectAsync()).value());
         _app.OpenCurrent();
       }},
  };
  for (const auto& [why, comeBack] : ways) {
    SCOPED_TRACE(why);
    service().CurrentProject()->Data().SetValue("text", why);
    comeBack();
    const auto closing = requestClose();
    tap("Save");
    EXPECT_EQ(WaitFor(closing), RequestCloseResult::Saved);
    EXPECT_EQ(Disk::List(universe.Parent() / "_emptyUniverse/_projects").size(), 1);
    _app.Open(WaitFor(service().TryFindProjectInfoAsync("Local//_emptyUniverse/Trip")).value());
    EXPECT_EQ(_app.Project->Data().GetValue("text", ""), why);
  }
}

TEST_F(LeavingAProject, StaysOpenWithItsWorkWhenSavingFails) {
  openAndChange();
  const FilePath folder = _app.Project.Save().ProjectFile->StorageFile()->Path().Parent().Parent();
  _app.Show("Tower.png");
  ASSERT_TRUE(QDir(folder.ToString()).removeRecursively());
  ASSERT_TRUE(QFile(folder.ToString()).open(QFile::WriteOnly));

  const auto closing = requestClose();
  tap("Save");
  _app.Find("That didn’t work");
  _app.Key(Qt::Key_Escape);

  EXPECT_EQ(WaitFor(closing), RequestCloseResult::SaveFailed);
  EXPECT_EQ(_app.Page().Project()->Workspace().Count(), 2);
  EXPECT_TRUE(_app.Page().Project()->ModifiedSinceLastSave());
}

TEST_F(LeavingAProject, ASaveWaitsForFilesOnTheirWayUntilTheUserCancels) {
  openAndChange();
  const FilePath package = _app.Project.Save().ProjectFile->StorageFile()->Path();
  const TaskSource<> arrival;
  const auto film = importLate("Pier.png", arrival);
  const Task<> loading = film->EnsureLoadedAsync();  // All else is saved.

  _app.Page().RefreshUniverseCommand()->Execute();
  _app.Find("Waiting for files that are still on their way…");
  tap("Cancel");
  service().CurrentProject()->Data().SetValue("text", "unsaved");
  for (const auto expected : {RequestCloseResult::Canceled, RequestCloseResult::Saved}) {
    const auto closing = requestClose();
    tap("Save");
    _app.Find("Waiting for files that are still on their way…");
    EXPECT_FALSE(service().CurrentProject()->ModifiedSinceLastSave()) << "All else is saved before.";
    if (expected == RequestCloseResult::Canceled) {
      tap("Cancel");
    } else {
      SaveAsSomebodyElse(package);
      arrival.SetResult();
      tap("Replace");  // A question, and no error.
    }
    EXPECT_EQ(WaitFor(closing), expected);
  }
}

TEST_F(LeavingAProject, WhatIsStillOnItsWayFollowsANewProjectToItsPlace) {
  openAndChange();
  const TaskSource<> arrival;
  const Task<> loading = importLate("Pier.png", arrival)->EnsureLoadedAsync();
  const auto closing = requestClose();
  tap("Save");
  _app.Find("saveButton");
  _app.Type("Trip");
  tap("saveButton");
  _app.Find("Waiting for files that are still on their way…");
  const auto saved = service().CurrentProject()->LastSavedFileInfo();
  ASSERT_TRUE(saved) << "All else is saved before.";
  arrival.SetResult();
  EXPECT_EQ(WaitFor(closing), RequestCloseResult::Saved);
  EXPECT_EQ(_app.Project.Open(WaitFor(saved->GetProjectAsync()))->ImportedItems().Count(), 1);
}

TEST_F(LeavingAProject, ASaveHasWhatIsStillOnItsWayToTheBoardAndWaitsForNoAudience) {
  openAndChange();
  _app.Project.Save();
  const TaskSource<> arrival, never;
  const Task<> sending = importLate("Phone.png", never)->EnsureLoadedAsync();
  showLate(arrival);
  for (const bool isCanceled : {true, false}) {
    const Task<> saving = _app.Page().LeftBar()->SaveProjectAction()->ExecuteAsync();
    _app.Find("Importing “Pier”…");
    _app.SavePicture("save-waits");
    if (isCanceled)
      tap("Cancel");
    else
      arrival.SetResult();
    WaitUntil([&] { return saving.IsDone(); });  // Until then, the next one does nothing.
    EXPECT_FALSE(service().CurrentProject()->ModifiedSinceLastSave()) << "All else is saved before.";
  }
  _app.Project.Open(WaitFor(service().CurrentProject()->LastSavedFileInfo()->GetProjectAsync()));
  EXPECT_EQ(service().CurrentProject()->Workspace().Count(), 2);
}

TEST_F(LeavingAProject, ASaveHasAlsoAPhotoThatComesWhileItIsWrittenAgainForAnother) {
  openAndChange();
  const FilePath package = _app.Project.Save().ProjectFile->StorageFile()->Path();
  std::vector<TaskSource<>> arrivals(2);
  std::vector<Task<>> loading;
  for (const auto& arrival : arrivals) loading.push_back(importLate("Pier.png", arrival)->EnsureLoadedAsync());
  const QScopeGuard truth([] { Disk::SetChangeHook({}); });
  Disk::SetChangeHook([&, saves = size_t{0}](Disk::Change change, const FilePath& path) mutable {
    if (change != Disk::Change::Rename || path != package || saves == arrivals.size()) return;
    std::promise<void> hasCome;
    Framework::PostHome([&, save = saves++] {
      arrivals[save].SetResult();
      loading[save].WhenDone([&] { hasCome.set_value(); });
    });
    hasCome.get_future().wait();
  });
  service().CurrentProject()->Data().SetValue("text", "unsaved");
  _app.Page().LeftBar()->SaveProjectAction()->Execute();
  WaitUntil([&] { return loading[1].IsDone() && !service().CurrentProject()->ModifiedSinceLastSave(); });
}

TEST_F(LeavingAProject, WhoeverLeavesWhileOthersSaveFollowsThemAndIsAskedAboutWhatIsDoneMeanwhile) {
  openAndChange();
  const FilePath package = _app.Project.Save().ProjectFile->StorageFile()->Path();
  const auto project = service().CurrentProject();
  const QScopeGuard truth([] { Disk::SetChangeHook({}); });
  for (const bool doOthersGoOn : {true, false}) {
    int letters = 0;
    Disk::SetChangeHook([&](Disk::Change change, const FilePath& path) {
      if (change != Disk::Change::Rename || path != package || !doOthersGoOn) return;
      std::promise<void> isTyped;
      Framework::PostHome([&] {
        project->Data().SetValue("text", ++letters);
        isTyped.set_value();
      });
      isTyped.get_future().wait();
    });
    project->Data().SetValue("text", "unsaved");
    _app.Page().LeftBar()->SaveProjectAction()->Execute();
    _app.Page().RightBar()->SaveProjectAction()->Execute();
    const auto closing = requestClose();
    if (doOthersGoOn) _app.Find("Save your changes?"), tap("Cancel");
    EXPECT_EQ(WaitFor(closing), doOthersGoOn ? RequestCloseResult::Canceled : RequestCloseResult::ExitWithoutSaving);
    EXPECT_EQ(letters, doOthersGoOn ? 4 : 0) << "Each save is written once more, and not for ever.";
  }
}

TEST_F(LeavingAProject, ASaveKeepsNobodyFromTheBoardUntilSomebodyLeaves) {
  openAndChange();
  const FilePath package = _app.Project.Save().ProjectFile->StorageFile()->Path();
  const auto project = service().CurrentProject();
  project->Data().SetValue("text", "unsaved");
  SilentMoment silence(
      [&](Disk::Change change, const FilePath& path) { return change == Disk::Change::Rename && path == package; });
  _app.Page().LeftBar()->SaveProjectAction()->Execute();
  silence.WaitUntilReached();
  _app.Find("Saving the project…");
  _app.SavePicture("saving");
  EXPECT_FALSE(_app.Shell().HasOpenPopups());
  project->Data().SetValue("text", "written meanwhile");

  const auto closing = requestClose();
  WaitUntil([&] { return _app.Shell().HasOpenPopups(); });
  silence.End();
  EXPECT_EQ(WaitFor(closing), RequestCloseResult::ExitWithoutSaving) << "All of it is saved.";
}

TEST_F(LeavingAProject, IsNotPutOffUntilSomebodyAnswersAnotherQuestion) {
  openAndChange();
  _app.Page().LeftBar()->SaveProjectAction()->Execute();
  _app.Find("saveButton");
  EXPECT_EQ(WaitFor(requestClose()), RequestCloseResult::Canceled);
}

TEST_F(LeavingAProject, WhatIsOpenedWhileASaveAsksForANameOpensAfterwards) {
  openAndChange();
  const FilePath other = _app.Project.Save("Other").ProjectFile->StorageFile()->Path();
  openAndChange();
  _app.Page().LeftBar()->SaveProjectAction()->Execute();
  _app.Find("saveButton");
  activate(other);
  Settle();
  _app.Key(Qt::Key_Escape);
  tap("Don’t save");
  WaitUntil([&] { return service().CurrentProject() && service().CurrentProject()->Name() == "Other"; });
}

TEST_F(LeavingAProject, ASaveLeavesAPhotoThatMakesNoHeadwayToTheNextOne) {
  openAndChange();
  _app.Project.Save();
  showLate({});
  ManualClock clock;
  _app.Page().LeftBar()->SaveProjectAction()->Execute();
  _app.Find("Importing “Pier”…");
  clock.Advance(20s);
  WaitUntil([] { return !Resolve<DialogService>()->IsLoading(); });
  EXPECT_FALSE(service().CurrentProject()->ModifiedSinceLastSave()) << "All else is saved.";
}

TEST_F(LeavingAProject, ImportsAFileButClosesForAnotherPackage) {
  openAndChange();
  const FilePath package = _app.Project.Save("Review").ProjectFile->StorageFile()->Path();
  const auto before = _app.Open().Project();

  activate(_app.Project.Folder() / "Tower.png");
  WaitUntil([&] { return before->Workspace().Count() == 1; });
  activate(package);
  _app.Find("This project has to be closed to open project file Review.kova.");
  tap("Don’t save");

  WaitUntil([&] { return service().CurrentProject() && service().CurrentProject() != before; });
  EXPECT_EQ(_app.Page().Project()->Workspace()[0]->Item()->Name(), "Harbour");
}

TEST_F(LeavingAProject, APictureThatWasOpenedIsSavedWithItsProjectAndComesBack) {
  const FilePath photo = _app.Project.Write("../../Pier.png", picture(Qt::blue));
  activate(photo);
  const auto project = _app.Page().Project();
  WaitUntil([&] { return !project->ImportedItems().IsEmpty(); });

  const auto closing = requestClose();
  tap("Save");
  _app.Type("Holiday");
  _app.Key(Qt::Key_Return);
  ASSERT_EQ(WaitFor(closing), RequestCloseResult::Saved);
  QFile::remove(photo.ToString());

  activate(project->LastSavedFileInfo()->StorageFile()->Path());
  const auto pier = _app.Page().Project()->ImportedItems()[0];
  EXPECT_EQ(pier->Name(), "Pier");
  EXPECT_EQ(pier->State(), ItemState::Prepared);
}

TEST_F(LeavingAProject, RefreshingShowsNewContentAndKeepsUnsavedWork) {
  openAndChange();
  const auto before = _app.Page().Project();
  _app.Project.Write("Marina.png", picture(Qt::blue));

  _app.Key(Qt::Key_R, Qt::ControlModifier);
  _app.Key(Qt::Key_R, Qt::ControlModifier);

  WaitUntil([&] { return service().CurrentProject() != before; });
  EXPECT_EQ(_app.Page().Project()->Workspace().Count(), 1);
  EXPECT_TRUE(_app.Page().Project()->ModifiedSinceLastSave());
  _app.Find("Marina");
}

TEST_F(LeavingAProject, AKioskWithSeveralUniversesHasAButtonBackToThem) {
  Resolve<ISettings>()->Set(Settings::Kiosk, true);
  _app.Open();
  _app.Tap("Start page");
  _app.WaitForPage<StartPageViewModel>();
}

TEST_F(LeavingAProject, AResetAsksNothingLosesNoPresentersWorkAndBeginsAKiosksProjectAgain) {
  openAndChange();
  _app.Page().ResetProject();
  Settle();
  ASSERT_TRUE(service().CurrentProject());
  _app.Project.Save();
  _app.Page().ResetProject();
  _app.WaitForPage<StartPageViewModel>();

  Resolve<ISettings>()->Set(Settings::Kiosk, true);
  service().OpenDefaultProject(_app.Project.Universe());
  const auto before = _app.OpenCurrent().Project();
  _app.Show("Harbour.png");
  QGuiApplication::clipboard()->setText("What a visitor has copied");
  _app.Page().ResetProject();

  WaitUntil([&] { return service().CurrentProject() != before; });
  WaitUntil([] { return QGuiApplication::clipboard()->text().isEmpty(); });
  EXPECT_TRUE(_app.Page().Project()->Workspace().IsEmpty());
  EXPECT_FALSE(_app.Page().CanGoBackToStartPage());
  EXPECT_EQ(_app.Page().Project()->UniverseInfo()->Name(), "Universe");
}

}  // namespace
}  // namespace Ivra::UI
