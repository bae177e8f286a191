#pragma once
#include "Ivra.Core.UI/Services/Sources/UniverseService.h"

namespace Ivra::Core::UI {

/// What concerns the installation rather than a project: its sources and samples, its caches, its first run.
class Housekeeping {
 public:
  std::shared_ptr<UniverseService> Universes() const;
  Task<> AddSourceAsync(Sdk::UniverseSourceActivationAttributes attributes) const;
  /// Always fails: packed universes are recognised, but cannot be read.
  Task<std::shared_ptr<IUniverseInfo>> TryImportUniverseFileAsync(std::shared_ptr<IIvraFile> file) const;

  bool DisableDemoContent() const;
  Task<bool> CheckSampleUniversesPresenceAsync() const { return Universes()->CheckSampleUniversesPresenceAsync(); }
  Task<> InstallSampleUniversesAsync(UIProgress progress = {}) const;

  /// The plug-ins' caches and the temporary folder, but for sessions and what is being sent. A failure ends it.
  Task<> ClearCacheAsync(UIProgress progress = {}) const;

  bool DisplayTutorial() const;
  void OnTutorialCompleted() const;
};

}  // namespace Ivra::Core::UI
