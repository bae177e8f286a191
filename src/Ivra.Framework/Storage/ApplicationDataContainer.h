#pragma once
#include "Ivra.Framework/Core/Json/Json.h"
#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Framework {

/// A few small values that outlast the process: flags, counters, the user's settings. Each container is one file
/// among the application's data, which every call reads and every change replaces whole: keep it off busy paths.
class ApplicationDataContainer {
 public:
  explicit ApplicationDataContainer(const QString& name = "LocalSettings");

  /// A file that is damaged, or cannot be read now, is logged and counts as empty.
  JsonObject Values() const;
  /// Null where there is none.
  Json Value(const QString& key) const;
  /// Null removes it. Fails where the file cannot be read or written, and for a value that could not be read when it
  /// was last asked for: the caller doesn't know what it would replace. A damaged file is kept under another name.
  void SetValue(const QString& key, const Json& value) const;

 private:
  /// Fails for a file that is damaged, or cannot be read now.
  JsonObject read() const;

  FilePath _file;
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::ApplicationDataContainer;
}
