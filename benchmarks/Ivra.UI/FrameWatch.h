#pragma once
#include <qpa/qplatformwindow.h>
#include <QEventLoop>
#include <QQuickWindow>
#include <QThread>
#include <QTimer>
#include <atomic>

#include "Ivra.Framework/Core/Clock.h"
#include "Support/Promise.h"

namespace Ivra::Benchmarking {

using Stopwatch = std::chrono::steady_clock;

/// Runs the event loop for just that long: by itself, Qt lets a timer of some seconds err by 5 %.
inline void IdleFor(Milliseconds time) {
  QEventLoop loop;
  QTimer::singleShot(time, Qt::PreciseTimer, &loop, &QEventLoop::quit);
  loop.exec();
}

/// Times a window's frames, whichever thread draws them.
class FrameWatch : public QObject {
 public:
  struct Times {
    double Home;   // In seconds: until the scene is handed over, and the home thread is free again.
    double Whole;  // Until it is on the screen.
  };

  explicit FrameWatch(QQuickWindow& window) : _window(window) {
    connect(
        &window, &QQuickWindow::afterSynchronizing, this, [this] { _handedOver = Stopwatch::now(); },
        Qt::DirectConnection);
    connect(
        &window, &QQuickWindow::afterFrameEnd, this, [this] { _swapped = Stopwatch::now(), ++Count; },
        Qt::DirectConnection);
  }

  /// Turns the event loop until Qt has drawn the frame that it has planned for earlier changes. Else the next change
  /// waits for that one, too.
  void DrawPlanned() const {
    for (const auto last = _handedOver.load(); isFrameDue() && _handedOver.load() == last;)
      QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    awaitScreen();
  }

  /// Makes a change and draws it at once, without the pause in which Qt waits for further changes.
  Times Draw(const std::function<void()>& change) {
    const auto start = Stopwatch::now();
    change();
    const auto changed = Stopwatch::now();
    if (isFrameDue() || _handedOver.load() < start) {
      QEvent request(QEvent::UpdateRequest);
      QCoreApplication::sendEvent(&_window, &request);
      // The program's own window puts it off where another frame is being drawn.
      while (_handedOver.load() < changed) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }
    const std::chrono::duration<double> home = _handedOver.load() - start;
    awaitScreen();
    return {home.count(), std::chrono::duration<double>(_swapped.load() - start).count()};
  }

  /// One that was handed over since the watch began.
  bool HasShownAFrame() const {
    return _handedOver.load() != Stopwatch::time_point() && _swapped.load() > _handedOver.load();
  }

  std::atomic<int> Count = 0;

 private:
  /// Once Qt's pause is over.
  bool isFrameDue() const { return _window.handle()->hasPendingUpdateRequest(); }
  void awaitScreen() const {
    while (_swapped.load() < _handedOver.load()) QThread::usleep(50);
  }

  QQuickWindow& _window;
  std::atomic<Stopwatch::time_point> _handedOver, _swapped;
};

constexpr int MeasuredFrames = 30;

/// Of so many frames, in each of which `move` changes something. Medians, which a busy machine disturbs least.
inline FrameWatch::Times MedianFrame(QQuickWindow& window, const std::function<void(int frame)>& move) {
  FrameWatch watch(window);
  std::vector<double> home, whole;
  for (int frame = 1; frame <= MeasuredFrames; ++frame) {
    const FrameWatch::Times times = watch.Draw([&] { move(frame); });
    home.push_back(times.Home), whole.push_back(times.Whole);
  }
  return {Median(home), Median(whole)};
}

}  // namespace Ivra::Benchmarking
