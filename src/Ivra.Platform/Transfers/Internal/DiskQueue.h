#pragma once
#include <QThreadPool>

namespace Ivra::Platform {

/// The one thread on which transfers touch the disk. A file and its journal entry rely on its order.
inline QThreadPool& DiskQueue() {
  static QThreadPool queue;
  [[maybe_unused]] static const bool isSetUp = (queue.setMaxThreadCount(1), true);
  return queue;
}

}  // namespace Ivra::Platform
