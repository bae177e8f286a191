/*
 * Turns signals into a call from the event loop: the handler writes a byte into one end of a
 * socket pair, and a notifier at the other end wakes the loop.
 */
#include "Ivra.Platform/Processes/EndRequests.h"

#include <sys/socket.h>
#include <unistd.h>

#include <QSocketNotifier>
#include <array>
#include <csignal>

namespace Ivra::Platform {
namespace {

constexpr std::array Signals{SIGTERM, SIGHUP, SIGINT};

// A handler may do next to nothing, but write.
int ends[2] = {-1, -1};

void onSignal(int) {
  const char any = 0;
  [[maybe_unused]] const ssize_t written = write(ends[1], &any, 1);
}

}  // namespace

struct EndRequests::Listener {
  explicit Listener(std::function<void()> onAsked) : Notifier(ends[0], QSocketNotifier::Read) {
    QObject::connect(&Notifier, &QSocketNotifier::activated, &Notifier, [this, onAsked = std::move(onAsked)] {
      // Nobody reads the byte, so the notifier would fire without end if it stayed on.
      Notifier.setEnabled(false);
      onAsked();
    });
  }
  QSocketNotifier Notifier;
};

EndRequests::EndRequests(std::function<void()> onAsked) : _listener(nullptr) {
  if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0) return;  // They end the program, as they used to.
  _listener = new Listener(std::move(onAsked));
  struct sigaction action{};
  action.sa_handler = onSignal;
  // SA_RESETHAND restores the default at a signal's first arrival, so a second SIGTERM ends the
  // program even if its event loop hangs.
  action.sa_flags = SA_RESTART | SA_RESETHAND;
  for (const int signal : Signals) sigaction(signal, &action, nullptr);
}

EndRequests::~EndRequests() {
  // The handlers go first, as they write to a descriptor that is closed below.
  for (const int signal : Signals) std::signal(signal, SIG_DFL);
  delete _listener;
  for (int& end : ends)
    if (end >= 0) close(std::exchange(end, -1));
}

}  // namespace Ivra::Platform
