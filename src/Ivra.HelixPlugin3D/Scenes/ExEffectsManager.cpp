#include "Ivra.HelixPlugin3D/Scenes/ExEffectsManager.h"

#include <QCoreApplication>
#include <QOffscreenSurface>
#include <QThreadPool>
#include <condition_variable>
#include <deque>
#include <mutex>

#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.HelixPlugin3D/Scenes/Internal/SceneDrawer.h"
#include "Ivra.Platform/OpenGLTurn.h"

namespace Ivra::HelixPlugin3D {
namespace {

struct Request {
  const void* View = nullptr;
  SceneFrame Frame;
  TaskSource<QImage> Answer;  // Belongs home: it may resume coroutines as it dies.
};

// Neither is ever destroyed: where the display dies, the program ends without its application's destructor, and nobody
// has stopped the threads.

std::shared_ptr<ExEffectsManager>& sharedManager() {
  static auto& manager = *new std::shared_ptr<ExEffectsManager>;
  return manager;
}

/// More than one only for the moment in which an old one ends. They end before the application does, whose display they
/// use.
QThreadPool& threads() {
  static QThreadPool& pool = *new QThreadPool;
  [[maybe_unused]] static const bool isWatched = [] {
    pool.setMaxThreadCount(std::numeric_limits<int>::max());
    pool.setExpiryTimeout(0);
    qAddPostRoutine([] {
      EffectsManagerHelper::Cleanup();
      pool.waitForDone();
    });
    return true;
  }();
  return pool;
}

}  // namespace

struct ExEffectsManager::Line {
  std::stop_source Stop;
  std::mutex Mutex;  // Guards what is below.
  std::condition_variable_any Woken;
  std::deque<Request> Waiting;

  /// On the thread, until it is stopped.
  void Serve(QSurface& surface, const HelixLogger& logger) {
    std::optional<Platform::OpenGLTurn> lastTurn;  // In which the drawer ends.
    std::optional<SceneDrawer> drawer;
    for (const std::stop_token stop = Stop.get_token();;) {
      std::unique_lock lock(Mutex);
      if (!Woken.wait(lock, stop, [this] { return !Waiting.empty(); })) {
        lock.unlock();
        lastTurn.emplace();
        return;
      }
      Request request = std::move(Waiting.front());
      Waiting.pop_front();
      lock.unlock();

      QImage picture;
      std::exception_ptr failure;
      try {
        Platform::OpenGLTurn turn;
        if (!drawer) drawer.emplace(surface, logger);
        picture = drawer->Draw(request.Frame, turn);
      } catch (...) {
        failure = std::current_exception();
      }
      request.Frame = {};
      PostHome([answer = std::move(request.Answer), picture, failure] {
        failure ? answer.SetException(failure) : answer.SetResult(picture);
      });
    }
  }
};

ExEffectsManager::~ExEffectsManager() {
  if (!_line) return;
  _line->Stop.request_stop();
  const std::scoped_lock lock(_line->Mutex);
  _line->Waiting.clear();
}

Task<QImage> ExEffectsManager::DrawAsync(const void* view, SceneFrame frame) {
  if (!_line) {
    _line = std::make_shared<Line>();
    auto* const surface = new QOffscreenSurface;  // May be a hidden window, and so belongs to home.
    surface->setFormat(SceneDrawer::Format());
    surface->create();
    threads().start([line = _line, surface, logger = _logger] {
      line->Serve(*surface, logger);
      surface->deleteLater();
    });
  }
  Request request{view, std::move(frame), {}};
  const Task<QImage> result = request.Answer.GetTask();
  const std::scoped_lock lock(_line->Mutex);
  const auto earlier = std::ranges::find(_line->Waiting, view, &Request::View);
  if (earlier == _line->Waiting.end())
    _line->Waiting.push_back(std::move(request));
  else
    std::swap(*earlier, request);  // It keeps its turn.
  _line->Woken.notify_one();
  return result;
}

void ExEffectsManager::Forget(const void* view) {
  if (!_line) return;
  const std::scoped_lock lock(_line->Mutex);
  std::erase_if(_line->Waiting, [view](const Request& request) { return request.View == view; });
}

std::shared_ptr<ExEffectsManager> EffectsManagerHelper::Instance() {
  if (!sharedManager()) sharedManager() = std::make_shared<ExEffectsManager>(HelixLogger(Logger("EffectsManager")));
  return sharedManager();
}

void EffectsManagerHelper::Cleanup() { sharedManager().reset(); }

}  // namespace Ivra::HelixPlugin3D
