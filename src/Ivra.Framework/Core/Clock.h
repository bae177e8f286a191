#pragma once
#include <QDateTime>
#include <chrono>
#include <functional>

#include "Ivra.Framework/Core/Subscription.h"

namespace Ivra::Framework {

using Milliseconds = std::chrono::milliseconds;

/// The one source of time on the home thread, so that a test can put its own in and never sleeps.
class Clock {
 public:
  virtual ~Clock() = default;

  static Clock& Current();

  /// The local date and time, which may jump.
  virtual QDateTime Now() const = 0;
  /// Counted from some moment in the past. It never jumps, and goes on while the computer sleeps.
  virtual Milliseconds Elapsed() const = 0;
  /// Calls `action` once from the event loop, unless the subscription has ended before. Any length will do.
  virtual Subscription After(Milliseconds delay, std::function<void()> action) = 0;

 protected:
  /// Null brings the system's clock back.
  static void SetCurrent(Clock* clock);
};

/// A timer on the current clock. It stops with its owner; a failure of its action is logged.
class Timer {
 public:
  Timer() = default;
  Timer(const Timer&) = delete;
  Timer& operator=(const Timer&) = delete;

  /// Both replace what was started before.
  void Start(Milliseconds delay, std::function<void()> action);
  void StartRepeating(Milliseconds interval, std::function<void()> action);

  void Stop() { _pending.Reset(); }
  bool IsRunning() const { return static_cast<bool>(_pending); }

 private:
  Subscription _pending;
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::Clock, Framework::Milliseconds, Framework::Timer;
using namespace std::chrono_literals;
}  // namespace Ivra
