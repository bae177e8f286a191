#include <gmock/gmock.h>

#include "Ivra.CloudPlugins.Core.MS/Graph/GraphException.h"
#include "Ivra.CloudPlugins.Core.MS/Graph/SharePointClientRestV2Extensions.h"
#include "Ivra.CloudPlugins.Core.MS/Graph/SharePointDataMapper.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Support/Cloud/TestDrive.h"
#include "Support/LogRecorder.h"
#include "Support/ManualClock.h"
#include "Support/Waiting.h"

namespace Ivra::Cloud::Core::MS {
namespace {

using namespace Testing;
using Framework::MemoryStream;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

struct Graph : testing::Test, TestDrive {
  QByteArray Bytes(Task<CloudResult<Content>> download) {
    return WaitFor(WaitFor(download).GetResultOrThrow()->ToBytesAsync());
  }
  /// Lets the time of the client's patience pass.
  template <class T>
  T Patiently(Task<T> task) {
    for (int i = 0; i < 60 && !task.IsDone(); ++i) {
      Settle();
      const auto start = std::chrono::steady_clock::now();  // The server answers in real time.
      WaitUntil([&] { return task.IsDone() || std::chrono::steady_clock::now() - start > 30ms; });
      if (!task.IsDone()) Time.Advance(1s);
    }
    return WaitFor(task);
  }

  ManualClock Time;
  LogRecorder Log;
};

TEST_F(Graph, GathersAllPagesOfAFolderAndOfAFeed) {
  for (int i = 0; i < 8; ++i) Server.AddFile(QString("%1.png").arg(i), "x");
  const auto root = WaitFor(GetDriveItemWithChildrenAsync(Client, "d1", "root")).GetResultOrThrow();
  EXPECT_EQ(root.Children->size(), 8);
  EXPECT_EQ(root.Children->at(7).Name, "7.png");

  auto page = WaitFor(Client->GetDriveItemDeltaAsync("d1", "root", {})).GetResultOrThrow();
  EXPECT_EQ(page.Value.size(), 9);
  for (int i = 0; i < 3; ++i) {  // The service has three forms for the link to the next feed.
    const QString token = GetDeltaToken(page);
    EXPECT_THAT(token.toStdString(), testing::StartsWith("Mzs="));
    Server.AddFile(QString("new%1.png").arg(i), "x");
    page = WaitFor(Client->GetDriveItemDeltaAsync("d1", "root", token)).GetResultOrThrow();
    EXPECT_EQ(ToData(page, "d1", "root").back().Item.Name, QString("new%1.png").arg(i));
  }
  Server.OldestFeed = 1000;
  const auto tooOld = WaitFor(Client->GetDriveItemDeltaAsync("d1", "root", GetDeltaToken(page)));
  EXPECT_EQ(GraphStatusCode(tooOld), 410);
  EXPECT_TRUE(MatchGraphError(tooOld, GraphExceptionErrorCodes::ResyncRequired));
}

TEST_F(Graph, AsksOnceMoreWithNewCredentials) {
  Signature->Token = "expired";
  EXPECT_EQ(WaitFor(GetMeDefaultDriveAsync(Client)).GetResultOrThrow().Root->Id, "root");
  EXPECT_EQ(Signature->Invalidations, 1);
  Server.Token = "another";
  Server.TakeLog();
  EXPECT_EQ(GraphStatusCode(WaitFor(GetMeDefaultDriveAsync(Client))), 401);
  EXPECT_EQ(Server.TakeLog().size(), 2);
  EXPECT_EQ(Log.Troubles().filter("Failed GetMeDefaultDrive - Me").size(), 1);
}

TEST_F(Graph, AsksNobodyWithoutANetwork) {
  Network->SetOnline(false);
  const auto result = WaitFor(GetDriveAsync(Client, "d1"));
  EXPECT_EQ(MessageOf(result.Exception), "No internet or offline");
  EXPECT_THAT(Server.TakeLog(), IsEmpty());
  Network->SetOnline(true);
  EXPECT_TRUE(Framework::Is<OfflineException>(WaitFor(GetDriveAsync(Connect("http://127.0.0.1:1"), "d1")).Exception));
}

TEST_F(Graph, WaitsAsLongAsTheServiceAsksAndSendsTheWholeBodyAgain) {
  Server.Fail("PUT", {{.Status = 429, .RetryAfter = "7"}, {.Status = 503}});
  const auto item =
      Patiently(PutFileContentAsync(Client, "d1", "root", "a.txt", std::make_shared<MemoryStream>("whole")));
  EXPECT_EQ(item.GetResultOrThrow().Size, 5);
  EXPECT_GE(Time.Elapsed(), 10s);  // More where the server is slow.
  EXPECT_EQ(Server.ContentOf(*Server.Find("a.txt")), "whole");
}

TEST_F(Graph, EveryWaitCanBeCancelled) {
  Server.Fail("GET", {{.Status = 503, .RetryAfter = "1000"}, {.IsSilent = true}});
  const std::function<bool()> isWaiting[] = {[&] { return Log.Contains("after 1000 seconds"); },
                                             [&] { return !Server.TakeLog().isEmpty(); }};
  for (const auto& condition : isWaiting) {
    std::stop_source stop;
    const auto call = GetDriveAsync(Client, "d1", stop.get_token());
    WaitUntil(condition);
    stop.request_stop();
    EXPECT_TRUE(IsCancellation(WaitFor(call).Exception));
  }
  EXPECT_THAT(Log.Troubles().filter("Failed"), IsEmpty());
}

TEST_F(Graph, NamesIdsAndSearchTextsTravelWhole) {
  const QString name = "50% + more & ä'#1.txt";
  const auto put = WaitFor(PutFileContentAsync(Client, "d1", "root", name, std::make_shared<MemoryStream>("x")));
  EXPECT_EQ(put.GetResultOrThrow().Name, name);
  EXPECT_EQ(WaitFor(GetDriveItemWithChildrenAsync(Client, "d1", put.Result->Id)).GetResultOrThrow().Name, name);
  const GraphServer::Site& site = Server.AddSite("Fair a+b & c", "g1");
  EXPECT_EQ(WaitFor(SearchSitesAsync(Client, "a+b & c")).GetResultOrThrow().size(), 1);
  EXPECT_EQ(WaitFor(GetSiteByUriAsync(Client, site.Address)).GetResultOrThrow().Id, "site1");
  EXPECT_EQ(WaitFor(GetGroupRootSiteAsync(Client, "g1")).GetResultOrThrow().DisplayName, site.Name);
  EXPECT_EQ(WaitFor(GetFirstOrganizationAsync(Client)).GetResultOrThrow(), std::nullopt);
  EXPECT_EQ(WaitFor(GetSiteDriveByNameAsync(Client, "site1", "documents")).GetResultOrThrow().Id,
            site.Libraries[0].DriveId);
  EXPECT_THAT(MessageOf(WaitFor(GetSiteDriveByNameAsync(Client, "site1", "Films")).Exception).toStdString(),
              HasSubstr("Can't find library named Films on site."));
  EXPECT_THROW(WaitFor(GetDriveItemWithChildrenAsync(Client, "d1", "..")), ArgumentException);
}

TEST_F(Graph, FetchesContentsFromAnotherOriginWithoutCredentials) {
  const QString id = Server.AddFile("a.docx", "content");
  EXPECT_EQ(Bytes(GetDriveItemContentAsync(Client, "d1", id)), "content");
  EXPECT_EQ(Bytes(GetDriveItemContentAsync(Client, "d1", id, "pdf")), "%PDF of a.docx");
  EXPECT_EQ(Bytes(GetLargeThumbnailAsync(Client, "d1", id)), "thumbnail of a.docx");
  EXPECT_TRUE(
      MatchGraphError(WaitFor(GetDriveItemContentAsync(Client, "d1", "no")), GraphExceptionErrorCodes::ItemNotFound));
  WaitFor(SetAppDataFileContentAsync(Client, "notes.json", std::make_shared<MemoryStream>("{}"))).ThrowOnError();
  EXPECT_EQ(Bytes(GetAppDataFileContentAsync(Client, "notes.json")), "{}");
}

/// Two slices and a bit.
const QByteArray large = QByteArray("0123456789").repeated(70'000);

struct UploadCase {
  const char* Why;
  const char* Request;
  std::vector<GraphServer::Fault> Faults;
};

TEST_F(Graph, AnUploadSurvivesWhateverGoesWrongWithASlice) {
  const UploadCase cases[] = {{"all goes well", "PUT", {}},
                              {"a refused slice", "PUT", {{.Status = 500}}},
                              {"a slice that arrived, but whose answer was lost", "PUT", {{}, {}}},
                              {"the last answer was lost", "bytes 655360", {{}, {}, {}, {}}}};
  int number = 0;
  for (const auto& [why, request, faults] : cases) {
    const QString name = QString("%1.bin").arg(++number);
    const auto session = WaitFor(CreateUploadFileSessionAsync(Client, "d1", "root", name, ConflictBehavior::Fail));
    Server.Fail(request, faults);
    const auto item =
        Patiently(Client->UploadLargeFileAsync(session.GetResultOrThrow(), std::make_shared<MemoryStream>(large)));
    EXPECT_EQ(item.GetResultOrThrow().Size, large.size()) << why;
    EXPECT_EQ(Server.ContentOf(*Server.Find(name)), large) << why;
  }
  EXPECT_THAT(Log.Lines().filter("/upload/"), IsEmpty()) << "that address needs no sign-in";
}

TEST_F(Graph, AFastLineTakesMoreAtOnceUntilASliceFails) {
  constexpr qint64 unit = SharePointClientRestV2Base::SliceSize;
  const QByteArray film(12 * unit, 'x');
  const auto session = WaitFor(CreateUploadFileSessionAsync(Client, "d1", "root", "film.bin", ConflictBehavior::Fail))
                           .GetResultOrThrow();
  Server.TakeLog();
  Server.FailAfter(4, {.Status = 500});
  const auto uploading = Client->UploadLargeFileAsync(session, std::make_shared<MemoryStream>(film));
  WaitUntil([&] { return !Server.IsFaultPending(); });
  EXPECT_EQ(Patiently(uploading).GetResultOrThrow().Size, film.size());
  std::vector<qint64> starts;
  for (const QString& slice : Server.TakeLog().filter("SLICE bytes"))
    starts.push_back(slice.section(' ', 2).section('-', 0, 0).toLongLong() / unit);
  starts.resize(7);
  EXPECT_THAT(starts, ElementsAre(0, 1, 2, 4, 6, 7, 8));
}

TEST_F(Graph, AnUploadThatCannotSucceedFailsAtOnce) {
  auto session =
      WaitFor(CreateUploadFileSessionAsync(Client, "d1", "root", "a.bin", ConflictBehavior::Fail)).GetResultOrThrow();
  Server.AddFile("A.bin", "somebody was quicker");
  EXPECT_EQ(GraphStatusCode(WaitFor(Client->UploadLargeFileAsync(session, std::make_shared<MemoryStream>(large)))),
            409);
  EXPECT_EQ(Server.ContentOf(*Server.Find("a.bin")), "somebody was quicker");
  Server.Quota = 10;
  session =
      WaitFor(CreateUploadFileSessionAsync(Client, "d1", "root", "b.bin", ConflictBehavior::Fail)).GetResultOrThrow();
  EXPECT_EQ(GraphStatusCode(WaitFor(Client->UploadLargeFileAsync(session, std::make_shared<MemoryStream>(large)))),
            507);
}

TEST_F(Graph, TheFileThatWasToBeReplacedIsNotTakenForTheNewOne) {
  Server.AddFile("a.bin", QByteArray(large.size(), 'x'));
  const auto session = WaitFor(CreateUploadFileSessionAsync(Client, "d1", "root", "a.bin", ConflictBehavior::Replace))
                           .GetResultOrThrow();
  Server.ForgetUploads();
  EXPECT_TRUE(Patiently(Client->UploadLargeFileAsync(session, std::make_shared<MemoryStream>(large))).Exception);
}

TEST_F(Graph, FollowsACopyToItsEnd) {
  const QString id = Server.AddFile("a.png", "x");
  Server.CopiesLast = 1;
  const auto copy = [&](const QString& name) {
    const QUrl monitor = WaitFor(StartCopyDriveItemAsync(Client, "d1", id, "d1", "root", name)).GetResultOrThrow();
    return Patiently(Client->PollForOperationCompletionAsync(monitor));
  };
  EXPECT_EQ(copy("b.png").GetResultOrThrow().ResourceId, Server.Find("b.png")->Id);
  EXPECT_EQ(MessageOf(copy("b.png").Exception), "The name is taken.");
  EXPECT_GE(Time.Elapsed(), 10s);  // More where the server is slow.

  HttpServer other;
  for (const auto& [body, message] : {std::pair("{\"status\":\"cancelled\"}", "The cloud could not copy: cancelled"),
                                      std::pair("<html>", "Error retrieving monitor status.")})
    EXPECT_EQ(MessageOf(WaitFor(Client->PollForOperationCompletionAsync(other.Route("/", {.Body = body}))).Exception),
              message);
}

TEST_F(Graph, CredentialsStayWithTheService) {
  HttpServer stranger;
  const QUrl elsewhere = stranger.Route("/x", {.Body = R"({"value":[]})"});
  HttpServer service;
  service.Route("/v1.0/drives/d1/root", {.Status = 302, .Headers = {{"Location", elsewhere.toEncoded()}}});
  service.Route("/v1.0/drives/d1/items/root",
                {.Body = R"({"id":"root","children":[],"children@odata.nextLink":")" + elsewhere.toEncoded() + "\"}"});
  service.Route("/v1.0/drives/d1/items/circle/delta",
                {.Body = R"({"value":[],"@odata.nextLink":")" +
                         service.Address("/v1.0/drives/d1/items/circle/delta").toEncoded() + "\"}"});
  service.Route("/v1.0/organization", {.Body = "<html>"});
  const auto client = Connect(service.Address("/v1.0").toString());
  WaitFor(GetDriveRootAsync(client, "d1"));
  WaitFor(GetDriveItemWithChildrenAsync(client, "d1", "root"));
  ASSERT_EQ(stranger.Requests().size(), 2);
  for (const HttpRequest& request : stranger.Requests()) EXPECT_FALSE(request.Headers.contains("authorization"));

  EXPECT_EQ(MessageOf(WaitFor(client->GetDriveItemDeltaAsync("d1", "circle", {})).Exception),
            "The cloud's list has no end.");
  EXPECT_TRUE(WaitFor(GetFirstOrganizationAsync(client)).Exception);
}

TEST(SharePointDataMapper, ReadsWhatTheServiceSaysOfAnItem) {
  const auto read = [](const char* json) { return ToData(FromJson<DriveItem>(ParseJson(QByteArrayView(json))), "d1"); };
  const CloudItem film = read(
      R"({"id":"1","name":"a.mp4","size":5000000000,"file":{},"video":{"width":1920,"height":1080,"duration":90000},
    "createdDateTime":"2024-02-01T10:00:00Z","lastModifiedDateTime":"no date","sharepointIds":{"listItemUniqueId":"u"},
    "parentReference":{"id":"root"},"createdBy":{"application":{"id":"x","displayName":"Microsoft Teams"}}})");
  EXPECT_EQ(film.Size, 5'000'000'000);
  EXPECT_EQ(film.ImageWidth, 1920);
  EXPECT_EQ(film.Duration, 90'000);
  EXPECT_EQ(film.FileCacheId, "u");
  EXPECT_EQ(film.LastModifiedDateTime.date().year(), 1);
  EXPECT_TRUE(film.IsCreatedByMsTeams);
  EXPECT_EQ(read(R"({"id":"1","file":{},"image":{"width":800,"height":600},"video":{"width":1920}})").ImageWidth, 800);
  EXPECT_TRUE(read(R"({"id":"notebook","package":{"type":"oneNote"}})").IsFolder());
  EXPECT_THROW(ToData(Drive{.Id = "d"}), CloudException);
}

TEST(SharePointDataMapper, KeepsTheFeedsPlaceWithTheRoot) {
  DriveItemDeltaPage page{.Value = {{.Id = "a"}}, .DeltaLink = "https://x/delta?token=a%3Db=&$top=5"};
  const auto deltas = ToData(page, "d1", "root", CloudItem{.Id = "root"});
  ASSERT_EQ(deltas.size(), 2);
  EXPECT_EQ(GetDeltaToken(deltas[1].Item), "a=b=");
  page.Value.push_back({.Id = "root"});
  EXPECT_EQ(ToData(page, "d1", "root", CloudItem{.Id = "root"}).size(), 2);
  page.DeltaLink.clear();
  EXPECT_EQ(GetDeltaToken(ToData(page, "d1", "root", CloudItem{.Id = "root"})[1].Item), "");
}

}  // namespace
}  // namespace Ivra::Cloud::Core::MS
