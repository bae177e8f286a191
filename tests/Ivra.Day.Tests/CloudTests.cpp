#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/ApplicationDataContainer.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Platform/OpenGLTurn.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Presenter.h"
#include "Support/Clips.h"
#include "Support/Cloud/Tenant.h"
#include "Support/Project/SaveAsSomebodyElse.h"

namespace Ivra::Testing {
namespace {

/// Ten seconds that are too noisy to be small: red, then blue.
QByteArray longFilm() {
  const QString half = "-f lavfi -i color=%1:s=640x360:d=5,noise=alls=60:allf=t ";
  return MakeClip("mp4", half.arg("red") + half.arg("blue") + "-filter_complex concat=n=2:v=1:a=0 -b:v 6M");
}

/// While it lives, every cloud is slower than those wait who have its local copy, or need not know.
class SlowCloud final : public Clock {
 public:
  SlowCloud() { SetCurrent(this); }
  ~SlowCloud() override { SetCurrent(nullptr); }
  QDateTime Now() const override { return _real.Now(); }
  Milliseconds Elapsed() const override { return _real.Elapsed(); }
  Subscription After(Milliseconds delay, std::function<void()> action) override {
    return _real.After(delay == 2500ms ? 0ms : delay, std::move(action));
  }

 private:
  Clock& _real = Clock::Current();
};

/// A presenter of an organization whose universes lie in their drive.
class CloudDay : public Presenter {
 protected:
  CloudDay() {
    const QString universe = Org.Cloud.AddFolder("Showroom", Org.Cloud.AddFolder("Kovalis"));
    Org.Cloud.AddFile("Alps.jpg", Disk::ReadAll(Samples() / "Showroom/Alps.jpg"), universe);
    Org.Cloud.AddFile("Film.mp4", longFilm(), universe);
    Org.Cloud.AddFile("onedrive_settings.json", "{}", Org.Cloud.AddFolder("Apps"));
  }

  ~CloudDay() override { App.reset(); }  // Before its server.

  void StartAnew() {
    if (App) EXPECT_THAT(App->Troubles().filter(QRegularExpression("\\[(ERR|FTL)\\]")), testing::IsEmpty());
    App.reset();
    Org.Install();
    Start({1280, 800});
  }
  /// On a computer that has never seen the program.
  void SignInAtTheFirstRun() {
    App.reset();
    Disk::Delete(ApplicationData::Root());
    Org.Keyring->Secrets.clear();
    Org.WriteSettings({{"kova", JsonObject{{"workspace", JsonObject{{"disableBackgroundItemsPreparation", true}}}}}});
    ApplicationDataContainer().SetValue("app.firstRun", true);
    StartAnew();
    Choose("Tutorial.Start.StartAction");
    Look("cloud-first-run");
    for (const char* key : {"Tutorial.Cloud.Connect", "Tutorial.Analytics.Agree", "Tutorial.End.StartAction"})
      Choose(key);
  }
  void OpenUniverse() {
    Tap("Contoso");
    Tap("Showroom");
    App->WaitForPage<UI::ProjectPageViewModel>();
  }
  void Put(const QString& name) {
    const qsizetype before = std::ssize(Board().AllItems());
    Tap(name);
    AwaitItems(before + 1);
  }
  void Write(double height) {
    const QPointF pen = Board().AllItems().front()->Geometry().Center + QPointF(0, height);
    for (const int x : {-60, -30, 0, 30, 60}) App->PenTo(pen + QPointF(x, x % 20));
    App->LiftPen();
    Settle();
  }
  void Save() {
    OpenSideBar();
    Choose("ProjectPage.SideBar.Action.Save");
  }

  void OpenTrip() {
    Choose("StartPage.Open");
    Tap("Trip");
  }
  /// A colleague has opened our last save of "Trip", or an earlier one.
  void SaveTheirs(bool isMadeFromOurs) {
    GraphServer::Item& package = *Org.Cloud.Find("Kovalis/Showroom/_projects/Trip/Trip.kova");
    const FilePath theirs = Files.Write("Trip.kova", Org.Cloud.ContentOf(package));
    SaveAsSomebodyElse(theirs, isMadeFromOurs);
    package.Content = Disk::ReadAll(theirs);
    package.File = {};
    package.Modified = package.Modified.addSecs(1);
  }

  Tenant Org;
};

TEST_F(CloudDay, TheInkIsNeverLostAndFollowsThePresenter) {
  SignInAtTheFirstRun();
  App->Find("Contoso");
  Look("cloud-start");
  OpenUniverse();
  Put("Alps");
  Write(0);
  SaveAs("Trip");
  WaitFor(Resolve<AppService>()->CloseProjectAsync());

  Org.Cloud.GoAway();
  StartAnew();
  Tap("Contoso");
  OpenTrip();
  AwaitItems(1);
  Write(60);
  Save();
  App->Find("Close");
  Look("cloud-save-fails");
  Tap("Close");
  EXPECT_TRUE(Project()->ModifiedSinceLastSave());

  Org.Cloud.ComeBack();
  Save();
  WaitUntil([] { return !Project()->ModifiedSinceLastSave(); });
  WaitFor(Resolve<AppService>()->CloseProjectAsync());

  SignInAtTheFirstRun();
  Tap("Contoso");
  OpenTrip();
  AwaitItems(1);
  EXPECT_TRUE(Board().AllItems().front()->Instance().Instance()->HasAnnotation());
  Look("cloud-second-computer");
}

TEST_F(CloudDay, WhoMeetsAColleaguesSaveIsAskedAlsoWhereTheCloudIsSlow) {
  SignInAtTheFirstRun();
  OpenUniverse();
  Put("Alps");
  SaveAs("Trip");
  SaveTheirs(/*isMadeFromOurs=*/true);

  Write(0);
  const SlowCloud slow;
  Save();
  App->Find(Res::Format("ProjectPage.Replace.Title", "Trip"));
  Choose("ProjectPage.Replace.Confirm");
  WaitUntil([] { return !Project()->ModifiedSinceLastSave(); });
}

TEST_F(CloudDay, ABoardIsSavedWithAPhotoThatIsJustComingAndLeftAfterAQuestionAlsoWhereAnswersTakeTheirTime) {
  SignInAtTheFirstRun();
  OpenUniverse();
  Put("Alps");
  SaveAs("Trip");
  for (const auto delay : {0ms, 300ms}) {
    SCOPED_TRACE(delay.count());
    Org.Cloud.SetDelay(delay);
    const qsizetype before = std::ssize(Board().AllItems());
    Resolve<AppService>()->ImportFiles({FileAt(Samples() / "Showroom/Dunes.jpg")});
    Save();
    WaitUntil([] { return !Project()->ModifiedSinceLastSave() && !Resolve<IDialogService>()->IsLoading(); });
    Settle();

    SaveTheirs(/*isMadeFromOurs=*/false);
    const auto leaving = App->WaitForPage<UI::ProjectPageViewModel>()->RequestCloseProjectAsync({}, true);
    App->Find(Res::Get("ProjectPage.QuitDialog.Replaced"));
    Choose("ProjectPage.QuitDialog.NoSave");
    WaitFor(leaving);
    OpenTrip();
    AwaitItems(before + 1);
  }
}

TEST_F(CloudDay, AFilmPlaysFromTheDriveAndIsNotCopied) {
  SignInAtTheFirstRun();
  OpenUniverse();
  Put("Alps");
  Org.Cloud.TakeLog();
  Put("Film");
  const QQuickItem& slider = *App->Find("Position");
  App->Tap(slider.mapToScene({slider.width() * 0.8, slider.height() / 2}));
  const UI::BoardItem& shown = *Board().AllItems().back();
  EXPECT_DOUBLE_EQ(shown.Instance().AspectRatio(), 640.0 / 360) << "The drive does not tell the film's size.";
  WaitUntil([&] {
    const Platform::OpenGLTurn turn;  // A picture takes none by itself, and ended the test now and then beside a film.
    return ColorName(App->Picture().pixelColor(shown.mapToScene({40, 40}).toPoint())) == "blue";
  });
  Look("cloud");
  QStringList copies;
  for (const Disk::Entry& entry : Disk::ListDeep(ApplicationData::LocalCacheFolder() / "Cloud"))
    copies << entry.Path.Extension();
  EXPECT_EQ(copies.count(".jpg"), 1);
  EXPECT_EQ(copies.count(".mp4"), 0) << Org.Cloud.TakeLog().join('\n').toStdString();
}

}  // namespace
}  // namespace Ivra::Testing
