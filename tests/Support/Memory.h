#pragma once
#include <unistd.h>
#include <QFile>

namespace Ivra::Testing {

/// With software OpenGL, textures count too.
inline double ResidentMegabytes() {
  QFile pages("/proc/self/statm");
  pages.open(QIODevice::ReadOnly);
  return pages.readAll().split(' ').value(1).toDouble() * getpagesize() / 1e6;
}

}  // namespace Ivra::Testing
