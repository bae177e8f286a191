#pragma once
#include <QColor>
#include <QLineF>
#include <span>

namespace Ivra::Platform {

/// Draws onto what a window shows, until its next frame. Does nothing without X11. Any thread may use it.
class WindowPen {
 public:
  /// In the screen's own pixels, from the window's corner. It has round ends.
  struct Line {
    QLineF Way;
    double Width = 1;
    QColor Color;
  };

  explicit WindowPen(quintptr window);

  void Draw(std::span<const Line> lines) const;

 private:
  // Names that the X server knows. 0 where it cannot blend.
  uint32_t _picture = 0;
  uint32_t _coverage = 0;
};

}  // namespace Ivra::Platform
