#pragma once
#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Framework::Disk {

/// Part of every exception by which the disk itself refuses, whatever its class. The message is for the user.
struct DiskRefusal {
  /// As in <cerrno>.
  int Error = 0;
  /// Of the file or folder that was tried.
  FilePath Path;
};

}  // namespace Ivra::Framework::Disk
