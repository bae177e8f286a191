// The stand-in for the audience service and its crowd in a process of their own, for benchmarks. It prints its address,
// takes commands from its input, and prints "done" after each, with the time at which the crowd last acted.
//   join N     so many people come at once, and are welcomed
//   leave      everybody goes
//   cut        the board's line breaks; done when it has greeted everybody again
//   act N MS   the crowd takes part in what runs, N times within so many milliseconds
//   turn N     whoever presents turns to page N, and at once to the next
//   flood N    somebody in the crowd sends so many events
#include <QCoreApplication>
#include <QSocketNotifier>
#include <cstdio>
#include <iostream>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Support/Audience/Crowd.h"

using namespace Ivra;
using namespace Ivra::Testing;

namespace {

Task<> run(AudienceService& service, Crowd& crowd, QString command, int count, int time) {
  if (command == "join") co_await crowd.JoinAsync(count);
  if (command == "leave") crowd.Leave();
  if (command == "turn") co_await crowd.TurnAsync(count);
  if (command == "act") co_await crowd.ActAsync(count, Milliseconds(time));
  if (command == "cut") {
    const size_t before = crowd.Welcomes();
    service.CutBoard();
    while (crowd.Welcomes() == before) co_await Delay(1ms);
  }
  if (command == "flood") {
    std::vector<Task<Json>> sending;
    for (int i = 0; i < count; ++i) sending.push_back(crowd.Phones().front()->SendAsync("addVote", i));
    co_await WhenAll(std::move(sending));
  }
  std::printf("done %lld\n", static_cast<long long>(crowd.LastAct().time_since_epoch().count()));
  std::fflush(stdout);
}

}  // namespace

int main(int argc, char** argv) {
  QCoreApplication application(argc, argv);
  AudienceService service;
  Crowd crowd(service);
  std::puts(qPrintable(service.Address().toString()));
  std::fflush(stdout);
  QSocketNotifier input(fileno(stdin), QSocketNotifier::Read);
  QObject::connect(&input, &QSocketNotifier::activated, [&] {
    std::string line;
    if (!std::getline(std::cin, line)) return QCoreApplication::quit();
    const QStringList words = QString::fromStdString(line).split(' ');
    Safe::Forget(words[0], run(service, crowd, words[0], words.value(1).toInt(), words.value(2).toInt()));
  });
  return QCoreApplication::exec();
}
