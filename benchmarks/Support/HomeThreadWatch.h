#pragma once
#include <QElapsedTimer>
#include <QTimer>
#include <algorithm>

namespace Ivra::Benchmarking {

/// Measures, while it lives, the longest time for which the home thread's event loop did not turn.
/// It counts the gaps between the ticks of a 1 ms timer, so it errs upwards by that much.
class HomeThreadWatch {
 public:
  HomeThreadWatch() {
    _tick.setTimerType(Qt::PreciseTimer);
    _tick.callOnTimeout([this] {
      _longest = LongestHoldInMs();
      _sinceTick.start();
    });
    _tick.start(1);
    _sinceTick.start();
  }

  double LongestHoldInMs() const { return std::max(_longest, static_cast<double>(_sinceTick.nsecsElapsed()) / 1e6); }

 private:
  QTimer _tick;
  QElapsedTimer _sinceTick;
  double _longest = 0;
};

}  // namespace Ivra::Benchmarking
