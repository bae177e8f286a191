#include "Ivra.Framework/Core/Async/HomeThread.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QElapsedTimer>
#include <QThread>
#include <atomic>
#include <deque>
#include <mutex>

#include "Ivra.Framework/Core/Async/HomeTurns.h"
#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::Framework {
namespace {

constexpr Logger logger{"HomeThread"};

thread_local bool isUrgentNow = false;

/// Marks what is urgent wherever else it is posted from.
struct UrgentAction {
  std::function<void()> Run;
  void operator()() const { Run(); }
};

bool isUrgent(const std::function<void()>& action) { return isUrgentNow || action.target<UrgentAction>(); }

/// How long the queue may run before input and painting get their turn. What they kept waiting lasts as long as it
/// waited, or a burst of work would get 2 ms a frame.
constexpr std::chrono::milliseconds usualTurn{2}, longestTurn{50};

class HomeQueue final : public QObject {
 public:
  static HomeQueue& Instance() {
    static HomeQueue* const queue = new HomeQueue;  // Never destroyed: the pool may post while the process ends.
    return *queue;
  }

  void Post(std::function<void()> action) {
    const std::scoped_lock lock(_guard);
    (isUrgent(action) ? _urgent : _actions).push_back(std::move(action));
    askForTurn();
  }

  size_t Size() {
    const std::scoped_lock lock(_guard);
    return _urgent.size() + _actions.size();
  }

  std::atomic_bool AreHandsOn = false;

 private:
  HomeQueue() { moveToThread(QCoreApplication::instance()->thread()); }

  void askForTurn() {
    if (!std::exchange(_hasAsked, true)) QCoreApplication::postEvent(this, new QEvent(QEvent::User));
  }

  void customEvent(QEvent*) override {
    const QDeadlineTimer end(beginTurn(), Qt::PreciseTimer);
    do {
      if (!runNext()) return;
    } while (!end.hasExpired());
    if (Size() > 0) _keptWaiting.start();
  }

  std::chrono::milliseconds beginTurn() {
    const std::scoped_lock lock(_guard);
    _hasAsked = false;
    if (_urgent.size() + _actions.size() > 1) askForTurn();  // Now, so that the rest also runs in a nested event loop.
    const std::chrono::milliseconds waited(_keptWaiting.isValid() ? _keptWaiting.elapsed() : 0);
    _keptWaiting.invalidate();
    return AreHandsOn ? usualTurn : std::clamp(waited, usualTurn, longestTurn);
  }

  /// False where there is none.
  bool runNext() {
    std::function<void()> action;
    bool isNextUrgent = false;
    {
      const std::scoped_lock lock(_guard);
      isNextUrgent = !_urgent.empty();
      auto& next = isNextUrgent ? _urgent : _actions;
      if (next.empty()) return false;
      action = std::move(next.front());
      next.pop_front();
    }
    const UrgentScope scope(isNextUrgent);
    try {
      action();
    } catch (...) {
      logger.Error("A posted action failed.", std::current_exception());
    }
    return true;
  }

  std::mutex _guard;
  std::deque<std::function<void()>> _urgent, _actions;
  bool _hasAsked = false;
  QElapsedTimer _keptWaiting;  // Runs while work is left over from the last turn.
};

/// As many as there are jobs.
QThreadPool& urgentThreads() {
  static QThreadPool* const threads = [] {
    auto* const pool = new QThreadPool;  // Never destroyed: the program's end does not wait for a silent disk.
    pool->setMaxThreadCount(std::numeric_limits<int>::max());
    return pool;
  }();
  return *threads;
}

}  // namespace

bool IsHomeThread() {
  const QCoreApplication* application = QCoreApplication::instance();
  return !application || application->thread() == QThread::currentThread();
}

void PostHome(std::function<void()> action) { HomeQueue::Instance().Post(std::move(action)); }

bool HasPostedWork() { return HomeQueue::Instance().Size() > 0; }

void SetHandsOn(bool areOn) { HomeQueue::Instance().AreHandsOn = areOn; }

UrgentScope::UrgentScope(bool isUrgent) : _wasUrgent(std::exchange(isUrgentNow, isUrgent)) {}

UrgentScope::~UrgentScope() { isUrgentNow = _wasUrgent; }

Task<> RunUrgently(std::function<void()> work) {
  return RunInBackground(std::move(work), [](QRunnable* job) {
    urgentThreads().start([job] {
      const UrgentScope beforeAllElse;  // For its result.
      job->run();
      delete job;
    });
  });
}

namespace Internal {

std::function<void()> InheritUrgency(std::function<void()> action) {
  return isUrgentNow ? UrgentAction{std::move(action)} : std::move(action);
}

}  // namespace Internal
}  // namespace Ivra::Framework
