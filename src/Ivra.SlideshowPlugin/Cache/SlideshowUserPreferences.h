#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::SlideshowPlugin {

/// How the people at this machine last had one document or folder: "user.json" in its cache folder.
class SlideshowUserPreferences : public std::enable_shared_from_this<SlideshowUserPreferences> {
 public:
  static constexpr auto FileName = "user.json";

  /// With the defaults. Only loading and saving wait for the folder.
  explicit SlideshowUserPreferences(Task<FilePath> cacheFolder) : _folder(std::move(cacheFolder)) {}

  const Task<FilePath>& CacheFolder() const { return _folder; }

  /// In degrees.
  int Orientation = 0;

  /// What cannot be read gives the defaults.
  Task<> LoadAsync();
  /// Writes only what has changed; defaults leave no file.
  Task<> SaveAsync();

 private:
  const Task<FilePath> _folder;
  int _stored = 0;
};

}  // namespace Ivra::SlideshowPlugin
