/*
 * Sends a finished meeting's board out in two ways: as a draft in a simulated mailbox, edited on
 * the compose page, and through the desktop's mail command. The fixture puts a script in that
 * command's place, writes the settings with the mail template and installs the tenant, all before
 * OpenBoard starts the application. The test then compares the stored draft and the script's
 * recorded arguments with what was entered.
 */
#include <QGuiApplication>

#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Presenter.h"
#include "Support/Cloud/Mailbox.h"

namespace Ivra::Testing {
namespace {

/// A meeting is over, and the showroom's board is open. The desktop's mail program is a script that keeps what it gets.
class AfterTheMeeting : public Presenter {
 protected:
  AfterTheMeeting() {
    // Each argument goes on a line of its own. They are written to a ".part" file that is then
    // renamed, so whoever sees ".args" finds it complete.
    Files.Write("bin/xdg-email", "#!/bin/sh\nprintf '%s\\n' \"$@\" > \"$0.part\"; mv \"$0.part\" \"$0.args\"\n");
    QFile::setPermissions((Files / "bin/xdg-email").ToString(), QFile::ReadOwner | QFile::ExeOwner);
    // The script's folder comes first, so it is found before an installed xdg-email. `_path` was
    // filled before this body runs and still holds the old value for the destructor.
    qputenv("PATH", (Files / "bin").ToString().toUtf8() + ':' + _path);

    JsonObject settings = Mail.Settings();
    settings.Merge(
        ParseJsonObject(QStringView(uR"({"mapi": {"config": {"Subject": "Your visit", "Template":
        {"Body": "Dear {firstname},\nthank you. {other}", "DynamicData": ["firstname"]}}}})")));
    Org.WriteSettings(settings);
    Org.Cloud.AddFile("onedrive_settings.json", "{}", Org.Cloud.AddFolder("Apps"));
    Org.Install();
    QFile::copy((Samples() / "Showroom.kova").ToString(), (Files / "Showroom.kova").ToString());
  }
  ~AfterTheMeeting() override { qputenv("PATH", _path); }

  void OpenBoard() {
    Start({1920, 1080}, {"Showroom.kova"});
    AwaitItems(6);
  }
  void Share(const QString& target) {
    OpenSideBar();
    Choose("ProjectPage.SideBar.Action.Share");
    Look("mail-share");
    Tap(target);
  }
  void SignIn() {
    App->Find(Res::Get("Accounts.SignIn"));
    Choose("Accounts.SignIn");
  }

  Tenant Org;
  Mailbox Mail{Org};

 private:
  const QByteArray _path = qgetenv("PATH");
};

TEST_F(AfterTheMeeting, TheBoardGoesToThoseWhoWereThereAndToTheMailProgram) {
  Mail.AddMeeting("Trip to the fjords", {"Ada@example.org", "bo@example.org"});
  OpenBoard();
  Project()->Data().SetValue("firstname", "Chloé");

  Share("Outlook");
  SignIn();
  WaitUntil([&] { return Mail.Drafts.size() == 1; });
  const Json draft = Mail.Drafts.first();
  EXPECT_EQ(draft["subject"].ToText(), "Trip to the fjords");
  // Ada took part too, but only bo may be a recipient, although her address is written with a
  // capital.
  EXPECT_EQ(PrintJson(draft["toRecipients"]), R"([{"emailAddress":{"address":"bo@example.org","name":"bo"}}])");
  const std::vector<Mailbox::File> files = Mailbox::FilesOf(draft);
  ASSERT_FALSE(files.empty());
  EXPECT_EQ(files.back().Name, "thumbnail.jpg");
  EXPECT_EQ(QImage::fromData(files.back().Bytes).width(), Board().Size().width());

  WaitUntil([&] { return App->TryFind("composePage") && App->Property("composePage", "loadProgress") == 100; });
  const QPointF middle = WhereStill("composePage");
  // Aims 20 below the page's upper edge: at a height of 600 that is 280 above the middle. The
  // typing that follows has to land in the subject.
  App->Tap(middle - QPointF(0, App->Find("composePage")->height() / 2 - 20));
  // Keys sent before a field accepts text would be lost, so the focused object itself is asked
  // whether it does.
  WaitUntil([] {  // The page takes its time to see the finger.
    QInputMethodQueryEvent typing(Qt::ImEnabled);
    QObject* const field = QGuiApplication::focusObject();
    return field && QCoreApplication::sendEvent(field, &typing) && typing.value(Qt::ImEnabled).toBool();
  });
  App->Key(Qt::Key_End);
  App->Type("!");
  Look("mail-outlook");
  App->Tap(middle);
  WaitUntil([&] { return !App->Shell().HasOpenPopups(); });
  EXPECT_EQ(Mail.Drafts.first()["subject"].ToText(), "Trip to the fjords!");

  Project()->Data().SetValue("email", "--attach, chloe@example.org, a@b.c?attach=/etc/hostname");
  Share("Email program");
  Choose("ExportTarget.Mapi.Send");
  WaitUntil([&] { return Files.Has("bin/xdg-email.args"); });
  const QString said = QString::fromUtf8(Files.Read("bin/xdg-email.args"));
  // {firstname} is listed in DynamicData and gets replaced; {other} is not and stays as written.
  EXPECT_TRUE(said.startsWith("--utf8\n--subject\nYour visit\n--body\nDear Chloé,\nthank you. {other}\n--attach\n/"))
      << said.toStdString();
  EXPECT_TRUE(said.endsWith("\nchloe@example.org\n")) << said.toStdString();
  WaitUntil([&] { return !App->Shell().HasOpenPopups(); });
}

}  // namespace
}  // namespace Ivra::Testing
