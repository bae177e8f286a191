/*
 * Shares a board through the program's own dialogs, once as a link and twice by mail, and judges
 * the result by what the test's own service received. Open has to come first: it puts the
 * settings, the network status and the project in place and only then starts the program. After
 * that, Share leads to the sharing page, and Service.Shares() gives the uploads to compare with
 * the board.
 */
#include <QClipboard>
#include <QGuiApplication>

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Presenter.h"
#include "Support/FakeNetwork.h"
#include "Support/ShareService.h"

namespace Ivra::Testing {
namespace {

/// The showroom's board is to reach those who saw it.
class SharedBoard : public Presenter {
 protected:
  // The argument becomes the "webVisualizer" section of the settings, which is how each test
  // chooses between link and mail.
  void Open(JsonObject share) {
    JsonObject settings = Service.Settings();
    settings.Set("webVisualizer", std::move(share));
    Disk::CreateFolder(ApplicationData::LocalCacheFolder());
    Disk::WriteSafely(ApplicationData::LocalCacheFolder() / "settings.json", PrintJson(settings));
    Ioc::Instance().RegisterInstance<Platform::INetworkStatus>(std::make_shared<FakeNetwork>());
    // The project is opened by its bare name, which Start resolves against Files, so the copy must
    // lie there under that name.
    QFile::copy((Samples() / "Showroom.kova").ToString(), (Files / "Showroom.kova").ToString());
    Start({1920, 1080}, {"Showroom.kova"});
    AwaitItems(6);
  }
  void Share() {
    OpenSideBar();
    Choose("ProjectPage.SideBar.Action.Share");
    Choose("ExportTarget.WebShare.Name");
  }
  /// Until that page is shown, however long the packing takes.
  void Await(const char* key) const {
    WaitUntil([&] { return App->TryFind(Res::Get(key)) != nullptr; });
  }
  void TypeInto(const QString& field, const QString& text) {
    Tap(field);
    // Selects what the field already holds, so that the typed text replaces it instead of being
    // added.
    App->Key(Qt::Key_A, Qt::ControlModifier);
    App->Type(text);
  }

  // Forgives only the first retry after a refused upload, which one test provokes; a second retry
  // or another complaint still fails the test in TearDown.
  QStringList Troubles() const override {
    QStringList troubles = Presenter::Troubles();
    troubles.removeIf([](const QString& line) { return line.contains("ERROR HTTP ServiceUnavailable, retry (1)"); });
    return troubles;
  }

  ShareService Service;
};

TEST_F(SharedBoard, ALinkLeadsToThePhotoWithItsInkAndPlace) {
  Open({{"IsPasswordProtected", true}});
  const auto items = Board().AllItems();
  const UI::BoardItem& photo =
      **std::ranges::find(items, "Alps", [](const UI::BoardItem* item) { return item->Instance().Instance()->Name(); });
  const QPointF pen = photo.Geometry().Center;
  // The remainder keeps its sign, so the heights are 0, -30, 0, 30 and 0: a wave across the
  // photo's centre.
  for (const int x : {-60, -30, 0, 30, 60}) App->PenTo(pen + QPointF(x, x % 20 * 3));
  App->LiftPen();
  const auto instance = photo.Instance().Instance();
  // The ink may reach the instance only after the pen is lifted, and sharing earlier could send
  // the photo without it.
  WaitUntil([&] { return instance->HasAnnotation(); });

  Share();
  Await("ExportTarget.WebShare.LinkReady");
  Look("web-link");
  Choose("ExportTarget.WebShare.Copy");
  // The ampersands and angle brackets check that link and password are copied as plain text,
  // without escapes.
  EXPECT_EQ(QGuiApplication::clipboard()->text(),
            Service.Server.Address("/shared/keepsake-1/").toString() + "?a=1&b=2, Password: B&B <7>");
  Look("web-link-copied");
  Choose("Close");

  EXPECT_THAT(Service.Misunderstood, testing::IsEmpty());
  const ShareService::Share& sent = Service.Shares().at(0);
  const Json state = sent.State();
  // The record is found by the instance's id, so the order of the upload does not matter.
  const auto record = std::ranges::find(*state["instances"].AsArray(), Json(instance->Id()),
                                        [](const Json& each) { return each["id"]; });
  ASSERT_NE(record, state["instances"].AsArray()->end());
  EXPECT_EQ((*record)["position"], Json(instance->Data().GetValue("board.position", "")));
  EXPECT_EQ((*(*record)["pages"].AsArray())[0]["annotations"],
            Json(WaitFor(instance->CurrentPage()->Annotation()->EnsureSerializedAsync())));
  // The first character is dropped and backslashes are turned round to make a path within the
  // upload. Bytes that are no picture give a null image and fail.
  EXPECT_FALSE(QImage::fromData(sent.Read((*record)["thumbnailUrl"].ToText().mid(1).replace('\\', '/'))).isNull());
  EXPECT_FALSE(QImage::fromData(sent.Read((*record)["sourceUrl"].ToText().mid(1).replace('\\', '/'))).isNull());
}

TEST_F(SharedBoard, ThePresenterGoesOnWhileAMailIsSentAndSharesAgainAtOnce) {
  const JsonArray fields{JsonObject{{"Label", "Your name"}, {"Id", "name"}},
                         JsonObject{{"Label", "Company"}, {"Id", "company"}, {"Optional", true}}};
  Open({{"ResultMode", "Email"}, {"Signature", JsonObject{{"Fields", fields}}}});
  Service.Instead["PUT"] = {{.Status = 503}};  // The upload is tried again after a while.

  Share();
  TypeInto(Res::Get("ExportTarget.WebShare.From"), "ada@example.org");
  // The separators differ on purpose, with and without a space, and "nobody" is no address. It is
  // removed below, which leaves the two recipients expected at the end.
  TypeInto(Res::Get("ExportTarget.WebShare.To"), "bo@example.org, nobody,chloe@example.org");
  Look("web-mail");
  Tap(Res::Get("ExportTarget.WebShare.RemoveRecipient") + " nobody");
  Choose("ExportTarget.WebShare.Signature");
  TypeInto("Your name", "Ada");
  Look("web-mail-signature");
  Choose("ExportTarget.WebShare.Back");
  App->Find("Ada");
  Look("web-mail-complete");
  Tap("sendButton");
  Look("web-mail-uploading");
  Choose("ExportTarget.WebShare.ContinuePresentation");
  // The second sharing needs the first one's dialog gone, though its upload may still be under
  // way.
  WaitUntil([&] { return !App->Shell().HasOpenPopups(); });

  Share();
  // Only the recipient is typed this time; sender and signature have to be remembered from the
  // first mail, as the last check on "Ada" shows.
  TypeInto(Res::Get("ExportTarget.WebShare.To"), "dan@example.org");
  Tap("sendButton");
  Await("ExportTarget.WebShare.UploadSuccess");
  Look("web-mail-sent");
  Choose("ExportTarget.WebShare.Close");
  // The first upload goes on behind the presentation, so both are awaited before either is read.
  WaitUntil([&] { return Service.Arrived() == 2; });
  EXPECT_EQ(Service.Shares()[0].State()["sharingInfo"]["recipients"],
            Json(JsonArray{"bo@example.org", "chloe@example.org"}));
  EXPECT_EQ(Service.Shares()[1].State()["sharingInfo"]["signatureFields"], Json(JsonObject{{"name", "Ada"}}));
  EXPECT_THAT(Service.Misunderstood, testing::IsEmpty());
}

}  // namespace
}  // namespace Ivra::Testing
