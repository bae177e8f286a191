#include "Ivra.Core.Activities/Session/HubLine.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Meeting.h"

namespace Ivra::Core::Activities {
namespace {

using testing::ElementsAre, testing::IsEmpty;

TEST_F(Meeting, PeopleComeAndGoHoweverTheLineCarriesThem) {
  const struct {
    const char* Why;
    bool Redirects, Packs, Cuts;
  } lines[] = {
      {"plain", false, false, false},
      {"behind a door", true, false, false},
      {"several records a frame", false, true, false},
      {"several frames a record", true, false, true},
  };
  for (const auto& line : lines) {
    SCOPED_TRACE(line.Why);
    Service.Rules.Redirects = line.Redirects;
    Service.Rules.PacksRecords = line.Packs;
    Service.Rules.CutsRecords = line.Cuts;
    const auto session =
        std::exchange(Session, std::make_shared<ActivitiesSession>("Été 🎉", Framework::Theme(),
                                                                   std::make_shared<Framework::HttpClientService>(),
                                                                   [this] { return Service.Address(); }));
    session->Close();
    // The link is there before anybody hears that the session is.
    QString link;
    const auto listening = Session->StateChanged.Subscribe([&] { link = Session->PublicUri(); });
    Start();
    EXPECT_EQ(link, Service.Link());

    const auto ada = Join("  Ada "), bo = Join("Bø 🦊");
    AwaitPeople(2);
    WaitUntil([&] { return ada->CountHeard("SessionInfo") && bo->CountHeard("SessionInfo"); });
    EXPECT_EQ(ada->LastHeard("SessionInfo")["name"], Json("Été 🎉"));
    EXPECT_EQ(ada->LastHeard("SessionInfo")["theme"]["baseColor"], Json("#AF5096"));
    EXPECT_TRUE(ada->LastHeard("SessionInfo")["activity"].IsNull());
    ada->Leave();
    AwaitPeople(1);
    EXPECT_THAT(Names(), ElementsAre("Bø 🦊"));
  }
}

TEST_F(Meeting, OnePersonHasOneDevice) {
  Session->GetOrCreateUser("ada", "", true);  // From the votes of yesterday.
  Start();
  const auto ada = Join("Ada", "ada");
  WaitUntil([&] { return ada->CountHeard("SessionInfo") > 0; });
  EXPECT_THAT(Names(), ElementsAre("Ada"));

  const auto tablet = Join("Ada", "ada");
  WaitUntil([&] { return !tablet->IsIn(); });
  WaitFor(ada->CallAsync("Introduce"));
  WaitFor(ada->CallAsync("Introduce"));
  EXPECT_TRUE(ada->IsIn());
  EXPECT_EQ(Service.CountCalls("CloseConnection"), 1);
  EXPECT_THAT(Names(), ElementsAre("Ada"));
}

TEST_F(Meeting, APollRunsWhileAnybodySendsAnything) {
  Start();
  const auto ada = Join("Ada"), eve = Join("Eve");
  const auto poll = MakePoll();
  Service.Rules.Calls = AudienceService::Answer::Held;
  const Task<bool> starting = poll->StartAsync();
  WaitUntil([&] { return ada->CountHeard("StartActivity") > 0; });
  WaitFor(ada->SendAsync("addVote", 1));  // Quicker than the hub.
  Service.Rules.Calls = AudienceService::Answer::AtOnce;
  Service.ReleaseAnswers();
  EXPECT_TRUE(WaitFor(starting));
  EXPECT_EQ(ada->LastHeard("StartActivity"),
            ParseJson(QStringView(uR"({"activity":"Poll","args":{"question":"Tea?"}})")));

  WaitFor(eve->SendAsync("addVote", "rubbish"));
  WaitFor(eve->SendAsync("addVote", Json()));
  for (const char* text : {"", "{", "[]", R"({"data":1})", R"({"userId":"","data":1})"})
    Service.SendToBoard("addVote", {text});
  Service.SendToBoard("addVote", {});
  Service.SendToBoard("sessionUser", {7});
  Service.SendToBoard("sessionUsersChanged", {JsonObject{{"newUser", JsonObject{{"userName", "Nobody"}}}}});
  Service.SendToBoard("somethingNew", {1, 2});
  Service.SendToBoard("somethingLong", {QString(MaxRecordLength - 100, 'a')});
  WaitFor(eve->SendAsync("addVote", 2));
  WaitUntil([&] { return poll->Votes.size() == 2; });
  EXPECT_EQ(poll->Votes["Ada"], 1);
  EXPECT_EQ(poll->State(), ActivityState::Started);
  EXPECT_EQ(Session->State(), SessionState::Created);

  const auto late = Join("Late");
  WaitUntil([&] { return late->LastHeard("SessionInfo")["activity"] == Json("Poll"); });

  const auto next = MakePoll("next");
  EXPECT_TRUE(WaitFor(next->StartAsync()));
  EXPECT_EQ(poll->State(), ActivityState::Stopped);
  EXPECT_FALSE(WaitFor(Session->BroadcastAllAsync(*poll, "updateVoteChoices", 1)));
  EXPECT_EQ(ada->CountHeard("StopActivity"), 1);
  WaitFor(next->StopAsync());
  EXPECT_EQ(Session->CurrentActivity(), nullptr);
}

TEST_F(Meeting, WhatPeopleDoUntilTheyAreToldToStopCounts) {
  Start();
  const auto ada = Join("Ada"), late = Join("Late");
  const auto poll = MakePoll();
  ASSERT_TRUE(WaitFor(poll->StartAsync()));
  Service.Rules.Calls = AudienceService::Answer::Held;
  const Task<> stopping = poll->StopAsync();
  WaitFor(ada->SendAsync("addVote", 1));
  Service.Rules.Calls = AudienceService::Answer::AtOnce;
  Service.ReleaseAnswers();
  WaitFor(stopping);
  EXPECT_EQ(poll->Votes["Ada"], 1);
  WaitFor(late->SendAsync("addVote", 1));
  EXPECT_TRUE(WaitFor(MakePoll("next")->StartAsync()));
  EXPECT_EQ(poll->Votes.size(), 1u);
}

TEST_F(Meeting, WhatPeopleDoLongAfterAStopDoesNotCountWhereTheHubHearsOfItLate) {
  Start();
  const auto ada = Join("Ada");
  const auto poll = MakePoll();
  ASSERT_TRUE(WaitFor(poll->StartAsync()));
  Service.Rules.Calls = AudienceService::Answer::Held;
  const Task<> stopping = poll->StopAsync();
  Clock.Advance(2s);
  WaitFor(ada->SendAsync("addVote", 1));
  Service.ReleaseAnswers();
  WaitFor(stopping);
  EXPECT_TRUE(poll->Votes.empty());
}

TEST_F(Meeting, WhoeverIsHeardOfAfterTheyHaveLeftCanComeBack) {
  Start();
  auto ada = Join("Ada");
  const auto poll = MakePoll(), next = MakePoll("next");
  ASSERT_TRUE(WaitFor(poll->StartAsync()));
  WaitFor(ada->SendAsync("addVote", 1));
  WaitUntil([&] { return !poll->Votes.empty(); });
  ASSERT_TRUE(WaitFor(next->StartAsync()));
  ada.reset();
  AwaitPeople(0);
  Service.SendToBoard("addVote", {R"({"userId":"Ada","data":2})"});
  AwaitPeople(1);
  ada = Join("Ada");
  WaitUntil([&] { return ada->CountHeard("SessionInfo") > 0 || !ada->IsIn(); });
  EXPECT_TRUE(ada->IsIn());
}

TEST_F(Meeting, AStartThatTheHubDeniesCanBeTriedAgain) {
  Start();
  const auto poll = MakePoll();
  Service.Rules.Calls = AudienceService::Answer::No;
  EXPECT_FALSE(WaitFor(poll->StartAsync()));
  EXPECT_EQ(poll->State(), ActivityState::Created);
  EXPECT_EQ(Session->CurrentActivity(), nullptr);
  Service.Rules.Calls = AudienceService::Answer::AtOnce;
  EXPECT_TRUE(WaitFor(poll->StartAsync()));

  Service.Rules.Calls = AudienceService::Answer::Failure;
  EXPECT_FALSE(WaitFor(Session->BroadcastAllAsync(*poll, "updateVoteChoices", 1)));
  EXPECT_EQ(poll->State(), ActivityState::Error);
  EXPECT_EQ(Session->LastActivityException()->Type, Sdk::ActivityExceptionType::ServerError);
}

// Cuts.

TEST_F(Meeting, EverybodyIsBackAfterAShortCut) {
  const std::function<void()> cuts[] = {
      [&] { Service.CutBoard(); },
      [&] { Service.DismissBoard("", true); },
      [&] { Service.SendFrameToBoard(QString("no record") + RecordEnd); },
      [&] { Service.SendFrameToBoard(QString(MaxRecordLength + 1, 'a')); },
      [&] {
        Service.Rules.IsSilent = true;
        Pass(30s);
        Service.Rules.IsSilent = false;
      },
  };
  Service.Rules.SessionDuration = 10min;
  Service.Rules.TokenLife = 1min;
  Start();
  const auto ada = Join("Ada"), bo = Join("Bo");
  AwaitPeople(2);
  const auto person = Session->Users()[0];
  const QString link = Session->PublicUri();
  const auto poll = MakePoll();
  for (const auto& cut : cuts) {
    ASSERT_TRUE(WaitFor(poll->StartAsync()));
    cut();
    AwaitState(SessionState::Error);
    EXPECT_EQ(poll->State(), ActivityState::Error);
    EXPECT_THAT(Names(), IsEmpty());
    Clock.Advance(1s);
    AwaitState(SessionState::Created);
    AwaitPeople(2);
    EXPECT_EQ(poll->State(), ActivityState::Stopped);
    EXPECT_EQ(Session->PublicUri(), link);
    Pass(2min);  // The token expires, and the time of the session begins anew each time.
  }
  EXPECT_EQ(Session->State(), SessionState::Created);
  ASSERT_TRUE(WaitFor(poll->StartAsync()));
  WaitFor(ada->SendAsync("addVote", 5));
  WaitUntil([&] { return !poll->Votes.empty(); });
  EXPECT_TRUE(Session->Users().Contains(poll->Users()[0])) << "one person is one object";
}

TEST_F(Meeting, ALongCutIsToldAndLeavesTheLink) {
  Start();
  const auto ada = Join("Ada");
  const QString link = Session->PublicUri();
  Service.Rules.IsDown = true;
  Service.CutBoard();
  AwaitState(SessionState::Error);
  Clock.Advance(1s);
  WaitUntil([&] { return Log.Contains("Hub connection closed due to exception"); });
  EXPECT_EQ(Session->LastActivityException()->Type, Sdk::ActivityExceptionType::NoInternet);
  Pass(1min);

  Service.Rules.IsDown = false;
  EXPECT_EQ(Session->State(), SessionState::Error) << "it tries only once";
  Start();
  EXPECT_EQ(Session->PublicUri(), link);
  AwaitPeople(1);

  Service.DismissBoard("We close.", false);
  AwaitState(SessionState::Error);
  Pass(1min);
  EXPECT_EQ(Session->State(), SessionState::Error) << "the hub wants nobody back";
}

TEST_F(Meeting, ARefusedTokenLeavesTheSessionUntilItIsRefusedAgain) {
  Service.Rules.Refusal = "Too many sessions";
  WaitFor(Session->Start());
  EXPECT_EQ(Session->LastActivityException()->Type, Sdk::ActivityExceptionType::NegotiateError);
  EXPECT_THAT(MessageOf(Session->LastActivityException()->Exception).toStdString(), testing::HasSubstr("Too many"));
  Service.Rules.Refusal.clear();
  Service.Rules.TokenLife = 1min;
  Start();
  const QString link = Session->PublicUri();

  for (const bool isGone : {false, true}) {
    Service.CutBoard();
    AwaitState(SessionState::Error);
    Pass(2min);  // Its one attempt to come back is refused...
    Service.Rules.Refusal = "Unknown";
    WaitFor(Session->Start());  // ...or this one.
    EXPECT_EQ(Session->PublicUri(), link);
    if (isGone) WaitFor(Session->Start());
    Service.Rules.Refusal.clear();
    Start();
    EXPECT_EQ(Session->PublicUri() == link, !isGone);
  }
}

TEST_F(Meeting, TheHubsPatienceAndOursEnd) {
  Service.Rules.IsSilent = true;
  const Task<> starting = Session->Start();
  WaitUntil([&] { return !Service.Requests().empty() && Service.Requests().back().Url.path() == "/door/"; });
  Clock.Advance(PatienceWithService);
  WaitFor(starting);
  EXPECT_EQ(Session->LastActivityException()->Type, Sdk::ActivityExceptionType::NoInternet);

  Service.Rules.IsSilent = false;
  Start();
  const auto poll = MakePoll();
  Service.Rules.Calls = AudienceService::Answer::Held;
  const Task<bool> calling = poll->StartAsync();
  WaitUntil([&] { return Service.CountCalls("BroadcastDataAll") == 2; });
  Pass(PatienceWithService);
  EXPECT_FALSE(WaitFor(calling));
  EXPECT_EQ(poll->State(), ActivityState::Error);
  Service.ReleaseAnswers();
}

// Ends.

TEST_F(Meeting, ExpiryStopsThePollInSilenceAndMakesRoomForTheNextSession) {
  Service.Rules.SessionDuration = 5s;
  Start();
  const auto ada = Join("Ada");
  AwaitPeople(1);
  const auto poll = MakePoll();
  ASSERT_TRUE(WaitFor(poll->StartAsync()));
  Clock.Advance(5s);
  EXPECT_EQ(Session->State(), SessionState::Expired);
  EXPECT_EQ(poll->State(), ActivityState::Stopped);
  EXPECT_EQ(poll->Clearings, 1);
  EXPECT_EQ(Session->CurrentActivity(), nullptr);
  EXPECT_THAT(Names(), IsEmpty());
  WaitUntil([&] { return !Service.HasBoard(); });
  EXPECT_EQ(ada->CountHeard("StopActivity"), 0);

  Start();
  const auto again = Join("Ada");
  AwaitPeople(1);
  EXPECT_TRUE(WaitFor(poll->StartAsync()));
}

TEST_F(Meeting, ClosingAtAnyStepLeavesNothingBehind) {
  const auto hasAskedFor = [&](const char* path) {
    return !Service.Requests().empty() && Service.Requests().back().Url.path() == path;
  };
  const std::function<void()> steps[] = {
      [] {},
      [&] { WaitUntil([&] { return hasAskedFor("/api/v1/negotiate"); }); },
      [&] { WaitUntil([&] { return hasAskedFor("/door/negotiate"); }); },
      [&] { WaitUntil([&] { return hasAskedFor("/door/"); }); },
      [&] { AwaitState(SessionState::Created); },
      [&] {
        AwaitState(SessionState::Created);
        Service.Rules.Calls = AudienceService::Answer::Held;
        Safe::Forget("start", MakePoll()->StartAsync());
        WaitUntil([&] { return Service.CountCalls("BroadcastDataAll") > 1; });
      },
      [&] {
        AwaitState(SessionState::Created);
        Service.CutBoard();
        AwaitState(SessionState::Error);
      },
  };
  Service.Rules.SessionDuration = 1h;
  for (const auto& step : steps) {
    const auto session = std::make_shared<ActivitiesSession>("Brief", Framework::Theme(),
                                                             std::make_shared<Framework::HttpClientService>(),
                                                             [this] { return Service.Address(); });
    Session = session;
    const Task<> starting = session->Start();
    step();
    session->Close();
    int changes = 0;
    const auto listening = session->StateChanged.Subscribe([&] { ++changes; });
    WaitFor(starting);
    Service.ReleaseAnswers();
    WaitUntil([&] { return !Service.HasBoard() && Clock.PendingTimers() == 0; });
    Testing::Settle();
    EXPECT_EQ(changes, 0);
    EXPECT_EQ(session->State(), SessionState::None);
    Service.Rules.Calls = AudienceService::Answer::AtOnce;
  }
}

/// So many posted actions after the hub has let us in.
TEST_F(Meeting, ALineThatIsStoppedBeforeItsTimeGivesNothing) {
  for (int actions = 0; actions <= 10; ++actions) {
    const auto line = std::make_shared<HubLine>(std::make_shared<Framework::HttpClientService>());
    const Task<NegotiationResponse> starting = line->StartHubConnectionAsync(Service.Address(), "Brief");
    WaitUntil([&] { return !Service.Requests().empty() && Service.Requests().back().Url.path() == "/door/"; });
    WaitUntil([&, before = Clock.PendingTimers()] { return Clock.PendingTimers() > before; });  // Of the pings.
    std::optional<bool> wasDone;
    const std::function<void(int)> stopAfter = [&](int left) {
      if (left > 0) return PostHome([&, left] { stopAfter(left - 1); });
      wasDone = starting.IsDone();
      line->StopHubConnection();
    };
    stopAfter(actions);
    WaitUntil([&] { return wasDone.has_value(); });
    EXPECT_EQ(IsCancellation(WaitFor(FailureOf(starting))), !*wasDone) << actions;
    WaitUntil([&] { return !Service.HasBoard(); });
  }
}

// Files.

TEST_F(Meeting, FilesGoToTheServiceAndTheirKeysNowhereElse) {
  Start();
  Service.Rules.AddressLife = 1min;
  QImage image(40, 20, QImage::Format_RGB32);
  image.fill(Qt::red);
  const auto file = WaitFor(Session->UploadImageAsync(image, "Été \"1\".png", 10, true));
  ASSERT_TRUE(file && file->Success());
  const auto stored = Service.Files()[file->FileId()];
  EXPECT_EQ(QImage::fromData(stored.Content).size(), QSize(10, 5));
  EXPECT_EQ(stored.ContentType, "image/png; charset=utf8");
  EXPECT_EQ(stored.Disposition,
            "inline; filename*=UTF-8''%C3%89t%C3%A9%20%221%22.png; size=" + QByteArray::number(stored.Content.size()));

  const QString address = WaitFor(file->GetUriAsync());
  EXPECT_EQ(WaitFor(file->GetUriAsync()), address);
  const auto record = Session->SerializeFile(file);
  EXPECT_EQ(record.Uri, address);
  Pass(2min);
  EXPECT_TRUE(Session->SerializeFile(file).Uri.isEmpty());
  EXPECT_NE(WaitFor(Session->DeserializeFile(record)->GetUriAsync()), address);
  EXPECT_FALSE(Session->DeserializeFile({})->Success());

  Service.Rules.HasNoRoom = true;
  const auto homeless = WaitFor(Session->UploadImageAsync(image, {}, 10, false));
  EXPECT_FALSE(homeless->Success());
  Service.Rules.HasNoRoom = false;
  Service.Rules.AddressLife = -1s;
  const auto late = WaitFor(Session->UploadImageAsync(image, {}, 10, false));
  EXPECT_FALSE(late->Success());
  WaitFor(Session->DeleteFileAsync(file->FileId()));
  EXPECT_THAT(Service.Files(), IsEmpty());
  EXPECT_THROW(WaitFor(Session->DeleteFileAsync("nothing")), Exception);
  for (const char* secret : {"token", "secret", "key"})
    EXPECT_FALSE(Log.Contains(secret)) << Log.Lines().filter(secret).join('\n').toStdString();
}

}  // namespace
}  // namespace Ivra::Core::Activities
