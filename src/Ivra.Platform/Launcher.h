#pragma once
#include <QUrl>
#include <functional>

#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Platform {

/// Hands an address, a file or a folder to the application that the user has chosen for it.
class Launcher {
 public:
  virtual ~Launcher() = default;
  /// Answers once, from the event loop or at once: whether an application has taken it.
  virtual void Launch(const QUrl& address, std::function<void(bool)> answer);
};

/// Whether opening that file could run it: a program, a script, an installer or a desktop entry, by its name or by
/// its content, also behind a link. It reads the file.
bool IsRunnable(const FilePath& file);

}  // namespace Ivra::Platform
