#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.HelixPlugin3D/Scenes/Scene.h"
#include "Ivra.Media/Controls/IFilmProjection.h"

namespace Ivra::HelixPlugin3D {

/// Shows a film's frames from the middle of the sphere that they are. It draws on the scene thread, and a frame that
/// still waits there gives way to the next.
class SphereProjection final : public Media::IFilmProjection {
 public:
  /// From left to right, in degrees. One that no view has gives way to the default.
  explicit SphereProjection(double fieldOfView);
  ~SphereProjection() override;

  QSize FitTo(QSize view, QSize film) override;
  void Show(const QImage& frame) override;
  void Rotate(QPointF step, bool isInertial) override;

  /// How many frames of films have been shown so, each counted once, for benchmarks.
  static int ShownFrames() { return shownFrames; }

 private:
  void draw();
  void show(const Task<QImage>& picture, int frame);

  static inline int shownFrames = 0;

  const double _fieldOfView;
  QSize _view;
  Scene _scene;
  int _frame = 0, _lastShown = 0;
  bool _hasFailed = false;
  std::shared_ptr<const bool> _life = std::make_shared<bool>(true);
};

}  // namespace Ivra::HelixPlugin3D
