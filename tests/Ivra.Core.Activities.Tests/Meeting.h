#pragma once
#include <gmock/gmock.h>

#include "Ivra.Core.Activities/Session/ActivitiesSession.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Support/Audience/Phone.h"
#include "Support/LogRecorder.h"
#include "Support/ManualClock.h"
#include "Support/Waiting.h"

namespace Ivra::Core::Activities {

using Sdk::ActivityState, Sdk::SessionState;
using Testing::AudienceService, Testing::Phone, Testing::WaitFor, Testing::WaitUntil;

/// Counts what each person says.
class Poll final : public Sdk::ActivityBase {
 public:
  using ActivityBase::ActivityBase;

  QString Name() const override { return "Poll"; }
  void MapEvents() override {
    Session()->On<int>("addVote", [this](const Sdk::HubMessage<int>& vote) {
      Votes[vote.UserId] = vote.Data;
      AddOrRetrieveUser(vote.UserId);
    });
  }
  void Clear() override { ++Clearings; }
  Json Data() const override { return JsonObject{{"question", "Tea?"}}; }

  std::map<QString, int> Votes;
  int Clearings = 0;
};

/// A session and the service that it speaks with. Time passes only when a test says so.
class Meeting : public testing::Test {
 protected:
  ~Meeting() override { Session->Close(); }

  void Start() {
    WaitFor(Session->Start());
    ASSERT_EQ(Session->State(), SessionState::Created);
  }
  /// Time passes, and all lines live.
  void Pass(Milliseconds time) {
    for (; time > 0ms; time -= 10s) {
      Clock.Advance(std::min<Milliseconds>(time, 10s));
      Service.PingAll();
      WaitUntil([&] { return Service.IsPingHeard(); });
    }
  }
  std::unique_ptr<Phone> Join(const QString& name, const QString& id = {}) {
    auto phone = std::make_unique<Phone>(Service, name, id);
    WaitFor(phone->JoinAsync());
    return phone;
  }
  QStringList Names() const {
    QStringList names;
    for (const auto& user : Session->Users()) names << user->Name();
    return names;
  }
  void AwaitPeople(qsizetype count) {
    WaitUntil([&] { return Session->Users().Count() == count; });
  }
  void AwaitState(SessionState state) {
    WaitUntil([&] { return Session->State() == state; });
  }
  std::shared_ptr<Poll> MakePoll(const QString& id = "poll") {
    return Session->GetOrCreateActivity<Poll>(id, true, false);
  }

  Testing::LogRecorder Log;
  Testing::ManualClock Clock;
  AudienceService Service;
  std::shared_ptr<ActivitiesSession> Session = std::make_shared<ActivitiesSession>(
      "Spring show", Framework::Theme(), std::make_shared<Framework::HttpClientService>(),
      [this] { return Service.Address(); });
};

}  // namespace Ivra::Core::Activities
