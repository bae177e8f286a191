#include "Ivra.Framework/Core/Clock.h"

#include <QBasicTimer>
#include <QObject>
#include <ctime>

#include "Ivra.Framework/Core/Async/Safe.h"

namespace Ivra::Framework {
namespace {

/// Waits in steps, since Qt's timers count milliseconds in 32 bits.
class Alarm final : public QObject {
 public:
  Alarm(Milliseconds delay, std::function<void()> action) : _left(delay), _action(std::move(action)) { waitOneStep(); }

 private:
  void waitOneStep() {
    const Milliseconds step = std::clamp<Milliseconds>(_left, 0ms, 24h);
    _left -= step;
    _timer.start(static_cast<int>(step.count()), Qt::PreciseTimer, this);
  }

  void timerEvent(QTimerEvent*) override {
    if (_left > 0ms) return waitOneStep();
    _timer.stop();
    Safe::Run(std::move(_action));  // May destroy this alarm.
  }

  Milliseconds _left;
  std::function<void()> _action;
  QBasicTimer _timer;
};

class SystemClock final : public Clock {
 public:
  QDateTime Now() const override { return QDateTime::currentDateTime(); }

  Milliseconds Elapsed() const override {
    timespec now{};
    ::clock_gettime(CLOCK_BOOTTIME, &now);  // std::chrono::steady_clock stands still while the computer sleeps.
    return std::chrono::duration_cast<Milliseconds>(std::chrono::seconds(now.tv_sec) +
                                                    std::chrono::nanoseconds(now.tv_nsec));
  }

  Subscription After(Milliseconds delay, std::function<void()> action) override {
    return Subscription([alarm = std::make_shared<Alarm>(delay, std::move(action))] {});
  }
};

Clock* replacement = nullptr;

}  // namespace

Clock& Clock::Current() {
  static SystemClock system;
  return replacement ? *replacement : system;
}

void Clock::SetCurrent(Clock* clock) { replacement = clock; }

void Timer::Start(Milliseconds delay, std::function<void()> action) {
  _pending = Clock::Current().After(delay, [this, action = std::move(action)] {
    Stop();
    action();
  });
}

void Timer::StartRepeating(Milliseconds interval, std::function<void()> action) {
  Start(interval, [this, interval, action = std::move(action)] {
    StartRepeating(interval, action);
    action();
  });
}

}  // namespace Ivra::Framework
