/*
 * Collects log entries from any thread under a lock and moves them to the observable list on the
 * home thread.
 */
#include "Ivra.UI/Services/Logging/InMemoryEventSink.h"

#include "Ivra.Framework/Core/Async/HomeThread.h"

namespace Ivra::UI {
namespace {

/// Logging a listener's failure would call that listener again, without end.
void silently(const auto& change) {
  try {
    change();
  } catch (...) {
  }
}

}  // namespace

void InMemoryEventSink::Emit(LogEntry entry) {
  const std::scoped_lock lock(_guard);
  // The first arrival posts the turn; later ones join it.
  if (_arrivals.empty()) {
    PostHome([weak = weak_from_this()] {
      if (const auto self = weak.lock()) self->takeArrivals();
    });
  }
  _arrivals.push_back(std::move(entry));
  if (std::ssize(_arrivals) > Capacity) _arrivals.pop_front();
}

void InMemoryEventSink::takeArrivals() {
  std::unique_lock lock(_guard);
  std::deque<LogEntry> arrivals = std::exchange(_arrivals, {});
  // Listeners may log, and Emit would then wait for a lock held by its own thread.
  lock.unlock();
  for (LogEntry& entry : arrivals) {
    silently([&] { _entries.Add(std::move(entry)); });
    if (_entries.Count() > Capacity) silently([&] { _entries.RemoveAt(0); });
  }
}

}  // namespace Ivra::UI
