#pragma once
#include <QUrl>

#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Platform {

/// Hands an address, a file or a folder to the application that the user has chosen for it.
class Launcher {
 public:
  virtual ~Launcher() = default;
  /// False where the desktop has none, or refuses.
  virtual bool Launch(const QUrl& address);
};

/// Whether opening that file could run it: a program, a script, an installer or a desktop entry, by its name or by
/// its content, also behind a link. It reads the file.
bool IsRunnable(const FilePath& file);

}  // namespace Ivra::Platform
