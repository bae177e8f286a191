#pragma once

#include <QString>
#include <functional>

namespace Ivra::Core::UI {

/// The application's settings, as far as stored projects and sources follow them.
struct StorageSettings {
  /// Of a project's folder and package; the project's own name is not cut.
  int MaxProjectNameLength = 30;
  /// A universe lists the local projects of its namesakes in all sources.
  bool AnySource = false;
  bool DisableIntegratedToolbox = false;
  /// Others use this computer too.
  bool IsSharedMode = false;
  /// The identifier of the source to begin with.
  QString StartingSource;
};

/// Asked at every use.
using ReadStorageSettings = std::function<StorageSettings()>;

inline StorageSettings DefaultStorageSettings() { return {}; }

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::ReadStorageSettings, Core::UI::StorageSettings;
}
