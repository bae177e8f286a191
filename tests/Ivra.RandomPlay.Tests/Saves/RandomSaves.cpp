// Three people work at random on the projects of one share, each on a computer of their own:
//   build/tests/bin/RandomSaves [ROUNDS] [SEED]        tells all of it where that is one round
// Where somebody loses what they had saved, or had on their board when the program ended, it tells the shortest way
// there that it finds, and fails. Each round has a seed of its own, which repeats it.
#include <QCoreApplication>

#include "Round.h"
#include "Support/LogRecorder.h"

// No round can cut the power, and waiting for the disk would be most of its time.
extern "C" int fsync(int) { return 0; }
extern "C" int fdatasync(int) { return 0; }

namespace Ivra::Testing {
namespace {

std::vector<Step> draw(unsigned seed) {
  static const std::vector<std::pair<Step::Kind, int>> weights{{Step::Start, 10},
                                                               {Step::OpenNew, 2},
                                                               {Step::OpenListed, 8},
                                                               {Step::OpenFile, 5},
                                                               {Step::OpenLink, 3},
                                                               {Step::RenameListed, 1},
                                                               {Step::DeleteListed, 1},
                                                               {Step::Write, 12},
                                                               {Step::Change, 5},
                                                               {Step::ShowPicture, 4},
                                                               {Step::Save, 14},
                                                               {Step::Close, 6},
                                                               {Step::Rest, 4},
                                                               {Step::KillWhileSaving, 2},
                                                               {Step::WorkWhileSaving, 4},
                                                               {Step::KillWhileStarting, 2},
                                                               {Step::KillWhileOpening, 1},
                                                               {Step::KillWhileClosing, 2},
                                                               {Step::SaveOnFullDisk, 1},
                                                               {Step::KillWhileResting, 1},
                                                               {Step::LogOut, 2},
                                                               {Step::Kill, 2},
                                                               {Step::CopyFile, 2},
                                                               {Step::CopyFolder, 1},
                                                               {Step::RenameFile, 1},
                                                               {Step::RenameFolder, 1},
                                                               {Step::Sync, 4},
                                                               {Step::SyncInPart, 3},
                                                               {Step::PlugOrUnplug, 1}};
  // Some rounds are full of kills, others of copies: each sort of fault needs room to unfold.
  std::mt19937 chance(seed);
  std::vector<Step::Kind> kinds;
  for (const auto& [kind, weight] : weights) kinds.insert(kinds.end(), 1 + weight * (chance() % 3) * 2, kind);
  std::vector<Step> steps;
  for (int i = 0; i < 120; ++i) {
    Step::Kind what = kinds[chance() % kinds.size()];
    const auto who = static_cast<unsigned>(chance());
    if (const size_t way = (who >> 8) % 15; what == Step::Save && way < 3)
      what = std::array{Step::SaveAs, Step::RenameBoard, Step::Refresh}[way];
    steps.push_back({what, who, static_cast<unsigned>(chance())});
  }
  return steps;
}

struct Outcome {
  QString Loss;
  std::set<QString> Mistakes;
  QStringList Story;
  size_t Length = 0;
};

/// Up to the first loss.
Outcome play(const std::vector<Step>& steps) {
  const LogRecorder silent;
  Round round(3);
  QString loss;
  size_t length = 0;
  while (loss.isEmpty() && length < steps.size()) loss = round.Play(steps[length++]);
  return {loss, round.Mistakes(), round.Story(), length};
}

/// Leaves out all that is not needed for `isWanted`.
Outcome shorten(std::vector<Step> steps, const std::function<bool(const Outcome&)>& isWanted) {
  Outcome outcome = play(steps);
  steps.resize(outcome.Length);
  for (size_t part = steps.size() / 2; part > 0; part /= 2) {
    for (size_t first = 0; first + part <= steps.size();) {
      std::vector<Step> fewer = steps;
      fewer.erase(fewer.begin() + static_cast<ptrdiff_t>(first), fewer.begin() + static_cast<ptrdiff_t>(first + part));
      Outcome again = play(fewer);
      if (!isWanted(again)) {
        first += part;
        continue;
      }
      outcome = std::move(again);
      steps = std::move(fewer);
      steps.resize(outcome.Length);
    }
  }
  return outcome;
}

void print(unsigned seed, const Outcome& outcome, const QString& fault) {
  std::printf("Seed %u\n%s\n%s\n\n", seed, qPrintable(outcome.Story.join('\n')), qPrintable(fault));
  std::fflush(stdout);
}

int run(int rounds, unsigned first) {
  std::map<QString, unsigned> mistakes;
  for (unsigned seed = first; seed < first + static_cast<unsigned>(rounds); ++seed) {
    const std::vector<Step> steps = draw(seed);
    const Outcome outcome = play(steps);
    if (rounds == 1) print(seed, outcome, outcome.Loss);
    for (const QString& each : outcome.Mistakes) mistakes.try_emplace(each, seed);
    if (outcome.Loss.isEmpty()) continue;
    const Outcome shortest = shorten(steps, [](const Outcome& each) { return !each.Loss.isEmpty(); });
    print(seed, shortest, shortest.Loss);
    return EXIT_FAILURE;
  }
  for (const auto& [mistake, seed] : mistakes)
    print(seed, shorten(draw(seed), [&](const Outcome& each) { return each.Mistakes.contains(mistake); }), mistake);
  if (mistakes.empty()) std::printf("%d rounds from seed %u: nobody has lost anything.\n", rounds, first);
  return mistakes.empty() ? EXIT_SUCCESS : EXIT_FAILURE;
}

}  // namespace
}  // namespace Ivra::Testing

int main(int argc, char** argv) {
  const QCoreApplication application(argc, argv);
  for (const char* name : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME", "XDG_CACHE_HOME"}) qunsetenv(name);
  const QStringList given = application.arguments();
  const unsigned seed = given.value(2, QString::number(std::random_device()())).toUInt();
  return Ivra::Testing::run(given.value(1, "1000").toInt(), seed);
}
