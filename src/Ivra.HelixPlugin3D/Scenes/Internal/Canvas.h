#pragma once
#include <QSize>

#include "Ivra.HelixPlugin3D/Scenes/Internal/OpenGL.h"

namespace Ivra::HelixPlugin3D {

/// Pixels off the screen to draw on, with their depth.
class Canvas {
 public:
  explicit Canvas(QSize size);
  Canvas(const Canvas&) = delete;
  ~Canvas();

  QSize Size() const { return _size; }
  GLuint FrameBuffer() const { return _frameBuffer; }
  void Bind() const;

  /// The same depth, which then is only read, with two pictures in which see-through surfaces are summed up: their
  /// colours by weight, and in the alpha how much still shines through.
  void BindSums();
  GLuint Sum() const { return _sum; }
  GLuint Through() const { return _through; }

 private:
  QSize _size;
  GLuint _frameBuffer = 0, _color = 0, _depth = 0;
  GLuint _sumsBuffer = 0, _sum = 0, _through = 0;  // Made at first use: few scenes need them.
};

}  // namespace Ivra::HelixPlugin3D
