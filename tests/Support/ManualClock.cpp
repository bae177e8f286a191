#include "Support/ManualClock.h"

#include "Support/Waiting.h"

namespace Ivra::Testing {

ManualClock::ManualClock(QDateTime start) : _start(std::move(start)) { SetCurrent(this); }

ManualClock::~ManualClock() { SetCurrent(nullptr); }

void ManualClock::Advance(Milliseconds time) {
  const Milliseconds end = _elapsed + time;
  Settle();
  while (!_alarms->empty() && _alarms->begin()->first.first <= end) {
    const auto alarm = _alarms->extract(_alarms->begin());
    _elapsed = alarm.key().first;
    alarm.mapped()();
    Settle();
  }
  _elapsed = end;
}

Subscription ManualClock::After(Milliseconds delay, std::function<void()> action) {
  const std::pair key(_elapsed + std::max(delay, 0ms), ++_serial);
  _alarms->emplace(key, std::move(action));
  return Subscription([weak = std::weak_ptr(_alarms), key] {
    if (const auto alarms = weak.lock()) alarms->extract(key);
  });
}

}  // namespace Ivra::Testing
