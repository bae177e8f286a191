#pragma once
#include "Ivra.Sdk/Plugins/PluginInfo.h"
#include "Ivra.Sdk/Universes/ICloudUniverseSource.h"

namespace Ivra::Sdk {

/// A plug-in that offers a cloud's libraries as sources. The plug-in's `Id` is the sources' `ProviderId`. If it keeps a
/// local copy, it is an `ICloudSourcesBackgroundCacheUpdater` too.
class ICloudStoragePlugin : public ICloudSourcesProvider {
 public:
  using Info = PluginInfoOf<ICloudStoragePlugin>;

  virtual void Initialize(Info&) {}
};

struct CloudSourceDescription {
  QString RelativeId;
  QString Name;
  QString Category;
  QString Description;
  /// Whether the start page begins with this source from now on.
  bool SetDefault = false;
  bool ReadOnly = false;
  std::any ConnectionInfo;
};

/// The service through which a cloud's plug-in adds and removes sources. Its functions fail for a provider that is not
/// registered.
class IUniverseCloudSourceRegistar {
 public:
  virtual ~IUniverseCloudSourceRegistar() = default;

  virtual std::vector<std::shared_ptr<ICloudUniverseSource>> GetCloudSources(
      const ICloudSourcesProvider& provider) const = 0;
  /// Adds a source. If the provider has one with that relative id already, in any letter case, gives that one instead.
  virtual std::shared_ptr<ICloudUniverseSource> RegisterCloudSource(const ICloudSourcesProvider& provider,
                                                                    CloudSourceDescription source) = 0;
  /// Takes a source off the list. The provider's `OnSourceRemoved` is not called.
  virtual void UnregisterCloudSource(const std::shared_ptr<ICloudUniverseSource>& source) = 0;
  void UnregisterCloudSources(const ICloudSourcesProvider& provider) {
    for (const auto& source : GetCloudSources(provider)) UnregisterCloudSource(source);
  }
};

}  // namespace Ivra::Sdk
