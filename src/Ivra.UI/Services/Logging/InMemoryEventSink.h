#pragma once
#include <deque>
#include <mutex>

#include "Ivra.Framework/Core/Collections/ObservableCollection.h"
#include "Ivra.UI/Services/Logging/LogEntry.h"

namespace Ivra::UI {

/// The latest entries of the log. Any thread adds to it; the home thread sees them in its next turn, all at once.
class InMemoryEventSink : public std::enable_shared_from_this<InMemoryEventSink> {
 public:
  static constexpr qsizetype Capacity = 150;

  void Emit(LogEntry entry);

  /// Oldest first.
  const ObservableCollection<LogEntry>& Entries() const { return _entries; }

 private:
  void takeArrivals();

  std::mutex _guard;
  std::deque<LogEntry> _arrivals;
  ObservableCollection<LogEntry> _entries;
};

}  // namespace Ivra::UI
