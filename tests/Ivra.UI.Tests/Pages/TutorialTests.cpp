#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/ApplicationDataContainer.h"
#include "Ivra.Sdk/Universes/IOneDriveTutorialService.h"
#include "Ivra.UI/Activation/DefaultAppActivation.h"
#include "Ivra.UI/Pages/Tutorial/TutorialPageViewModel.h"
#include "Start/StartPageFixture.h"

namespace Ivra::Testing {
namespace {

using UI::TutorialPageViewModel, UI::TutorialStep;

struct FakeOneDrive final : Sdk::IOneDriveTutorialService {
  TaskSource<> SigningIn;
  Task<> TutorialUIAsync() override { return SigningIn.GetTask(); }
};

class Tutorial : public StartPage {
 protected:
  /// `settings` are the members of "kova".
  void FirstRun(const QByteArray& settings = {}, AppOptions options = {.Size = {1920, 1080}}) {
    App.reset();
    ApplicationDataContainer().SetValue("app.firstRun", true);
    SourceFolder{ApplicationData::LocalCacheFolder()}.Write(
        "settings.json",
        R"({"kova": {"disableDemosContent": true)" + (settings.isEmpty() ? "" : ',' + settings) + "}}");
    App.emplace(std::move(options));
  }
  TutorialPageViewModel& Steps() const { return *App->WaitForPage<TutorialPageViewModel>(); }
  void Choose(const QString& button) {
    WaitUntil([&] { return App->Find(button)->isEnabled(); });
    Tap(button);
    Settle();
  }
};

TEST_F(Tutorial, GreetsOnceAndKeepsWhatTheProgramWasStartedFor) {
  const auto activation = std::make_shared<UI::DefaultAppActivation>();
  FirstRun({}, {.Activation = activation, .Size = {1920, 1080}});
  App->SavePicture("tutorial-start");
  Choose("Get started");
  App->SavePicture("tutorial-analytics");
  Choose("Agree");  // The text fits without scrolling.
  EXPECT_FALSE(activation->Handled);
  EXPECT_TRUE(Resolve<AppService>()->DisplayTutorial());
  Choose("Start");

  WaitUntil([&] { return App->Page<UI::StartPageViewModel>() && activation->Handled; });
  App.emplace();
  EXPECT_TRUE(App->Page<UI::StartPageViewModel>());
}

TEST_F(Tutorial, AgreeingWaitsForTheEndOfTheTextAndDecliningQuits) {
  Res::SetCurrentCulture("fr-FR");
  FirstRun({}, {.Size = {800, 600}});
  App->Window().setMinimumSize({});
  App->Window().resize(800, 440);
  WaitUntil([&] { return App->Window().contentItem()->height() == 440; });
  Steps().GoToNextSection();
  App->SavePicture("tutorial-small");
  WaitFor(Delay(300ms));
  EXPECT_FALSE(App->Find("Accepter")->isEnabled());

  WaitUntil([&] {
    App->Drag({400, 260}, {400, 90});
    return App->Find("Accepter")->isEnabled();
  });
  Choose("Quitter");
  WaitUntil([&] { return !App->Window().isVisible(); });
  EXPECT_TRUE(Resolve<AppService>()->DisplayTutorial());
}

TEST_F(Tutorial, SkipsTheSectionsThatDoNotApply) {
  const QByteArray clientId = R"("accounts": {"microsoft": {"clientIds": {"graph": "id"}}})";
  const struct {
    const char* Why;
    bool HasPlugin;
    QByteArray Settings;
    std::optional<TutorialStep> Second;
  } cases[] = {
      {"plug-in and client id", true, clientId, TutorialStep::Cloud},
      {"no client id", true, "", TutorialStep::Analytics},
      {"no plug-in", false, clientId, TutorialStep::Analytics},
      {"offline", true, clientId + R"(, "offline": true)", TutorialStep::End},
      {"nothing left", false, R"("tutorial": {"skipAnalyticsAgreement": true, "skipEnd": true})", {}},
  };
  for (const auto& c : cases) {
    FirstRun(c.Settings);
    if (c.HasPlugin) Ioc::Instance().Register<Sdk::IOneDriveTutorialService, FakeOneDrive>();
    Steps().GoToNextSection();
    const auto page = App->Page<TutorialPageViewModel>();
    EXPECT_EQ(page ? std::optional(page->CurrentStep()) : std::nullopt, c.Second) << c.Why;
  }
}

TEST_F(Tutorial, GoesOnAfterTheCloudAndOffersTheSamplesAgainAfterAFailure) {
  FirstRun(R"("tutorial": {"forceOffice365": true})");
  const auto oneDrive = std::make_shared<FakeOneDrive>();
  Ioc::Instance().RegisterInstance<Sdk::IOneDriveTutorialService>(oneDrive);
  Steps().GoToStep(TutorialStep::Cloud);
  EXPECT_FALSE(App->TryFind("Skip"));
  Choose("Connect");
  EXPECT_EQ(Steps().CurrentStep(), TutorialStep::CloudConnection);
  oneDrive->SigningIn.SetResult();
  App->Find("Agree");

  Steps().GoToStep(TutorialStep::DemoContents);
  App->SavePicture("tutorial-samples");
  Choose("Install");  // Tests have no samples.
  App->Find("That didn’t work. Try again, or skip this step.");
  Tap("Close");
  WaitUntil([&] { return Steps().CurrentStep() == TutorialStep::DemoContents; });
}

}  // namespace
}  // namespace Ivra::Testing
