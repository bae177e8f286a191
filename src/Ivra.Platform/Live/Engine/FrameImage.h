#pragma once
#include <QVideoFrame>

namespace Ivra::Platform {

/// A camera's frame as a picture. `QVideoFrame::toImage` would draw it by OpenGL in nobody's turn (OpenGLTurn.h), which
/// ended the program where OpenGL is drawn in software. Qt 6.4 also shows red as orange.
QImage ImageOf(QVideoFrame frame);

}  // namespace Ivra::Platform
