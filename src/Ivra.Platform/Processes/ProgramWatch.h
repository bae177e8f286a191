#pragma once
#include <QFileSystemWatcher>
#include <functional>

#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Platform {

/// Tells, once, that another file has taken the running program's place, as an update does.
class ProgramWatch {
 public:
  /// `onReplaced` is called from the event loop.
  ProgramWatch(const FilePath& program, std::function<void()> onReplaced);

 private:
  QFileSystemWatcher _folder;
};

}  // namespace Ivra::Platform
