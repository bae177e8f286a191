#define GL_GLEXT_PROTOTYPES

#include "Ivra.Platform/OpenGLTurn.h"

#include <QOpenGLContext>
#include <QOpenGLFunctions>
#include <atomic>

namespace Ivra::Platform {
namespace {

constexpr std::chrono::seconds longestWait{5};  // A driver that hangs with one must not stop all others.
std::atomic_bool isSoftware = false;
std::atomic_int begunTurns = 0;
constinit std::timed_mutex turns;

/// Goes on without a turn only where nobody else has got one for so long, either: on a busy computer, many wait.
void await(std::unique_lock<std::timed_mutex>& turn) {
  for (int before = begunTurns; !turn.try_lock_for(longestWait); before = begunTurns)
    if (before == begunTurns) return;
  ++begunTurns;
}

}  // namespace

void OpenGLTurn::LookAtDriver() {
  const auto* context = QOpenGLContext::currentContext();
  const auto* name = context ? context->functions()->glGetString(GL_RENDERER) : nullptr;
  isSoftware = QByteArray(reinterpret_cast<const char*>(name)).startsWith("llvmpipe");
}

bool OpenGLTurn::IsSoftware() { return isSoftware; }

OpenGLTurn::OpenGLTurn() : _turn(turns, std::defer_lock) {
  if (isSoftware) await(_turn);
}

void OpenGLTurn::AwaitDrawing() {
  if (!_turn) return;
  const GLsync end = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
  glFlush();
  _turn.unlock();
  glClientWaitSync(end, 0, GL_TIMEOUT_IGNORED);
  await(_turn);
  glDeleteSync(end);
}

}  // namespace Ivra::Platform
