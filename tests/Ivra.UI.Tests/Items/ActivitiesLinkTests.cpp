#include <zbar.h>
#include <QClipboard>
#include <QGuiApplication>

#include "BuiltIns.h"
#include "Ivra.Sdk/Activities/IActivitySession.h"
#include "Ivra.UI/Items/ActivitiesLink/ActivityLinkPlugin.h"
#include "Ivra.UI/Items/ActivitiesLink/SessionLink.h"

namespace Ivra::UI::Items {
namespace {

struct Audience final : Sdk::IActivitySession, Sdk::IActivitiesService, std::enable_shared_from_this<Audience> {
  Sdk::SessionState Current = Sdk::SessionState::Created;
  QString Link = "https://join.example.com/s/42?seat=7";
  ObservableCollection<std::shared_ptr<Sdk::IUser>> Nobody;

  Sdk::SessionState State() const override { return Current; }
  QString PublicUri() const override { return Link; }
  std::optional<Sdk::ActivityException> LastActivityException() const override { return {}; }
  const ObservableCollection<std::shared_ptr<Sdk::IUser>>& Users() const override { return Nobody; }
  void Start() override {}
  MenuAction::List GetOrCreateDashboardActions() override { return {}; }
  std::shared_ptr<IActivitySession> Session() const override {
    return std::const_pointer_cast<Audience>(shared_from_this());
  }
};

QString scan(const QImage& picture) {
  const QImage grey = picture.convertToFormat(QImage::Format_Grayscale8);
  zbar::Image image(static_cast<unsigned>(grey.bytesPerLine()), grey.height(), "Y800", grey.constBits(),
                    grey.sizeInBytes());
  zbar::ImageScanner scanner;
  return scanner.scan(image) > 0 ? QString::fromStdString(image.symbol_begin()->get_data()) : QString();
}

class ActivitiesLink : public BuiltIns {
 protected:
  void showCard() { show<ActivitiesLinkExtension>(ActivityLinkPlugin::Id, {{500, 400}, {440, 440}}); }
  void invite() {
    Ioc::Instance().RegisterInstance<Sdk::IActivitiesService>(_audience);
    showCard();
  }

  std::shared_ptr<Audience> _audience = std::make_shared<Audience>();
};

TEST_F(ActivitiesLink, IsScannedFromTheScreenAndCopiedUntilTheSessionEnds) {
  invite();
  Testing::WaitUntil([&] { return _hands.Property("qrCode", "hasPicture").toBool(); });
  EXPECT_EQ(scan(_hands.Picture()), _audience->Link);
  _hands.Tap("join.example.com/s/42?seat=7");
  EXPECT_EQ(QGuiApplication::clipboard()->text(), _audience->Link);
  EXPECT_TRUE(_hands.TryFind("Link copied"));
  _hands.SavePicture("link");

  _audience->Current = Sdk::SessionState::Expired;
  _audience->StateChanged.Raise();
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
  _audience->Link = "soon";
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
  EXPECT_EQ(scan(code), "http://a.b");
  EXPECT_EQ(code.width(), (21 + 2 * 4) * 8);
  const auto isDark = [&](int x, int y) { return code.pixelColor((4 + x) * 8, (4 + y) * 8) == Qt::black; };
  EXPECT_TRUE(isDark(0, 8) && !isDark(1, 8)) << "the two modules that name the level";
}

}  // namespace
}  // namespace Ivra::UI::Items
