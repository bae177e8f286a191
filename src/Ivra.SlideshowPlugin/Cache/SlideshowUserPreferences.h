#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::SlideshowPlugin {

/// How the people at this machine last had one document or folder: "user.json" in its cache folder.
class SlideshowUserPreferences {
 public:
  static constexpr auto FileName = "user.json";

  /// For the pool. What cannot be read gives the defaults.
  explicit SlideshowUserPreferences(const FilePath& cacheFolder);

  /// In degrees.
  int Orientation = 0;

  /// Writes only what has changed; defaults leave no file.
  Task<> SaveAsync();

 private:
  FilePath _file;
  int _stored = 0;
};

}  // namespace Ivra::SlideshowPlugin
