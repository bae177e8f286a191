/*
 * Sends 50,000 votes from a simulated phone to a session and measures how long the home thread is
 * held at most meanwhile. The host receives text commands, the session passes the votes on to the
 * Poll activity, and Poll counts them. A round ends once Poll has counted them all, and the
 * promise allows a hold of 16 ms.
 */
#include "Ivra.Core.Activities/Session/ActivitiesSession.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Support/Audience/AudienceHost.h"
#include "Support/HomeThreadWatch.h"
#include "Support/Promise.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

constexpr int EventCount = 50'000;

struct Poll final : Sdk::ActivityBase {
  using ActivityBase::ActivityBase;
  QString Name() const override { return "Poll"; }
  void MapEvents() override {
    // Counts a vote only if its value is the next expected one: after 0, 1 and 2 the count is 3,
    // and a 4 would not raise it. Reaching the full count therefore proves that none was lost or
    // swapped.
    Session()->On<int>("addVote", [this](const Sdk::HubMessage<int>& vote) { InOrder += vote.Data == InOrder; });
  }
  int InOrder = 0;
};

/// One phone sends as fast as it can, to a session without a window.
void Flood(benchmark::State& state) {
  Testing::AudienceHost host;
  const auto session = std::make_shared<Core::Activities::ActivitiesSession>(
      "Flood", Framework::Theme(), std::make_shared<Framework::HttpClientService>(), [&] { return host.Address; });
  WaitFor(session->Start());
  host.Do("join 1");
  const auto poll = session->GetOrCreateActivity<Poll>("poll", true, false);
  for (auto _ : state) {
    if (!WaitFor(poll->StartAsync())) state.SkipWithError("The poll does not start.");
    // The votes of each flood are compared from 0 on, so the count must go back before the flood
    // is sent.
    poll->InOrder = 0;
    const HomeThreadWatch watch;
    host.Do("flood " + QByteArray::number(EventCount));
    while (poll->InOrder < EventCount) WaitFor(Delay(5ms));
    // Keeps the worst of all rounds, not the last one.
    state.counters["held"] = std::max<double>(state.counters["held"], watch.LongestHoldInMs());
  }
  session->Close();
}

BENCHMARK(Flood)->Iterations(3)->Unit(benchmark::kMillisecond);

const Promise held("the home thread's longest hold while a phone sends 50,000 events", Counter("Flood", "held", "ms"),
                   AtMost(16));

}  // namespace
}  // namespace Ivra::Benchmarking
