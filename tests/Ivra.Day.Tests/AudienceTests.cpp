#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Presenter.h"
#include "Support/Audience/Phone.h"
#include "Support/Audience/QrCode.h"

namespace Ivra::Testing {
namespace {

class BeforeAnAudience : public Presenter {
 protected:
  /// What a cut line leaves in the log is no trouble here.
  void TearDown() override {
    EXPECT_THAT(App->Troubles(),
                testing::Each(testing::Property(&QString::toStdString, testing::HasSubstr("ActivitiesSession > Hub"))));
    WaitFor(Resolve<AppService>()->CloseProjectAsync());
    App.reset();
  }
  void AwaitText(const QString& text) {
    WaitUntil([&] { return App->TryFind(text) != nullptr; });
  }

  AudienceService Service;
};

TEST_F(BeforeAnAudience, ThePresenterInvitesThreePeopleAndKeepsThemThroughACut) {
  Disk::CreateFolder(ApplicationData::LocalCacheFolder());
  Disk::WriteSafely(ApplicationData::LocalCacheFolder() / "settings.json",
                    R"({"activities": {"serviceUrl": ")" + Service.Address().toEncoded() + "\"}}");
  QFile::copy((Samples() / "Showroom.kova").ToString(), (Files / "Showroom.kova").ToString());
  Start({1920, 1080}, {"Showroom.kova"});
  AwaitItems(6);
  Tap("leftMenu");
  WaitUntil([&] { return App->Property("leftBar", "shown") == 1; });
  App->WaitForPage<UI::ProjectPageViewModel>()->LeftBar()->PinMenuCommand()->Execute();
  Choose("ProjectPage.SideBar.Activities");
  Look("audience-invitation");
  Choose("Activities.Dashboard.StartAction");

  AwaitText(Res::Get("Activities.Dashboard.NoParticipants"));
  std::vector<std::unique_ptr<Phone>> phones;
  for (const char* name : {"Ada", "Bo 🦊", "Chloé"}) {
    phones.push_back(std::make_unique<Phone>(Service, name));
    WaitFor(phones.back()->JoinAsync());
    AwaitText(name);
  }
  Choose("Activities.Dashboard.ShowLink");
  AwaitItems(7);
  WaitUntil([&] { return ReadQrCode(App->Picture()) == Service.Link(); });
  Look("audience-joined");

  Service.CutBoard();
  AwaitText(Res::Get("Activities.Session.NoInternet"));
  AwaitText(Res::Format("Activities.Dashboard.Participants", 3));

  const QString link = Service.Link();
  Service.Rules.IsDown = true;
  Service.CutBoard();
  WaitUntil([&] { return !App->Troubles().filter("Hub connection closed").isEmpty(); });
  Look("audience-lost");
  Service.Rules.IsDown = false;
  Choose("Activities.Dashboard.StartAction");
  AwaitText(Res::Format("Activities.Dashboard.Participants", 3));
  Choose("Activities.Dashboard.ShowLink");
  WaitUntil([&] { return ReadQrCode(App->Picture()) == link; });
}

}  // namespace
}  // namespace Ivra::Testing
