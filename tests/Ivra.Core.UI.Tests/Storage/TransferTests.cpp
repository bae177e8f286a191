#include <gmock/gmock.h>

#include "Ivra.Core.UI/Storage/Transfers/BackgroundSyncService.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Transfers/TransferJournal.h"
#include "Support/FakeNetwork.h"
#include "Support/HttpServer.h"
#include "Support/LogRecorder.h"
#include "Support/ManualClock.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Core::UI {
namespace {

using namespace Testing;
using Platform::DesktopNotification;
using testing::ElementsAre, testing::Ge, testing::IsEmpty;
using End = BackgroundTransferEndStatus;
using Transfer = std::shared_ptr<IBackgroundTransfer>;

constexpr qint64 Small = 10, Large = 11;
const QByteArray Whole = "0123456789";
const HttpResponse Stalling{
    .Body = Whole, .Headers = {{"ETag", "\"v1\""}}, .SendOnly = 4, .Afterwards = HttpResponse::Then::Stall};

struct Bearer final : IHttpHeaderRequestAuthenticator {
  Task<Sdk::HttpHeaders> ApplyAsync(QUrl, bool forceRefresh) override {
    co_return {{"Authorization", forceRefresh ? "fresh-secret" : "secret"}};
  }
};

struct Toasts final : Platform::IDesktopNotifications {
  void Show(const DesktopNotification& notification) override { Titles.append(notification.Title); }
  QStringList Titles;
};

struct Transfers : testing::Test {
  void SetUp() override { Restart(); }

  void Restart() {
    Service.reset();
    Settle();
    Service = std::make_shared<BackgroundSyncService>([this] { return Limits; }, Http, Network, Desktop);
  }

  Transfer Download(const QUrl& url, qint64 size, Authenticator authenticator = {}) {
    return Service->GetOrCreateDownload(url, Folder.Folder(), "deck.pdf", size, std::move(authenticator)).Transfer;
  }

  Transfer Upload(const QUrl& url, const FilePath& source) {
    return Service
        ->GetOrCreateUpload(url, FileAt(source), 0, {}, {.Title = "Sent"}, {.Title = "Not sent"}, {{"X-Kind", "deck"}})
        .Transfer;
  }

  /// Lets exactly that time pass for each retry that the log announces.
  BackgroundTransferInfo Run(const Transfer& transfer, std::chrono::seconds pause = 2s) {
    const auto announced = [&] { return Log.Lines().filter(QString("after %1 seconds").arg(pause.count())).size(); };
    const Task<> run = transfer->StartOrResumeAsync();
    for (qsizetype waited = announced(); !run.IsDone(); ++waited) {
      WaitUntil([&] { return run.IsDone() || announced() > waited; });
      Time.Advance(pause);
    }
    return transfer->Info();
  }

  void BeginAndRestart(const Transfer& transfer) {
    std::ignore = transfer->StartOrResumeAsync();
    WaitUntil([&] { return transfer->Info().Bytes == 4; });
    Restart();
  }

  QUrl Answering(std::vector<HttpResponse> inTurn, const QString& path = "/deck") {
    return Server.Route(path, [inTurn, next = std::make_shared<size_t>()](const HttpRequest&) {
      return inTurn[std::min((*next)++, inTurn.size() - 1)];
    });
  }

  ManualClock Time;
  LogRecorder Log;
  TempFolder Folder;
  HttpServer Server;
  SyncLimits Limits{.MaxSmallFileSize = Small,
                    .MaxParallelSmall = 2,
                    .MaxParallelLarge = 1,
                    .BetweenSmallRetries = 2s,
                    .NbMaxErrors = 3,
                    .NbMaxRetryOnStatusCodeError = 2};
  std::shared_ptr<Framework::HttpClientService> Http = std::make_shared<Framework::HttpClientService>();
  std::shared_ptr<FakeNetwork> Network = std::make_shared<FakeNetwork>();
  std::shared_ptr<Toasts> Desktop = std::make_shared<Toasts>();
  std::shared_ptr<BackgroundSyncService> Service;
};

TEST_F(Transfers, AnAddressHasOneDownloadUntilItEnds) {
  const QUrl url = Answering({{.Body = Whole}});
  Folder.Write("deck.pdf", "old");
  const Transfer download = Download(url, Small);
  EXPECT_EQ(Download(url, Large), download);
  EXPECT_EQ(download->Info().SizeType, BackgroundTransferSizeType::Small);
  EXPECT_EQ(download->StartOrResumeAsync(), download->StartOrResumeAsync());

  EXPECT_EQ(Run(download).DestinationFile->Name(), "deck.pdf");
  EXPECT_THAT(Folder.Tree(), ElementsAre("deck.pdf=0123456789"));
  EXPECT_EQ(Server.Requests().size(), 1);
  EXPECT_EQ(Download(url, Large)->Info().SizeType, BackgroundTransferSizeType::Large);
}

TEST_F(Transfers, DownloadsRetryWithinTheirLimitAndLeaveNoPartialFile) {
  const HttpResponse good{.Body = Whole}, cut{.Body = Whole, .SendOnly = 4};
  const struct {
    const char* Why;
    qint64 Size;
    std::vector<HttpResponse> Answers;
    testing::Matcher<size_t> Requests;
    int ErrorCode;
  } cases[] = {
      {"small, not found", Small, {{.Status = 404}}, 1, 404},
      {"small, always failing", Small, {{.Status = 500}}, 3, 500},
      {"small, throttled", Small, {{.Status = 429}, {.Status = 429}, {.Status = 429}, good}, 4, -1},
      {"large, not found", Large, {{.Status = 404}}, 1, 404},
      {"large, busy at first", Large, {{.Status = 503}, good}, 2, -1},
      {"large, forbidden without credentials", Large, {{.Status = 403}}, 1, 403},
      {"large, cut short", Large, {cut}, Ge(3), 10},  // Qt itself may ask once more, and drops that answer.
      {"large, a part that nobody asked for", Large, {{.Status = 206, .Body = "01"}}, 3, 21},
  };
  for (const auto& c : cases) {
    Folder.Write("deck.pdf", "old");
    const size_t before = Server.Requests().size();
    EXPECT_EQ(Run(Download(Answering(c.Answers), c.Size)).ErrorCode, c.ErrorCode) << c.Why;
    EXPECT_THAT(Server.Requests().size() - before, c.Requests) << c.Why;
    EXPECT_THAT(Folder.Tree(), ElementsAre(c.ErrorCode == -1 ? "deck.pdf=0123456789" : "deck.pdf=old")) << c.Why;
  }
}

TEST_F(Transfers, ASmallBodyThatIsCutShortIsAFailure) {
  const Transfer download = Download(Answering({{.Body = Whole, .SendOnly = 4}}), Small);
  const Task<> run = download->StartOrResumeAsync();
  for (size_t attempt = 1; attempt <= 3; ++attempt) {
    WaitUntil([&] { return Log.Lines().filter("Deleting").size() == qsizetype(attempt); });
    Settle();
    Time.Advance(2s);
  }
  WaitFor(run);
  EXPECT_EQ(download->Info().EndStatus, End::Error);
  EXPECT_THAT(Folder.Tree(), IsEmpty());
}

TEST_F(Transfers, ASignInPageIsNotSavedAsTheDocument) {
  Server.Route("/login", {.Body = "<html>", .Headers = {{"Content-Type", "text/html"}}});
  const QUrl url = Answering({{.Status = 302, .Headers = {{"Location", "/login"}}}});
  EXPECT_EQ(Run(Download(url, Large), 120s).ErrorMessage, "UnexpectedRedirection");
  EXPECT_THAT(Folder.Tree(), IsEmpty());
}

TEST_F(Transfers, CredentialsAreRenewedAfterARefusalAndStayWithTheirHost) {
  HttpServer mirror;
  const QUrl elsewhere = mirror.Route("/copy", {.Body = Whole});
  const QUrl url = Answering({{.Status = 403}, {.Status = 302, .Headers = {{"Location", elsewhere.toEncoded()}}}});
  EXPECT_EQ(Run(Download(url, Large, std::make_shared<Bearer>())).EndStatus, End::Success);
  EXPECT_EQ(Server.Requests().at(1).Headers["authorization"], "fresh-secret");
  EXPECT_FALSE(mirror.Requests().at(0).Headers.contains("authorization"));
}

TEST_F(Transfers, ARedirectNeverLeadsToAFileOfThisMachine) {
  const QByteArray local = Folder.Write("private.txt", "mine").ToUrl().toEncoded();
  EXPECT_EQ(Run(Download(Answering({{.Status = 302, .Headers = {{"Location", local}}}}), Large)).EndStatus, End::Error);
  EXPECT_FALSE(Folder.Has("deck.pdf"));
}

TEST_F(Transfers, WaitingForTheInternetUsesUpNoRetries) {
  Network->SetOnline(false);
  const Transfer small = Download(Answering({{.Body = Whole}}), Small);
  const Transfer large = Download(Answering({{.Body = Whole}}, "/other"), Large);
  const Task<> runs[] = {small->StartOrResumeAsync(), large->StartOrResumeAsync()};
  Settle();
  Time.Advance(1min);
  EXPECT_THAT(Server.Requests(), IsEmpty());
  Network->SetOnline(true);
  Time.Advance(2s);
  for (const Task<>& run : runs) WaitFor(run);
  EXPECT_EQ(small->Info().EndStatus, End::Success);
  EXPECT_EQ(large->Info().EndStatus, End::Success);
  EXPECT_EQ(Log.Lines().filter("downloads are paused").size(), 1);
}

TEST_F(Transfers, ALargeDownloadGoesOnAtTheNextStart) {
  const struct {
    const char* Why;
    std::vector<HttpResponse> Afterwards;
    QString Content;
  } cases[] = {
      {"the rest", {{.Status = 206, .Body = "456789", .Headers = {{"Content-Range", "bytes 4-9/10"}}}}, Whole.data()},
      {"it has changed", {{.Body = "new"}}, "new"},
      {"another part", {{.Status = 206, .Headers = {{"Content-Range", "bytes 5-9/10"}}}, {.Body = "all"}}, "all"},
      {"no such part", {{.Status = 416}, {.Body = "all"}}, "all"},
  };
  for (const auto& c : cases) {
    BeginAndRestart(Download(Answering({Stalling}), Large));
    const size_t resumed = Server.Requests().size();
    const QUrl url = Answering(c.Afterwards);
    WaitFor(Service->EnsureAllResumedAsync());
    const auto [download, created] = Service->GetOrCreateDownload(url, nullptr, {}, Large, {});
    EXPECT_FALSE(created);
    Run(download);
    EXPECT_EQ(Server.Requests().at(resumed).Headers["range"], "bytes=4-");
    EXPECT_EQ(Server.Requests().at(resumed).Headers["if-range"], "\"v1\"");
    EXPECT_THAT(Folder.Tree(), ElementsAre("deck.pdf=" + c.Content)) << c.Why;
  }
  EXPECT_TRUE(Platform::TransferJournal("IvraDownloadDefaultGroup").Read().empty());
}

TEST_F(Transfers, ALargeDownloadGoesOnThoughItsCallerAsksFirst) {
  const QUrl url =
      Answering({Stalling, {.Status = 206, .Body = "456789", .Headers = {{"Content-Range", "bytes 4-9/10"}}}});
  BeginAndRestart(Download(url, Large));
  const Transfer download = Download(url, Large);
  WaitFor(Service->EnsureAllResumedAsync());
  EXPECT_EQ(Run(download).EndStatus, End::Success);
  EXPECT_EQ(Server.Requests().back().Headers["range"], "bytes=4-");
  EXPECT_THAT(Folder.Tree(), ElementsAre("deck.pdf=" + QString(Whole)));
}

TEST_F(Transfers, OneWithCredentialsWaitsForItsCallerAndItsJournalHoldsNone) {
  const QUrl url = Answering({Stalling, {.Body = Whole}});
  BeginAndRestart(Download(url, Large, std::make_shared<Bearer>()));
  WaitFor(Service->EnsureAllResumedAsync());
  for (const auto& entry : Disk::ListDeep(ApplicationData::Root()))
    if (!entry.IsFolder) EXPECT_FALSE(Disk::ReadAll(entry.Path).replace('\0', "").contains("secret"));
  Settle();

  EXPECT_EQ(Run(Download(url, Large, std::make_shared<Bearer>())).EndStatus, End::Success);
  ASSERT_EQ(Server.Requests().size(), 2);
  EXPECT_EQ(Server.Requests()[1].Headers["authorization"], "secret");
  EXPECT_EQ(Server.Requests()[1].Headers["range"], "bytes=4-");
}

TEST_F(Transfers, AnUploadIsRetriedWholeAndDeletesOnlyOurOwnTemporaryFile) {
  const FilePath ours = ApplicationData::TemporaryFolder() / "package.zip";
  Disk::WriteSafely(ours, Whole);
  const QUrl url = Answering({{.Status = 503}, {.Status = 503}, {.Status = 201}, {.Status = 403}});
  EXPECT_EQ(Run(Upload(url, ours)).TotalBytes, Whole.size());
  EXPECT_EQ(Server.Requests().at(2).Method, "PUT");
  EXPECT_EQ(Server.Requests().at(2).Body, Whole);
  EXPECT_FALSE(Disk::Exists(ours));

  EXPECT_EQ(Run(Upload(url, Folder.Write("theirs.pdf", Whole))).ErrorMessage, "Forbidden");
  EXPECT_TRUE(Folder.Has("theirs.pdf"));
  EXPECT_THAT(Desktop->Titles, ElementsAre("Sent", "Not sent"));
}

TEST_F(Transfers, AnUploadBeginsAgainAtTheNextStartUnlessItWasCancelled) {
  const HttpResponse silent{.Status = 100, .Afterwards = HttpResponse::Then::Stall};
  const Transfer cancelled = Upload(Answering({silent}, "/a"), Folder.Write("a", Whole));
  const Transfer interrupted = Upload(Answering({silent, {.Status = 201}}, "/b"), Folder.Write("b", Whole));
  const Task<> runs[] = {cancelled->StartOrResumeAsync(), interrupted->StartOrResumeAsync()};
  WaitUntil([&] { return Server.Requests().size() == 2; });
  cancelled->Cancel();
  WaitFor(runs[0]);
  EXPECT_EQ(cancelled->Info().ErrorMessage, "OperationCanceled");

  Restart();
  WaitFor(Service->EnsureAllResumedAsync());
  WaitUntil([&] { return !Desktop->Titles.isEmpty(); });
  EXPECT_THAT(Desktop->Titles, ElementsAre("Sent"));
  EXPECT_TRUE(Log.Contains("1 active background upload(s) discovered"));
  EXPECT_EQ(Server.Requests().back().Body, Whole);
  EXPECT_EQ(Server.Requests().back().Headers["x-kind"], "deck");
}

TEST_F(Transfers, AGroupRunsAFewAtATimeAndTellsHowFarItIs) {
  const auto group = Service->CreateDownloadGroup("Sales", {});
  for (int i = 0; i < 6; ++i) {
    const QString name = QString::number(i);
    group->Add(Answering({Stalling}, '/' + name), Folder.Folder(), name, i < 4 ? Small : 30);
  }
  const auto progress = std::make_shared<UIProgressInfo>();
  const Task<> run = group->StartAsync(progress);
  WaitUntil([&] { return Server.Requests().size() >= 3 && progress->Progress(); });
  Settle();
  EXPECT_EQ(Server.Requests().size(), 3);
  EXPECT_EQ(progress->UIMessage(), "Downloading 6 documents…");
  EXPECT_EQ(progress->Progress(), 0.04);

  group->Downloads()[0]->Cancel();
  WaitUntil([&] { return Server.Requests().size() == 4; });
  EXPECT_EQ(progress->Progress(), 0.14) << "an end is told at once";
}

TEST_F(Transfers, AGroupStartsNoMoreAfterTooManyFailures) {
  Limits.MaxParallelSmall = 1;
  for (const auto& [status, requests] : {std::pair(400, 3), std::pair(404, 6)}) {
    const size_t before = Server.Requests().size();
    const auto group = Service->CreateDownloadGroup("Sales", {});
    for (int i = 0; i < 6; ++i)
      group->Add(Answering({{.Status = status}}, '/' + QString::number(i)), Folder.Folder(), "x", Small);
    WaitFor(group->StartAsync(nullptr));
    EXPECT_EQ(Server.Requests().size() - before, requests) << status << ": a missing file is no failure";
  }
}

}  // namespace
}  // namespace Ivra::Core::UI
