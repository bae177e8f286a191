#pragma once
#include <map>
#include <memory>

#include "Ivra.Framework/Core/Clock.h"

namespace Ivra::Testing {

/// The current clock for as long as it lives. Time passes only in `Advance`.
class ManualClock final : public Clock {
 public:
  explicit ManualClock(QDateTime start = QDateTime({2024, 5, 17}, {10, 30}));
  ~ManualClock() override;

  /// Fires what becomes due, in order, and lets all that follows from each settle before the next.
  void Advance(Milliseconds time);

  size_t PendingTimers() const { return _alarms->size(); }

  QDateTime Now() const override { return _start.addMSecs(_elapsed.count()); }
  Milliseconds Elapsed() const override { return _elapsed; }
  Subscription After(Milliseconds delay, std::function<void()> action) override;

 private:
  using Alarms = std::map<std::pair<Milliseconds, int>, std::function<void()>>;

  QDateTime _start;
  Milliseconds _elapsed{0};
  int _serial = 0;
  std::shared_ptr<Alarms> _alarms = std::make_shared<Alarms>();
};

}  // namespace Ivra::Testing
