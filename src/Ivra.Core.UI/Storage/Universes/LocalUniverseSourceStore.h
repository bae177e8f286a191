#pragma once

#include "Ivra.Framework/Storage/ApplicationDataContainer.h"
#include "Ivra.Framework/Storage/IIvraFolder.h"

namespace Ivra::Core::UI {

/// Remembers, across starts, folders that serve as sources, also while they are away. Each goes by a path, in any
/// letter case.
class LocalUniverseSourceStore {
 public:
  /// The folders that the user added.
  static LocalUniverseSourceStore Discovery() { return LocalUniverseSourceStore("DiscoveryFutureAccessListId_"); }
  /// The folders that the settings name.
  static LocalUniverseSourceStore SettingsCache() {
    return LocalUniverseSourceStore("SettingsCache_DiscoveryFutureAccessListId_");
  }

  bool Contains(const QString& path) const { return _list.Values().Contains(QString(_prefix + path)); }
  /// As they were spelled, in the order of their coming.
  QStringList GetAllPaths() const;
  /// Without a path it goes by its own. A path that is there already stays as it is.
  void Add(const IIvraFolder& folder, std::optional<QString> path = {}) const;
  /// Never fails.
  void Remove(const QString& path) const;

  /// Null for a path that is not remembered.
  std::shared_ptr<IIvraFolder> TryGet(const QString& path) const;

 private:
  explicit LocalUniverseSourceStore(QString prefix) : _prefix(std::move(prefix)) {}

  QString _prefix;
  ApplicationDataContainer _list{"FutureAccessList"};
};

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::LocalUniverseSourceStore;
}
