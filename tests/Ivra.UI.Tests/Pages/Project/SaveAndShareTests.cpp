#include <gmock/gmock.h>

#include <QImageReader>

#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Sdk/Export/IExportContext.h"
#include "Ivra.Sdk/Export/InstanceExportException.h"
#include "Ivra.Sdk/Services/IRenderService.h"
#include "Ivra.UI/Items/Blanksheet/BlanksheetPlugin.h"
#include "Ivra.UI/Items/Note/NotePlugin.h"
#include "Ivra.UI/Pages/Project/SaveDialog/SaveDialogViewModel.h"
#include "Ivra.UI/Pages/Project/Share/ShareSelectionViewModel.h"
#include "Ivra.UI/Services/Logging/ApplicationTracesHelper.h"
#include "SideBars.h"
#include "Support/TempFolder.h"

namespace Ivra::UI {
namespace {

using testing::ElementsAre;
using Testing::Settle, Testing::WaitFor, Testing::WaitUntil;

class SavingAndSharing : public SideBars {
 protected:
  std::shared_ptr<IWorkspaceItemInstance> showNote(const QString& color, double x) {
    const auto item = _app.Project->GetOrCreatePluginItem<Items::NoteExtension>(Items::NotePlugin::Id);
    const auto note = _app.Project.App().ShowNewItemInstance(
        item, ItemInstanceShowSource{.Source = InitialStateSource::Session},
        {{"noteColor", color}, {"board.position", Format("{0}x0.5:300x300:0.2:0", x)}});
    _app.ItemOf(*note);
    Settle();
    return note;
  }
  /// Through the dialog that the action has opened.
  void saveUnder(const QString& name) {
    _app.Find("saveButton");
    _app.Type(name);
    _app.SavePicture("save-dialog");
    _app.Tap("saveButton");
    WaitUntil([&] {
      const auto project = _app.Project.App().CurrentProject();
      return project && project->Name() == name.trimmed() && !Resolve<IDialogService>()->IsLoading();
    });
  }
  void rename(const QString& name) {
    left().RenameProjectCommand()->Execute();
    WaitUntil([&] { return _app.Shell().HasOpenPopups(); });
    Settle();
    _app.Type(name);
    _app.Key(Qt::Key_Return);
  }
  void share() {
    open(left());
    _app.Tap(in(left(), "Share"));
    _app.Find("The whole board");
  }
};

TEST_F(SavingAndSharing, AProjectGetsANameAPlaceAndAThumbnailAndIsThenSavedUnasked) {
  _app.Open();
  showNote("#FF0000", 0.5);
  open(left());

  _app.Tap(in(left(), "Save"));
  saveUnder("  Harbour ");

  const QImage thumbnail = QImage::fromData(_app.Project->Thumbnail());
  ASSERT_EQ(thumbnail.width(), 250);
  EXPECT_GT(thumbnail.pixelColor(125, 70).red(), 220);
  EXPECT_LT(thumbnail.pixelColor(125, 70).green(), 40);
  EXPECT_TRUE(_app.Project->LastSavedFileInfo()->StorageFile()->Path().IsInside(_app.Project.Folder()));
  EXPECT_TRUE(left().CanSave() && right().CanSave());

  showNote("#00FF00", 0.7);
  WaitFor(right().SaveProjectAction()->ExecuteAsync());
  EXPECT_FALSE(_app.Project->ModifiedSinceLastSave());
}

TEST_F(SavingAndSharing, APictureOfTheBoardHasTheGroundThatTheWindowShows) {
  _app.Open();
  const QSizeF size = _app.Board().Size();
  const QImage board = WaitFor(Resolve<IRenderService>()->RenderCurrentWorkspaceViewAsync({}, {}));

  const QImage window = _app.Picture();
  ASSERT_EQ(board.size(), window.size());
  for (const double x : {0.2, 0.7}) {  // It is lit from one side.
    const QPoint place = QPointF(x * size.width(), size.height() / 2).toPoint();
    EXPECT_EQ(board.pixelColor(place).name(), window.pixelColor(place).name()) << x;
  }
}

TEST_F(SavingAndSharing, RenamingOpensTheProjectAnewWithItsUnsavedWorkAndItsHistory) {
  _app.Open();
  _app.Project.Save("Old");
  const auto before = _app.Project.Get();
  showNote("#FF0000", 0.5);
  const auto closed = showNote("#00FF00", 0.7);
  closed->Data().SetValue("text", QString("Not to be lost"));
  WaitFor(_app.Project.App().CloseItemInstanceAsync(closed));

  rename("New");

  WaitUntil([&] { return _app.Project.App().CurrentProject() && _app.Project.App().CurrentProject() != before; });
  EXPECT_EQ(_app.Page().Project()->Name(), "New");
  EXPECT_EQ(_app.Project->Workspace().Count(), 1);
  ASSERT_EQ(_app.Project->History().Count(), 1);
  EXPECT_EQ(_app.Project->History()[0]->Data().GetValue("text", ""), "Not to be lost");
  EXPECT_FALSE(_app.Project->ModifiedSinceLastSave() || _app.Project->IsCrashed());
}

TEST_F(SavingAndSharing, ARenameThatFailsLeavesTheProjectOpenWithItsWork) {
  _app.Open();
  const FilePath folder = _app.Project.Save("Old").ProjectFile->StorageFile()->Path().Parent();
  const auto before = _app.Project.Get();
  const auto page = _app.Shell().CurrentPage();
  showNote("#FF0000", 0.5);
  QDir(folder.ToString()).removeRecursively();
  ASSERT_TRUE(QFile(folder.ToString()).open(QFile::WriteOnly)) << "a file stands where its folder was";

  rename("New");
  _app.Find("That didn’t work");
  _app.Tap("Close");
  Settle();

  EXPECT_EQ(_app.Shell().CurrentPage(), page);
  EXPECT_EQ(_app.Project.App().CurrentProject(), before);
  EXPECT_EQ(before->Workspace().Count(), 1);
}

TEST_F(SavingAndSharing, OnlyAProjectOfNoUniverseMayChooseItsPlace) {
  const Testing::TempFolder other;
  WaitFor(Resolve<UniverseService>()->AddCustomLocalSourceAsync(other.Path()));
  const auto dialogFor = [&](std::shared_ptr<IUniverseInfo> universe, ProjectStore store) {
    _app.Project.Close();
    _app.Project.App().OpenNewProject(universe);
    const auto dialog = MakeShared<SaveDialogViewModel>(_app.OpenCurrent().Project(), store, false);
    WaitFor(dialog->InitSourcesAsync());
    return dialog;
  };

  EXPECT_TRUE(dialogFor(_app.Project.Universe(), ProjectStore::Universe)->FixedDestination());
  const auto local = dialogFor(nullptr, ProjectStore::Local);
  EXPECT_TRUE(local->FixedDestination());
  local->Save();
  EXPECT_EQ(local->GetOptions().Store, ProjectStore::Local);

  const auto free = dialogFor(nullptr, ProjectStore::Universe);
  EXPECT_TRUE(free->CanChooseDestination());
  EXPECT_EQ(free->Destination()->Model->Origin(), UniverseOrigin::Local);
  free->SetName("  ");
  EXPECT_FALSE(free->CanSave());
}

TEST_F(SavingAndSharing, TheDialogFollowsDrivesThatComeAndGo) {
  const Testing::TempFolder stick;
  const auto drives = Resolve<Testing::FakeDriveWatcher>();
  const auto sources = Resolve<UniverseService>();
  const auto drive = [&] {
    const auto found = std::ranges::find(sources->Sources(), UniverseOrigin::RemovableDevice, &IUniverseSource::Origin);
    return found == sources->Sources().end() ? nullptr : *found;
  };
  drives->Report.Added("stick", stick.Path().ToString());
  WaitUntil([&] { return drive() != nullptr; });
  _app.Project.App().OpenNewProject(WaitFor(drive()->CreateUniverseAsync("Fair")));
  const auto dialog = MakeShared<SaveDialogViewModel>(_app.OpenCurrent().Project(), ProjectStore::Universe, false);
  WaitFor(dialog->InitSourcesAsync());
  ASSERT_TRUE(dialog->CanSave());

  drives->Report.Removed("stick");
  WaitUntil([&] { return !drive(); });
  EXPECT_FALSE(dialog->CanSave());
  EXPECT_EQ(dialog->Request(), "Plug in the drive that holds this project’s universe.");

  drives->Report.Added("stick", stick.Path().ToString());
  WaitUntil([&] { return dialog->CanSave(); });
  EXPECT_EQ(dialog->Request(), "");
}

TEST_F(SavingAndSharing, WithItsDrivePulledOutAProjectIsSavedOnThisComputer) {
  const Testing::TempFolder folder;
  folder.MakeFolder("drive/" + QString(StorageNames::ProductFolder) + "/Fair");
  const QString drive = (folder / "drive").ToString(), away = (folder / "away").ToString();
  const auto drives = Resolve<Testing::FakeDriveWatcher>();
  const auto plug = [&] {
    drives->Report.Added("stick", drive);
    Settle();
    return WaitFor(_app.Project.App().TryFindUniverseInfoAsync("RemovableDevice/stick/Fair"));
  };
  _app.Project.App().OpenNewProject(plug());
  _app.OpenCurrent();
  showNote("#FF0000", 0.5);
  QDir().rename(drive, away);
  drives->Report.Removed("stick");
  _app.Tap("Ignore");

  const Task<> saving = right().SaveProjectAction()->ExecuteAsync();
  _app.Find("Plug in the drive that holds this project’s universe.");
  _app.SavePicture("save-dialog-drive-away");
  QPointF place;
  WaitUntil([&] {  // The dialog makes room for the keyboard, which may take its time.
    for (int frame = 0; frame < 3; ++frame) WaitFor(_app.Shell().NextFrameAsync());
    const QPointF now = _app.CentreOf("Save on this computer for now");
    return std::exchange(place, now) == now;
  });
  _app.Tap(place);
  WaitFor(saving);
  EXPECT_FALSE(_app.Project->ModifiedSinceLastSave());
  showNote("#00FF00", 0.7);
  WaitFor(right().SaveProjectAction()->ExecuteAsync());  // Asks no more.
  EXPECT_FALSE(_app.Project->ModifiedSinceLastSave());

  _app.Project.Close();
  QDir().rename(away, drive);
  const auto stored = WaitFor(plug()->GetProjectFilesAsync());
  ASSERT_EQ(stored.size(), 1);
  EXPECT_EQ(_app.Open(WaitFor(stored[0]->GetProjectAsync())).Project()->Workspace().Count(), 2);
}

TEST_F(SavingAndSharing, WhatIsTickedLeavesAsFilesAndTheDialogCloses) {
  _app.Open();
  configure(R"({"share": {"concatAsPdf": {"mode": 1}}})");
  showNote("#FDD924", 0.4)->Instance()->SetName("Kept");
  showNote("#59D0D1", 0.7)->Instance()->SetName("Left out");
  _app.Project.Save();
  const Testing::TempFolder folder;

  share();
  _app.Tap("Left out");
  _app.SavePicture("share-dialog");
  _app.Tap("Save as");
  WaitUntil([&] { return !_pickers->Asked.isEmpty(); });
  _pickers->Answer = {folder.Path()};
  _app.Find("Left out");  // Who leaves the picker chooses anew.
  _app.Tap("Save as");
  WaitUntil([&] { return !_app.Shell().HasOpenPopups(); });

  EXPECT_THAT(QDir(folder.Path().ToString()).entryList(QDir::Files), ElementsAre("_workspace.jpg", "Kept.png"));
  EXPECT_EQ(QImageReader((folder / "_workspace.jpg").ToString()).size(), _app.Picture().size());
  EXPECT_FALSE(_app.Project->ModifiedSinceLastSave());
}

TEST_F(SavingAndSharing, WhatSticksOnSomethingThatCannotLeaveIsListedInItsPlace) {
  _app.Open();
  const auto form = _app.Project->GetOrCreatePluginItem<Items::BlanksheetExtension>(Items::BlanksheetPlugin::Id);
  form->CanExportAsFile = false;
  const auto last = showNote("#FDD924", 0.9), right = showNote("#FDD924", 0.6), left = showNote("#FDD924", 0.4);
  const auto shown = _app.Project.App().ShowNewItemInstance(
      form, ItemInstanceShowSource{.Source = InitialStateSource::Session}, {{"board.position", "0.5x0.5:9x9:0.4:0"}});
  _app.ItemOf(*shown);
  for (const auto& note : {right, left}) note->AttachTo(shown);

  const auto listed = [&] {
    ItemInstances instances;
    for (const auto& entry :
         ShareSelectionViewModel(_app.Project.App().CurrentProject(), ShareMode::Workspace, {}).ActiveList()->Entries())
      if (entry->Model) instances.push_back(entry->Model);
    return instances;
  };
  EXPECT_THAT(listed(), ElementsAre(left->Instance(), right->Instance(), last->Instance()));
  form->Metadata().SetValue("disableExport", true);
  EXPECT_THAT(listed(), ElementsAre(last->Instance()));
}

/// Asks for the options, shows progress, and ends when the test says so, cancelled or not.
struct SlowTarget final : IExportTarget {
  std::vector<std::shared_ptr<IExportContext>> Working;
  std::vector<TaskSource<>> Ends;

  QString TargetId() const override { return "slow"; }
  QString Icon() const override { return "cloud"; }
  QString Name() const override { return "Slowly"; }
  QString Description() const override { return "To the test"; }
  QString ActionLogUI() const override { return "Share.Slow"; }
  bool IsActive(const std::shared_ptr<IProject>&) const override { return true; }
  Task<> ShowExportUIAsync(std::shared_ptr<IExportContext> context) override {
    if (!co_await context->UiContext().RequestUserOptionsAsync(context->Info())) co_return;
    const UIProgress progress = context->UiContext().GetDefaultProgressUI("Working", false);
    Working.push_back(context);
    co_await Ends.emplace_back().GetTask();
    ThrowIfStopped(context->CancellationToken());
  }
};

TEST_F(SavingAndSharing, AllAreUntickedAtOnceAndWhatLeavesAloneHasItsOwnName) {
  const auto target = std::make_shared<SlowTarget>();
  Resolve<IExportService>()->AddExportTarget(target);
  _app.Open();
  configure(R"({"share": {"concatAsPdf": {"mode": 0}}})");
  for (int index = 0; index < 8; ++index)
    showNote("#FDD924", 0.1 * (index + 1))->Data().SetValue("text", Format("Idea {0}:\n more light", index));
  showNote("#59D0D1", 0.9)->Data().SetValue("pageCount", 3000);
  share();
  EXPECT_TRUE(_app.TryFind("3,000 pages"));

  _app.Tap("All");
  _app.Tap("Idea 3: more light");
  _app.SavePicture("share-dialog-notes");
  _app.Tap("Slowly");
  WaitUntil([&] { return target->Ends.size() == 1; });
  EXPECT_EQ(target->Working[0]->Info()->Title, "Idea 3: more light");
  EXPECT_EQ(target->Working[0]->Info()->ItemInstances.size(), 1);
  EXPECT_TRUE(target->Working[0]->Info()->WorkspaceCapture.isNull()) << "nobody asked for it";
  target->Ends[0].SetResult();
  WaitUntil([&] { return !_app.Shell().HasOpenPopups(); });
  target->Working.clear();  // They hold the target in turn.
}

TEST_F(SavingAndSharing, WhatCannotLeaveIsNamedAndNoLongerTicked) {
  const auto target = std::make_shared<SlowTarget>();
  Resolve<IExportService>()->AddExportTarget(target);
  _app.Open();
  configure(R"({"share": {"concatAsPdf": {"mode": 1}}})");
  const auto kept = showNote("#FDD924", 0.4)->Instance(), locked = showNote("#59D0D1", 0.7)->Instance();
  locked->SetName("Locked");
  share();
  _app.Tap("Slowly");
  WaitUntil([&] { return target->Ends.size() == 1; });
  const auto why = std::make_exception_ptr(Exception("It has a password."));
  target->Ends[0].SetException(std::make_exception_ptr(Sdk::InstanceExportException(locked, why)));

  _app.Find("“Locked” could not be exported. It has a password.\n\nThe rest can be shared without it.");
  _app.SavePicture("share-error-item");
  _app.Tap("Back");
  _app.Tap("Slowly");
  WaitUntil([&] { return target->Ends.size() == 2; });
  EXPECT_THAT(target->Working[1]->Info()->ItemInstances, ElementsAre(kept));
  EXPECT_TRUE(target->Working[1]->Info()->IncludeWorkspaceCapture);
  target->Ends[1].SetResult();
  WaitUntil([&] { return !_app.Shell().HasOpenPopups(); });
  target->Working.clear();  // They hold the target in turn.
}

class SharingSlowly : public SavingAndSharing {
 protected:
  SharingSlowly() {
    Resolve<IExportService>()->AddExportTarget(_target);
    _app.Open();
    configure(R"({"share": {"concatAsPdf": {"mode": 2}}})");
    share();
    _app.Tap("Slowly");
    _app.Find("Merge into one PDF");
    _app.SavePicture("share-options");
    _app.Tap("Merge into one PDF");
    _app.Find("Working");
  }
  /// What a share holds, holds the target in turn.
  ~SharingSlowly() override {
    _target->Working.clear();
    _target->Ends.clear();
  }

  std::shared_ptr<SlowTarget> _target = std::make_shared<SlowTarget>();
};

TEST_F(SharingSlowly, GoingBackStartsANewShareThatTheOldOneLeavesAlone) {
  _app.Tap("Back");
  EXPECT_TRUE(_target->Working[0]->CancellationToken().stop_requested());
  WaitUntil([&] {
    if (_app.TryFind("Keep separate files")) _app.Tap("Keep separate files");
    return _target->Working.size() == 2;
  });

  _target->Ends[0].SetResult();
  Settle();
  EXPECT_TRUE(_app.TryFind("Working"));
  EXPECT_FALSE(_target->Working[1]->CancellationToken().stop_requested());
  EXPECT_EQ(_target->Working[1]->Info()->ConcatInPdf, false);

  _target->Ends[1].SetResult();
  WaitUntil([&] { return !_app.Shell().HasOpenPopups(); });
}

TEST_F(SharingSlowly, AFailureStaysOnTheScreenUntilTheUserChoosesAnew) {
  _target->Ends[0].SetException(std::make_exception_ptr(Exception("The cloud is full.")));

  _app.Find("The cloud is full.");
  EXPECT_FALSE(_app.TryFind("Show details")) << "they would only repeat it";
  _app.SavePicture("share-error");
  _app.Tap("Back");
  _app.Find("Slowly");
  EXPECT_FALSE(_app.TryFind("Back"));
}

TEST_F(SharingSlowly, ClosingTheDialogCancels) {
  _app.Key(Qt::Key_Escape);
  WaitUntil([&] { return _target->Working[0]->CancellationToken().stop_requested(); });
  _target->Ends[0].SetResult();
  Settle();
  EXPECT_FALSE(_app.Shell().HasOpenPopups());
}

TEST_F(SavingAndSharing, TheLogIsOfferedOnTheShareSheet) {
  const Testing::TempFolder folder;
  _pickers->Answer = {folder / "copy.log"};

  const Task<> sharing = ApplicationTracesHelper::ShareApplicationTracesAsync("Test");
  _app.Find("Send “Kovalis traces”");
  _app.SavePicture("share-sheet");
  _app.Tap("Save");
  WaitFor(sharing);

  EXPECT_TRUE(folder.Read("copy.log").contains("Activate shell"));
}

}  // namespace
}  // namespace Ivra::UI
