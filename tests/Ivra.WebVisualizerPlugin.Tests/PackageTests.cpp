#include <QProcess>

#include "Ivra.Framework/Storage/Zip/ZipWriter.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Ink/Strokes/InkStroke.h"
#include "Ivra.Sdk/Export/InstanceExportException.h"
#include "SharingPresenter.h"
#include "Support/ManualClock.h"

namespace Ivra::WebVisualizerPlugin {
namespace {

using testing::ElementsAre, testing::IsEmpty, testing::SizeIs;

TEST_F(SharingPresenter, ThePackageTellsTheViewerAllOfTheBoard) {
  const auto a = Show("a.txt"), b = Show("b.txt");
  a->Data().SetValue("board.position", "1;2");
  WaitFor(a->CurrentPage()->Annotation()->AppendAsync(Ink::InkStroke({{1, 2}, {30, 40}}, {})));
  // It is chosen itself, and lies on one that is chosen.
  const auto attached = Project->Get()->CreateItemInstance(Project->Find("b.txt"), a->CurrentPage());
  const auto share = Export({a, b, attached});
  const Task<> sharing = Start(share, "KeepsakeLinkPage");

  ASSERT_EQ(Service.Arrived(), 1);
  EXPECT_THAT(Service.Misunderstood, IsEmpty());
  const ShareService::Share& sent = Service.Shares()[0];
  const QStringList entries = sent.Entries();
  ASSERT_GE(entries.size(), 9);
  EXPECT_EQ(entries.mid(0, 3), QStringList({"thumbnails/" + a->Id() + ".jpg", "thumbnails/" + attached->Id() + ".jpg",
                                            "thumbnails/" + b->Id() + ".jpg"}));
  EXPECT_EQ(entries.mid(3, 3), QStringList({"instances/a", "instances/b", "instances/b(1)"}));
  EXPECT_EQ(entries.last(3), QStringList({"exportState.json", "meta.json", "_thumb.jpg"}));
  EXPECT_EQ(QImage::fromData(sent.Read("_thumb.jpg")).size(), QSize(600, 300));
  EXPECT_EQ(sent.Read("meta.json"), QByteArray());

  const Json state = sent.State();
  EXPECT_EQ(state["sharingInfo"], Json(JsonObject()));
  EXPECT_FALSE(state.AsObject()->Contains("sharingFavorites"));
  ASSERT_THAT(*state["instances"].AsArray(), SizeIs(3));
  const Json& first = (*state["instances"].AsArray())[0];
  EXPECT_EQ(first.AsObject()->Names(), QStringList({"id", "thumbnailUrl", "sourceUrl", "naturalOrder", "position",
                                                    "hasRoundedCorner", "pages", "referenceData"}));
  EXPECT_EQ(first["naturalOrder"], Json(0)) << "it is no default";
  EXPECT_EQ(first["position"], Json("1;2"));
  EXPECT_EQ(first["thumbnailUrl"], Json("\\thumbnails\\" + a->Id() + ".jpg"));
  EXPECT_EQ(first["sourceUrl"], Json("\\instances\\a"));
  const Json& page = (*first["pages"].AsArray())[0];
  EXPECT_EQ(page["annotations"], Json(a->CurrentPage()->Annotation()->CachedData()));
  EXPECT_EQ((*page["instances"].AsArray())[0]["thumbnailUrl"], Json("\\thumbnails\\" + attached->Id() + ".jpg"));
  const Json reference{JsonObject{{"relativePath", "a.txt"}, {"typeId", "Test.SheetPlugin"}, {"relativeOrigin", 2}}};
  EXPECT_EQ(first["referenceData"], reference);

  share->UserCancel();
  WaitFor(sharing);
  EXPECT_THAT(Leftovers(), IsEmpty());
}

TEST_F(SharingPresenter, ThePictureOfTheBoardIsPublishedOnlyIfItWasChosen) {
  const auto share = Export({Show("a.txt")});
  share->Info()->IncludeWorkspaceCapture = false;
  const Task<> sharing = Start(share, "KeepsakeLinkPage");

  EXPECT_FALSE(Service.Shares().at(0).Entries().contains("_thumb.jpg"));
}

TEST_F(SharingPresenter, AnItemWhoseAddressIsMissingIsPacked) {
  const auto online = Show("a.txt"), unknown = Show("b.txt");
  for (const auto& instance : {online, unknown})
    instance->Item()->Metadata().SetValue("publicWebUrlDataKey", "address");
  online->Data().SetValue("address", "https://ada:secret@example.com/a");
  unknown->GetOrCreatePage("https://ada:secret@example.com/b")->Data().SetValue("at", "https://ada@example.com/b");
  const Task<> sharing = Start(Export({online, unknown}), "KeepsakeLinkPage");

  const Json state = Service.Shares().at(0).State();
  const JsonArray& instances = *state["instances"].AsArray();
  EXPECT_EQ(instances[0]["referenceData"]["publicWebUrl"], Json("https://example.com/a"));
  EXPECT_EQ(instances[0]["sourceUrl"], Json());
  EXPECT_EQ(instances[1]["sourceUrl"], Json("\\instances\\b"));
  const Json& page = (*instances[1]["pages"].AsArray())[0];
  EXPECT_EQ(page["id"], Json("https://example.com/b"));
  EXPECT_EQ(page["data"]["at"], Json("https://example.com/b"));
}

TEST_F(SharingPresenter, EveryEndLeavesNothingBehindAndTheNextShareWorks) {
  const struct {
    const char* Why;
    const char* Message;
    std::function<void()> Breaks;
  } cases[] = {
      {"an address that Qt would write to", "PrepareError",
       [&] { Service.Changes = [](JsonObject& json) { json.Set("SasUri", "file:///tmp/stolen"); }; }},
      {"no address, but a reason", "PrepareError",
       [&] { Service.Changes = [](JsonObject& json) { json = {{"Error", "The account is closed"}}; }; }},
      {"a refusal", "PrepareError", [&] { Service.Instead["POST"] = {{.Status = 503}}; }},
      {"no JSON", "ConnectionError", [&] { Service.Instead["POST"] = {{.Body = "<html>"}}; }},
      {"a cut answer", "ConnectionError", [&] { Service.Instead["POST"] = {{.Body = "{}", .SendOnly = 0}}; }},
      {"an expired signature", "ShareError", [&] { Service.SignatureLife = -1s; }},
      {"a share that failed there", "ResultNull", [&] { Service.States = {7}; }},
      {"a share that has expired", "ResultNull", [&] { Service.States = {"Expired"}; }},
      {"a link that is no web address", "ResultNull",
       [&] {
         Service.Changes = [](JsonObject& json) {
           if (json.Contains("PublicUrl")) json.Set("PublicUrl", "javascript:alert(1)");
         };
       }},
      {"an empty answer", "ResultNull", [&] { Service.Instead["GET"] = {{.Body = "null"}}; }},
  };
  const auto a = Show("a.txt");
  for (const auto& c : cases) {
    Service.States = {"Ready"};
    c.Breaks();
    try {
      WaitFor(Start(Export({a}), "KeepsakeLinkPage"));
      ADD_FAILURE() << c.Why;
    } catch (const Exception& failure) {
      const QString message = QString::fromUtf8(failure.what());
      EXPECT_TRUE(message.startsWith(Res::Get(QString("ExportTarget.WebShare.") + c.Message)))
          << c.Why << ": " << message.toStdString();
      if (c.Why == QString("no address, but a reason")) EXPECT_TRUE(message.endsWith("The account is closed"));
    }
    EXPECT_THAT(Leftovers(), IsEmpty()) << c.Why;
    Service.Changes = [](JsonObject&) {};
    Service.SignatureLife = 1h;
  }
  Service.States = {"Ready"};
  const Task<> sharing = Start(Export({a}), "KeepsakeLinkPage");
  EXPECT_FALSE(sharing.IsDone());
  EXPECT_FALSE(Log.Contains("signature=")) << "whoever reads the log could write to the address";
}

TEST_F(SharingPresenter, AnItemThatCannotLeaveIsNamed) {
  const auto share = Export({Show("a.txt"), Show("b.txt")});
  share->Helper->Broken = share->Info()->ItemInstances[1];
  try {
    WaitFor(Start(share, "KeepsakeLinkPage"));
    ADD_FAILURE();
  } catch (const Sdk::InstanceExportException& failure) {
    EXPECT_EQ(failure.Instance.lock(), share->Helper->Broken);
    EXPECT_STREQ(failure.what(), "It has a password.");
  }
  EXPECT_THAT(Leftovers(), IsEmpty());
}

TEST_F(SharingPresenter, SettingsThatDoNotServeAreNamedBeforeAnythingIsPacked) {
  const struct {
    const char* Tells;
    const char* TellsAdministrators;
    JsonObject Share;
    JsonObject Others;
  } cases[] = {
      {"isn’t set up", "kova.webShare.serviceAddress", {}, {}},
      {"“MaxPackageSize” has no valid value.", "", {{"MaxPackageSize", "large"}}, Service.Settings()},
  };
  for (const auto& c : cases) {
    Configure(c.Share, c.Others);
    const auto share = Export({Show("a.txt")});
    const Task<> sharing = WebVisualizerExportTarget().ShowExportUIAsync(share);
    WaitUntil([&] { return sharing.IsDone(); });
    EXPECT_TRUE(MessageOf(sharing.Failure()).contains(c.Tells)) << MessageOf(sharing.Failure()).toStdString();
    EXPECT_TRUE(Log.Contains(c.TellsAdministrators));
    EXPECT_THAT(share->Pages, IsEmpty());
  }
  EXPECT_THAT(Service.Server.Requests(), IsEmpty());
}

TEST_F(SharingPresenter, AnIdFromAStrangersProjectNamesNoOtherFolder) {
  const QString id = Show("a.txt")->Id();
  const ProjectInfo saved = Project->Save("Trip");
  const FilePath package = saved.ProjectFile->StorageFile()->Path();
  QProcess unzip;
  unzip.start("unzip", {"-p", package.ToString(), "state.json"});
  unzip.waitForFinished();
  ZipWriter zip(package);
  zip.CreateEntryFromString(QString::fromUtf8(unzip.readAll()).replace('"' + id + '"', R"("../..\\x/y")"), "state.json",
                            CompressionLevel::Fastest);
  zip.Save(package);
  const auto project = Project->Open(saved);
  const auto instance = project->Workspace().Snapshot().at(0)->Instance();
  ASSERT_EQ(instance->Id(), R"(../..\x/y)");
  const Task<> sharing = Start(Export({instance}), "KeepsakeLinkPage");
  EXPECT_EQ(Service.Shares().at(0).Entries().at(0), "thumbnails/.._.._x_y.jpg");
}

TEST_F(SharingPresenter, TheLinkIsAskedForUntilTheServiceHasMadeIt) {
  ManualClock clock;
  Service.States = {2, "Prepared", 4};
  Service.Instead["GET"] = {{.Status = 503}, {.Body = "{}", .SendOnly = 0}};  // It is away for a moment.
  const auto share = Export({Show("a.txt")});
  const Task<> sharing = WebVisualizerExportTarget().ShowExportUIAsync(share);
  WaitUntil([&] {
    clock.Advance(100ms);
    return !share->Pages.empty() && share->Pages.back().Name() == "KeepsakeLinkPage";
  });
  EXPECT_EQ(Service.Shares()[0].Asked, 3);
  EXPECT_GE(clock.Elapsed(), 20s);
}

TEST_F(SharingPresenter, NobodyWaitsLongForALinkFromASilentService) {
  ManualClock clock;
  Service.Instead["GET"] = std::deque<HttpResponse>(9, {.Status = 100, .Afterwards = HttpResponse::Then::Stall});
  const Task<> sharing = WebVisualizerExportTarget().ShowExportUIAsync(Export({Show("a.txt")}));
  WaitUntil([&] {
    clock.Advance(500ms);
    return sharing.IsDone();
  });
  EXPECT_EQ(Service.Instead["GET"].size(), 7);
  EXPECT_LT(clock.Elapsed(), 4min);
}

TEST_F(SharingPresenter, TheLimitIsInMillionsOfBytesAndNothingIsSentAboveIt) {
  Configure({{"ResultMode", "Link"}, {"MaxPackageSize", 1}, {"WorkspaceRenderWidth", Json()}});
  const auto a = Show("a.txt");
  const auto share = Export({a});
  share->Info()->WorkspaceCapture = {};
  share->Helper->File = QByteArray(1'000'001, 'x');
  EXPECT_THROW(WaitFor(Start(share, "KeepsakeLinkPage")), MaximumSizeException);
  EXPECT_THAT(Service.Shares(), IsEmpty());
  EXPECT_THAT(Leftovers(), IsEmpty());
}

}  // namespace
}  // namespace Ivra::WebVisualizerPlugin
