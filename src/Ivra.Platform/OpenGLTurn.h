#pragma once
#include <mutex>

namespace Ivra::Platform {

/// Where OpenGL is drawn in software, threads take turns with it: each upload of that driver looks through what all
/// other threads draw, without waiting for them, and crashes now and then. Elsewhere this costs nothing.
class OpenGLTurn {
 public:
  /// Where OpenGL is current, and before anybody's first turn.
  static void LookAtDriver();
  static bool IsSoftware();

  OpenGLTurn();

  /// Waits for what this thread has drawn. Others have their turns meanwhile, so that a large picture holds up nobody.
  void AwaitDrawing();

 private:
  std::unique_lock<std::timed_mutex> _turn;
};

}  // namespace Ivra::Platform
