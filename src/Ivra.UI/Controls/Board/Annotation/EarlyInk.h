#pragma once
#include <QQuickWindow>
#include <mutex>
#include <vector>

#include "Ivra.Platform/WindowPen.h"

namespace Ivra::UI {

/// Shows a window's newest ink before the frame that has it, for computers on which a frame takes long.
class EarlyInk final : public QObject {
  Q_OBJECT

 public:
  using Line = Platform::WindowPen::Line;

  static EarlyInk& Of(QQuickWindow& window);

  /// The next frame must have this line, or whatever has become of it.
  void Draw(const Line& line);

 private:
  explicit EarlyInk(QQuickWindow& window);

  const Platform::WindowPen _pen;
  std::mutex _mutex;  // For the thread that draws.
  bool _isFrameComing = true;
  std::vector<Line> _lines;  // Not in that frame, which would take them from the screen again.
};

}  // namespace Ivra::UI
