#include "AudienceTest.h"
#include "Ivra.ActivitiesPlugin/UploadFiles/UploadFilesActivity.h"
#include "Ivra.ActivitiesPlugin/UploadFiles/UploadFilesActivityPlugin.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Support/FakeUI.h"

namespace Ivra::Testing {
namespace {

using ActivitiesPlugin::UploadFilesActivity, ActivitiesPlugin::UploadFilesActivityExtension;

/// Shows pictures.
struct PicturePlugin final : Sdk::IItemExtensionPlugin {
  static constexpr auto Id = "Picture";
  struct Extension final : Sdk::IItemExtension {};
  void Initialize(Sdk::ItemExtensionInfo& kind) override {
    kind.SetExtension<Extension>();
    kind.CanImportFromUri = true;
    kind.AddIdentifier(ResourceStoreType::File, {"png", "bmp"});
  }
};

class ReceivedFiles : public AudienceTest {
 protected:
  ReceivedFiles() {
    Board.Project.Register<PicturePlugin>();
    Show<UploadFilesActivityExtension>("filesBoard", {{700, 400}, {690, 460}});
    StartSession();
    Hands.Tap(Res::Get("Activity.Start"));
    WaitUntil([&] { return Files() != nullptr; });
    Settle();
  }
  std::shared_ptr<UploadFilesActivity> Files() const {
    return std::dynamic_pointer_cast<UploadFilesActivity>(Session()->CurrentActivity());
  }
  void Send(Phone& phone, const QString& name, const JsonObject& changes = {}) {
    QImage picture(40, 30, QImage::Format_RGB32);
    picture.fill(Qt::darkCyan);
    JsonObject file = Service.Keep(Framework::EncodePng(picture), "image/png");
    file.Set("name", name);
    for (const auto& [key, value] : changes) file.Set(key, value);
    WaitFor(phone.SendAsync("addFile", file));
    Pass();
  }
};

TEST_F(ReceivedFiles, LieInTheirSendersFoldersAndLeaveTheService) {
  const auto ada = Join("Ada"), bo = Join("Bo");
  EXPECT_EQ(ada->LastHeard("SessionInfo")["args"]["allowedMimeTypes"].AsArray()->first(), Json("image/jpeg"));
  Send(*ada, "Same.png");
  Send(*ada, "Same.png");
  Send(*bo, "Bo.PNG");
  WaitUntil([&] { return Service.Files().isEmpty(); });
  EXPECT_EQ(Files()->Files().Count(), 3);
  EXPECT_EQ(Board.Project->ImportedItems().Count(), 3);
  Hands.SavePicture("files-folders");

  Hands.Tap("Ada");
  Pass();
  EXPECT_TRUE(Hands.Find("Same"));
  Hands.SavePicture("files-of-one");
  Hands.Tap("Same");
  WaitUntil([&] { return Board.Project->Workspace().Count() == 2; });
}

TEST_F(ReceivedFiles, KeepTheirSendersInTheReopenedProject) {
  const auto ada = Join("Ada"), bo = Join("Bo");
  for (Phone* phone : {ada.get(), bo.get()}) {  // Else either may be the first to arrive.
    Send(*phone, "Same.png");
    WaitUntil([&] { return Service.Files().isEmpty(); });
  }
  Board.Project.SaveAndReopen();
  Board.ShowAnew();
  EXPECT_TRUE(Hands.Find("Ada"));
  EXPECT_TRUE(Hands.Find("Bo"));
  EXPECT_EQ(Board.Project->ImportedItems()[1]->Subname(), "Bo");
}

TEST_F(ReceivedFiles, WhatMayNotBeSentIsRefusedAndDeleted) {
  const auto eve = Join("Eve");
  const struct {
    const char* Why;
    const char* Name;
    JsonObject Changes;
  } cases[] = {
      {"a kind that is not allowed", "run.exe", {}},
      {"a kind that is allowed elsewhere only", "old.bmp", {}},
      {"larger than allowed", "huge.png", {{"size", qint64(300) << 20}}},
      {"no web address", "passwords.png", {{"uri", "file:///etc/passwd"}}},
      {"no address", "nowhere.png", {{"uri", "http://[oops"}}},
  };
  for (const auto& c : cases) {
    Send(*eve, c.Name, c.Changes);
    WaitUntil([&] { return Service.Files().isEmpty(); });
    EXPECT_TRUE(Files()->Files().IsEmpty()) << c.Why;
  }
}

TEST_F(ReceivedFiles, TheFirstThatFailsAfterEachStartIsTold) {
  const auto ada = Join("Ada");
  HttpServer server;
  const QString gone = server.Route("/a.png", {.Status = 404}).toString();
  const auto dialogs = std::dynamic_pointer_cast<FakeUI>(Resolve<IDialogService>());
  for (const int starts : {1, 2}) {
    for (const char* name : {"One.png", "Two.png"}) {
      Send(*ada, name, {{"uri", gone}});
      WaitUntil([&] { return Service.Files().isEmpty(); });
    }
    EXPECT_EQ(dialogs->Messages().size(), starts);
    const auto files = Files();
    WaitFor(files->StopAsync());
    ASSERT_TRUE(WaitFor(files->StartAsync()));
  }
}

TEST_F(ReceivedFiles, ThoseThatAreGivenUpWithTheProjectAreNoFailure) {
  const auto ada = Join("Ada");
  HttpServer server;
  const QUrl cut = server.Route("/a.png", {.Status = 0});
  Send(*ada, "Cut.png", {{"uri", cut.toString()}});
  WaitUntil([&] { return !server.Requests().empty(); });
  Settle();
  Board.Project.Close();
  Settle();
  EXPECT_THAT(std::dynamic_pointer_cast<FakeUI>(Resolve<IDialogService>())->Messages(), testing::IsEmpty());
}

}  // namespace
}  // namespace Ivra::Testing
