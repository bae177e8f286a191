/*
 * Measures how a board keeps up with an audience of 500 that votes, writes notes and turns pages.
 * Each benchmark sets up its own `Hall`, which starts the application against a local audience
 * host, and then steers that audience with short text commands while it draws frames or counts
 * processor time. The results go into the benchmark's time and counters. The promises at the end
 * pick them up by benchmark and counter name, so those strings have to change together.
 */
#include <malloc.h>
#include <QPainter>

#include "FrameWatch.h"
#include "Ivra.ActivitiesPlugin/Notes/NotesActivity.h"
#include "Ivra.ActivitiesPlugin/Notes/NotesActivityPlugin.h"
#include "Ivra.ActivitiesPlugin/PluginRegistar.h"
#include "Ivra.ActivitiesPlugin/Presenter/PresentersActivity.h"
#include "Ivra.ActivitiesPlugin/Votes/VotesActivity.h"
#include "Ivra.ActivitiesPlugin/Votes/VotesActivityPlugin.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/UI/Lists/ViewModelListModel.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.Sdk/Activities/IActivitiesService.h"
#include "Ivra.UI/Items/Blanksheet/BlanksheetPlugin.h"
#include "Ivra.UI/Items/PluginRegistar.h"
#include "Support/App/PresentedProject.h"
#include "Support/Audience/AudienceHost.h"
#include "Support/Memory.h"
#include "Support/Promise.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

using namespace ActivitiesPlugin;

constexpr int People = 500;
constexpr int NoteCount = 5000;

/// The service, and the setting that names it, before the program starts.
struct Service {
  Service() {
    Disk::CreateFolder(ApplicationData::LocalCacheFolder());
    // `Host` is a member, so it exists before this body runs, and its address is known by the time
    // the settings are written.
    Disk::WriteSafely(ApplicationData::LocalCacheFolder() / "settings.json",
                      R"({"activities": {"serviceUrl": ")" + Host.Address.toEncoded() + "\"}}");
  }
  Testing::AudienceHost Host;
};

/// A board with one activity that runs, before 500 people.
struct Hall : Service, Testing::PresentedProject {
  // `Service` is the first base and so is constructed first: the settings file is in place when
  // `PresentedProject` starts the application. The plugins are registered before the board opens,
  // and the session has started before the audience is told to join.
  Hall() : PresentedProject({.Size = {1920, 1080}}) {
    Resolve<PluginService>()->RegisterPlugins<UI::Items::PluginRegistar>("Built-in items");
    Resolve<PluginService>()->RegisterPlugins<ActivitiesPlugin::PluginRegistar>("Activities");
    Open();
    Session = Resolve<Sdk::IActivitiesService>()->Session();
    WaitFor(Session->Start());
    Host.Do("join " + QByteArray::number(People));
  }

  template <class Extension>
  IWorkspaceItemInstance& Put(const QString& id, const UI::Placement& place) {
    // The centre becomes a share of the 1920 x 1080 screen, while the size stays in pixels and the
    // last value is the width as a share of 1920. A sheet of 900 x 600 around (1300, 400) gives
    // 0.677, 0.370, 900, 600, 0, 0.469.
    const QString position =
        Sdk::BoardTransform{
            place.Center.x() / 1920,  place.Center.y() / 1080, place.Size.width(), place.Size.height(), 0,
            place.Size.width() / 1920}
            .Serialize();
    const auto shown = Project.App().ShowNewItemInstance(Project->GetOrCreatePluginItem<Extension>(id), {},
                                                         {{"board", JsonObject{{"position", position}}}});
    // Callers use the item at once, so it has to be prepared before its instance is handed out.
    WaitFor(shown->PrepareAsync());
    return ItemOf(*shown).Instance();
  }
  template <class Activity>
  std::shared_ptr<Activity> Run(const IWorkspaceItemInstance& board) {
    // Starts the activity by its button, as a presenter would. The tap does not wait for the
    // start, so the loop below turns events until the session reports a current activity that has
    // started. The cast at the end gives null if that one is of another type.
    const auto activity = Session->GetOrCreateActivity<Activity>(board.Id(), true, false);
    Tap(Res::Get("Activity.Start"));
    while (!Session->CurrentActivity() || Session->CurrentActivity()->State() != Sdk::ActivityState::Started)
      IdleFor(10ms);
    return std::dynamic_pointer_cast<Activity>(Session->CurrentActivity());
  }

  std::shared_ptr<Sdk::IActivitySession> Session;
};

// Processor time of the calling thread alone, so waiting and the work of other threads cost
// nothing. 1 s and 500,000,000 ns give 1500.
double homeMilliseconds() {
  timespec used{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &used);
  return double(used.tv_sec) * 1e3 + double(used.tv_nsec) / 1e6;
}

/// Medians of frames in which a finger drags a sheet, while everybody votes and changes their mind.
void Vote(benchmark::State& state) {
  Hall hall;
  std::vector<IWorkspaceItemInstance*> sheets;
  // One sheet for each choice, in a row along the bottom. They are 80 wide and 90 apart, so none
  // overlap: with 20 of them the last is centred at 1810, still on the screen.
  for (int i = 0; i < int(VotesActivity::MostChoices); ++i)
    sheets.push_back(&hall.Put<UI::Items::BlanksheetExtension>(UI::Items::BlanksheetPlugin::Horizontal.ExtensionId,
                                                               {{100.0 + 90 * i, 950}, {80, 54}}));
  IWorkspaceItemInstance& board = hall.Put<VotesActivityExtension>("votesBoard", {{1300, 400}, {900, 600}});
  const auto vote = hall.Run<VotesActivity>(board);
  for (auto* sheet : sheets) vote->AddVoteChoice(sheet->Instance());
  while (std::ranges::any_of(vote->Choices(), [](const auto& choice) { return choice->File() == nullptr; }))
    IdleFor(50ms);
  // The choices have their files now; the rest of the setup gets a second to settle before frames
  // are timed.
  IdleFor(1s);

  // When the last frame was drawn that did not show all votes.
  FrameWatch watch(hall.Window());
  // Stays at the clock's epoch if no frame was ever behind. The later of this and the last arrival
  // is then the arrival.
  Stopwatch::time_point behind;
  // Compares the number on each tile with the voters of the choice at the same index, so it relies
  // on both lists having the same order.
  const auto showsAll = [&] {
    const auto& tiles = *board.ExtensionView()->property("choices").value<Framework::UI::ViewModelListModel*>();
    for (int i = 0; i < tiles.Count(); ++i)
      if (tiles.Get(i)->property("votesCount").toInt() != std::ssize(vote->Choices()[i]->Voters())) return false;
    return true;
  };
  // Drags the first sheet for five seconds from its place at (100, 950) towards (600, 350), and
  // returns the median frame in seconds. Position follows time and not the number of frames: after
  // 2.5 s the finger is at (350, 650), however slow the drawing was.
  const auto drag = [&] {
    std::vector<double> frames;
    hall.Press(0, {100, 950});
    for (const auto start = Stopwatch::now(); Stopwatch::now() - start < 5s;) {
      const double share = std::chrono::duration<double>(Stopwatch::now() - start).count() / 5;
      // Asked before the frame is drawn, since votes that the tiles lack now may be missing from
      // this frame too. The time is taken after drawing, when that frame is on the screen.
      const bool isUpToDate = showsAll();
      frames.push_back(watch.Draw([&] { hall.Move(0, {100 + 500 * share, 950 - 600 * share}); }).Whole);
      if (!isUpToDate) behind = Stopwatch::now();
      // `Draw` may return without turning the event loop, so this is where arriving votes get
      // their turn. Neither this nor the sleep is part of the frame's time.
      QCoreApplication::processEvents();
      QThread::msleep(4);
    }
    // Brings the sheet back to where it was, because the next drag presses at the same point.
    hall.Slide({{0, {100, 950}}});
    hall.Pause(1s);
    hall.Lift(0);
    IdleFor(500ms);
    return Median(frames);
  };
  for (auto _ : state) {
    // The same drag without any votes is the yardstick, so it has to come before the audience
    // starts.
    const double silent = drag();
    int arrived = 0;
    Stopwatch::time_point lastArrival;
    hall.Session->On<HubVote>("addVote", [&](const auto&) { ++arrived, lastArrival = Stopwatch::now(); });
    // Each of the 500 votes twice, 1,000 votes in all. The command runs alongside the drag and
    // yields the time of the last vote.
    const auto voting = hall.Host.StartAsync("act " + QByteArray::number(2 * People) + " 4500");
    const double busy = drag();
    const Stopwatch::time_point lastVote = WaitFor(voting);
    // Lost votes would make the board look faster than it is, so they fail the run.
    if (arrived != 2 * People) state.SkipWithError("The board has missed votes.");
    state.SetIterationTime(busy);
    state.counters["ratio"] = busy / silent;
    // One frame after the last that was behind.
    const auto shown = std::max(behind, lastArrival) +
                       std::chrono::duration_cast<Stopwatch::duration>(std::chrono::duration<double>(busy));
    // If the last vote arrives after 20 ms, the last frame that lagged ends at 30 ms and a median
    // frame takes 16 ms, the delay is 46 ms.
    state.counters["delay"] = std::chrono::duration<double, std::milli>(shown - lastVote).count();
  }
}

void Write(benchmark::State& state) {
  Hall hall;
  const auto notes = hall.Run<NotesActivity>(hall.Put<NotesActivityExtension>("ideaBoard", {{900, 450}, {900, 600}}));
  const auto write = [&](int count) {
    // Counted from what the board holds now, so the three calls can follow one another.
    const qsizetype wanted = notes->Count() + count;
    // Because this is processor time, the long idle below adds only the work done in it, not its
    // length.
    const double before = homeMilliseconds();
    hall.Host.Do("act " + QByteArray::number(count) + " 0");
    while (notes->Count() < wanted) IdleFor(1ms);
    IdleFor(1500ms);  // All is stored, too.
    return homeMilliseconds() - before;
  };
  // Hands free heap pages back to the system, here and before the second reading, so that the
  // difference shows what the notes keep and not what malloc has set aside.
  malloc_trim(0);
  const double memory = Testing::ResidentMegabytes();
  for (auto _ : state) {
    const double first = write(100);
    // Fills up between the two samples: 100 + 4,800 + 100 makes 5,000. Its own cost is not used.
    write(NoteCount - 200);
    const double last = write(100);
    // The benchmark library expects seconds.
    state.SetIterationTime(last / 1000);
    state.counters["ratio"] = last / first;
  }
  malloc_trim(0);
  state.counters["added"] = Testing::ResidentMegabytes() - memory;
}

/// In frames: from the arrival of a phone's message until its page has been drawn, beyond those of a turn by hand. The
/// page before is still being drawn for the phone.
void Turn(benchmark::State& state) {
  Hall hall;
  IWorkspaceItemInstance& sheet = hall.Put<UI::Items::BlanksheetExtension>(
      UI::Items::BlanksheetPlugin::Horizontal.ExtensionId, {{900, 450}, {900, 600}});
  // Enough for 40 turns: the last one asks for page 81 and ends on 82.
  sheet.Data().SetValue("pageCount", 100);
  const auto activity = hall.Session->GetOrCreateActivity<PresentersActivity>(sheet.Id(), true, false);
  WaitFor(activity->StartPresenterAsync(hall.Session->Users()[0], hall.Project->Workspace()[0]));
  FrameWatch watch(hall.Window());
  // The update makes sure that there is a frame to draw even if nothing on the sheet has changed.
  const auto frame = [&] { watch.Draw([&] { hall.Window().update(); }); };
  int arrived = 0;
  hall.Session->On<PresenterPageDataArgs>("pageChanged", [&](const auto&) { arrived = watch.Count; });

  int page = 1;
  // The worst turn counts, not the median. Starting at 0, it ignores turns in which the phone was
  // quicker than the hand.
  double most = 0;
  for (auto _ : state) {
    page += 2;
    const auto turning = hall.Host.StartAsync("turn " + QByteArray::number(page));
    // The number sent is one below the id of the page that appears: "turn 3" leads to page "4".
    // The page is checked after each frame, so the frame that follows the change is still counted.
    while (sheet.CurrentPageId() != QString::number(page + 1)) {
      QCoreApplication::processEvents();
      frame();
    }
    const int byPhone = watch.Count - arrived;
    WaitFor(turning);

    const int before = watch.Count;
    // Back by one page, by hand, as the comparison. If the phone's page took two frames from its
    // arrival and this takes one, the turn counts as 1.
    sheet.ChangeCurrentPage(QString::number(page));
    frame();
    most = std::max<double>(most, byPhone - (watch.Count - before));
  }
  state.counters["frames"] = most;
}

BENCHMARK(Turn)->Iterations(40)->Unit(benchmark::kMillisecond);
// `Vote` and `Write` run once, since votes and notes pile up: a second pass of `Write` would begin
// with 5,000 notes.
BENCHMARK(Vote)->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(Write)->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);

const Promise frames("a dragged item's frame while 500 people vote among 20 choices, to a silent audience",
                     Counter("Vote", "ratio", ""), AtMost(1.5));
const Promise delay("until the last of 1,000 votes shows", Counter("Vote", "delay", "ms"), AtMost(100));
const Promise notes("the last 100 of 5,000 notes, to the first 100", Counter("Write", "ratio", ""), AtMost(2));
const Promise turn("how many frames a phone's page turn comes after one by hand", Counter("Turn", "frames", ""),
                   AtMost(1));
const Promise memory("what 5,000 notes of 500 people add", Counter("Write", "added", "MB"), AtMost(40));

}  // namespace
}  // namespace Ivra::Benchmarking
