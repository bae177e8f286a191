#include <QClipboard>
#include <QGuiApplication>

#include "BuiltIns.h"
#include "Ivra.Core.Activities/ActivitiesService.h"
#include "Ivra.UI/Items/ActivitiesLink/ActivityLinkPlugin.h"
#include "Ivra.UI/Items/ActivitiesLink/SessionLink.h"
#include "Support/Audience/AudiencePlugin.h"
#include "Support/Audience/AudienceService.h"
#include "Support/Audience/QrCode.h"

namespace Ivra::UI::Items {
namespace {

using Framework::HttpClientService;

class ActivitiesLink : public BuiltIns {
 protected:
  ~ActivitiesLink() override { _board.Project.Close(); }

  void invite() {
    const auto activities = std::make_shared<Core::Activities::ActivitiesService>(Resolve<HttpClientService>());
    Ioc::Instance().RegisterInstance<Sdk::IActivitiesService>(activities);
    Ioc::Instance().RegisterInstance<Sdk::ICoreActivitiesService>(activities);
    activities->RegisterPlugin(std::make_shared<Testing::AudiencePlugin>(_audience.Address()));
    activities->OnProjectEntered(_board.Project.Get());
    Testing::WaitFor(activities->Session()->Start());
    show<ActivitiesLinkExtension>(ActivityLinkPlugin::Id, {{500, 400}, {440, 440}});
  }

  Testing::AudienceService _audience;
};

TEST_F(ActivitiesLink, IsScannedFromTheScreenAndCopiedUntilTheSessionEnds) {
  _audience.Rules.Link = "https://join.example.com/s/42?seat=7";
  invite();
  Testing::WaitUntil([&] { return _hands.Property("qrCode", "hasPicture").toBool(); });
  EXPECT_EQ(Testing::ReadQrCode(_hands.Picture()), _audience.Link());
  _hands.Tap("join.example.com/s/42?seat=7");
  EXPECT_EQ(QGuiApplication::clipboard()->text(), _audience.Link());
  EXPECT_TRUE(_hands.TryFind("Link copied"));
  _hands.SavePicture("link");

  _audience.CutBoard();
  Testing::WaitUntil([&] { return _board.Project->Workspace().Count() == 0; });
}

TEST_F(ActivitiesLink, ClosesAtOnceWithoutASession) {
  _board.Get();
  _board.Project.App().ShowNewItemInstance(_board.Project->GetOrCreatePluginItem<ActivitiesLinkExtension>());
  Testing::Settle();
  _board.Rest();
  Testing::WaitUntil([&] { return _board.Project->Workspace().Count() == 0; });
}

TEST_F(ActivitiesLink, WhatIsNoAddressCannotBeCopied) {
  _audience.Rules.Link = "soon";
  invite();
  EXPECT_EQ(_hands.Property("-", "enabled"), false);
  EXPECT_EQ(_hands.Property("copyButton", "enabled"), false);
}

TEST(SessionLink, ShowsOnlyAnUnusualPort) {
  EXPECT_EQ(FriendlyUri(SessionUriOf("https://example.com:443/a")), "example.com/a");
  EXPECT_EQ(FriendlyUri(SessionUriOf("https://me@example.com:80/a#b")), "example.com:80/a");
}

TEST(SessionLink, StaysAtLevelMWhereAHigherOneWouldFit) {
  const QImage code = QrCodeOf("a.b", Qt::black);
  EXPECT_EQ(Testing::ReadQrCode(code), "http://a.b");
  EXPECT_EQ(code.width(), (21 + 2 * 4) * 8);
  const auto isDark = [&](int x, int y) { return code.pixelColor((4 + x) * 8, (4 + y) * 8) == Qt::black; };
  EXPECT_TRUE(isDark(0, 8) && !isDark(1, 8)) << "the two modules that name the level";
}

}  // namespace
}  // namespace Ivra::UI::Items
