#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.HelixPlugin3D/Scenes/HelixLogger.h"
#include "Ivra.HelixPlugin3D/Scenes/Scene.h"
#include "Ivra.HelixPlugin3D/Scenes/Techniques.h"

namespace Ivra::HelixPlugin3D {

/// Draws all scenes, with the program's techniques, on one thread of its own that starts at first use. It hands
/// pictures home, so that no scene, however heavy, holds up the window.
class ExEffectsManager {
 public:
  explicit ExEffectsManager(HelixLogger logger) : _logger(logger) {}
  ExEffectsManager(const ExEffectsManager&) = delete;
  /// What still waits to be drawn is cancelled. The thread ends by itself, with all that it keeps.
  ~ExEffectsManager();

  const std::vector<Technique>& Techniques() const { return LoadTechniqueDescriptions(); }

  /// Views are served in turn. A drawing that has not begun is cancelled by the view's next.
  /// Fails with `NotSupportedException` where there is no OpenGL; the next request tries again.
  Task<QImage> DrawAsync(const void* view, SceneFrame frame);
  /// Drops what a view still waits for.
  void Forget(const void* view);

 private:
  struct Line;

  HelixLogger _logger;
  std::shared_ptr<Line> _line;  // To the thread; null before the first use.
};

/// The one that all views share.
namespace EffectsManagerHelper {

/// Made at first use, and again after a `Cleanup`. Keep it only while drawing.
std::shared_ptr<ExEffectsManager> Instance();
/// Releases it with all that the graphics card holds for it. Called when a project is left.
void Cleanup();

}  // namespace EffectsManagerHelper
}  // namespace Ivra::HelixPlugin3D
