/*
 * Measures how an open dashboard copes when hundreds of people join a session at once, or come
 * back after a cut. Hall opens the project with the activities panel showing and starts the
 * session; its Host plays the crowd on command. Await times a command until the session lists the
 * expected number of people and the next frame has come.
 */
#include <malloc.h>

#include "FrameWatch.h"
#include "Ivra.CorePlugin/PluginRegistar.h"
#include "Ivra.Sdk/Activities/IActivitiesService.h"
#include "Support/App/PresentedProject.h"
#include "Support/Audience/AudienceHost.h"
#include "Support/Audience/AudiencePlugin.h"
#include "Support/Memory.h"
#include "Support/Promise.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

/// The project page with its dashboard open, and a session that nobody has joined yet.
struct Hall : Testing::PresentedProject {
  Hall() : PresentedProject({.Size = {1920, 1080}}) {
    Resolve<PluginService>()->RegisterPlugins<CorePlugin::PluginRegistar>("Core");
    // Host is a member and so exists before this body runs; the plug-in needs its address.
    Resolve<Sdk::ICoreActivitiesService>()->RegisterPlugin(std::make_shared<Testing::AudiencePlugin>(Host.Address));
    UI::SideBarViewModel& bar = *Open().LeftBar();
    bar.ToggleOpen();
    bar.PinMenuCommand()->Execute();
    bar.ShowPanel(UI::SideBarViewModel::Panel::Activities);
    Session = Resolve<Sdk::IActivitiesService>()->Session();
    WaitFor(Session->Start());
    IdleFor(1s);
  }

  /// In seconds, until everybody is listed and welcomed.
  double Await(const QByteArray& command, qint64 people) {
    const auto start = Stopwatch::now();
    Host.Do(command);
    while (Session->Users().Count() != people) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    // The list is complete by now, but the time should include showing it.
    WaitFor(Shell().NextFrameAsync());
    return std::chrono::duration<double>(Stopwatch::now() - start).count();
  }

  Testing::AudienceHost Host;
  std::shared_ptr<Sdk::IActivitySession> Session;
};

double usedMegabytes() {
  // Hands freed heap memory back to the system; otherwise it would still count as resident.
  malloc_trim(0);
  return Testing::ResidentMegabytes();
}

void Join(benchmark::State& state) {
  Hall hall;
  hall.Await("join 10", 10);  // The first rows load their fonts.
  hall.Await("leave", 0);
  const double before = usedMegabytes();
  // A reference to the counter itself, which keeps the highest growth of the three iterations.
  double& added = state.counters["added"] = 0;
  while (state.KeepRunning()) {
    state.SetIterationTime(hall.Await("join " + QByteArray::number(state.range()), state.range()));
    // Read before the people leave, while their rows still exist.
    added = std::max(added, usedMegabytes() - before);
    hall.Await("leave", 0);
  }
}

/// Beside the second that the board waits before it comes back, to the time of the first joining.
void ComeBack(benchmark::State& state) {
  Hall hall;
  const double joining = hall.Await("join " + QByteArray::number(state.range()), state.range());
  while (state.KeepRunning()) {
    const double back = hall.Await("cut", state.range());
    state.SetIterationTime(back);
    // If joining took 2 s and coming back 3.4 s, this is (3.4 − 1) / 2 = 1.2.
    state.counters["ratio"] = (back - 1) / joining;
  }
}

BENCHMARK(Join)->Arg(50)->Arg(500)->UseManualTime()->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK(ComeBack)->Arg(500)->UseManualTime()->Iterations(3)->Unit(benchmark::kMillisecond);

// Ten times the people may take twelve times as long; work that grew with the square would take
// about a hundred times.
const Promise joining("500 people join at once, to 50", Ratio("Join/500", "Join/50"), AtMost(12));
// About 40 kB for each person.
const Promise memory("what 500 people add", Counter("Join/500", "added", "MB"), AtMost(20));
const Promise back("500 people come back after a cut, beside 1 s, to their joining",
                   Counter("ComeBack/500", "ratio", ""), AtMost(1.5));

}  // namespace
}  // namespace Ivra::Benchmarking
