#pragma once
#include <malloc.h>
#include <unistd.h>
#include <QFile>

namespace Ivra::Testing {

/// With software OpenGL, textures count too.
inline double ResidentMegabytes() {
  QFile pages("/proc/self/statm");
  pages.open(QIODevice::ReadOnly);
  return pages.readAll().split(' ').value(1).toDouble() * getpagesize() / 1e6;
}

/// What the program has asked for and not given back, whatever the allocator keeps besides.
inline double MegabytesInUse() {
  const auto heaps = mallinfo2();
  return static_cast<double>(heaps.uordblks + heaps.hblkhd) / 1e6;
}

}  // namespace Ivra::Testing
