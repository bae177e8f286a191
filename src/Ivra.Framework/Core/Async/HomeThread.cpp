#include "Ivra.Framework/Core/Async/HomeThread.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QThread>
#include <deque>
#include <mutex>

#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::Framework {
namespace {

constexpr Logger logger{"HomeThread"};

/// How long the queue may run before input and painting get their turn.
constexpr std::chrono::milliseconds longestTurn{2};

class HomeQueue final : public QObject {
 public:
  static HomeQueue& Instance() {
    static HomeQueue* const queue = new HomeQueue;  // Never destroyed: the pool may post while the process ends.
    return *queue;
  }

  void Post(std::function<void()> action) {
    const std::scoped_lock lock(_guard);
    _actions.push_back(std::move(action));
    askForTurn();
  }

  size_t Size() {
    const std::scoped_lock lock(_guard);
    return _actions.size();
  }

 private:
  HomeQueue() { moveToThread(QCoreApplication::instance()->thread()); }

  void askForTurn() {
    if (!std::exchange(_hasAsked, true)) QCoreApplication::postEvent(this, new QEvent(QEvent::User));
  }

  /// What is posted during a turn waits for the next one.
  void customEvent(QEvent*) override {
    const QDeadlineTimer end(longestTurn, Qt::PreciseTimer);
    for (size_t left = beginTurn(); left > 0; --left) {
      try {
        if (const auto action = takeNext()) action();
      } catch (...) {
        logger.Error("A posted action failed.", std::current_exception());
      }
      if (left > 1 && end.hasExpired()) break;
    }
  }

  size_t beginTurn() {
    const std::scoped_lock lock(_guard);
    _hasAsked = false;
    if (_actions.size() > 1) askForTurn();  // Beforehand, so that the rest also runs inside a nested event loop.
    return _actions.size();
  }

  std::function<void()> takeNext() {
    const std::scoped_lock lock(_guard);
    if (_actions.empty()) return {};
    auto action = std::move(_actions.front());
    _actions.pop_front();
    return action;
  }

  std::mutex _guard;
  std::deque<std::function<void()>> _actions;
  bool _hasAsked = false;
};

}  // namespace

bool IsHomeThread() {
  const QCoreApplication* application = QCoreApplication::instance();
  return !application || application->thread() == QThread::currentThread();
}

void PostHome(std::function<void()> action) { HomeQueue::Instance().Post(std::move(action)); }

bool HasPostedWork() { return HomeQueue::Instance().Size() > 0; }

}  // namespace Ivra::Framework
