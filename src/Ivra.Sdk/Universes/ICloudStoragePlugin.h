#pragma once
#include "Ivra.Sdk/Plugins/PluginInfo.h"
#include "Ivra.Sdk/Universes/ICloudUniverseSource.h"

namespace Ivra::Sdk {

/// Brings a cloud's libraries as sources. Its `Id` is their `ProviderId`. One that keeps a local copy is an
/// `ICloudSourcesBackgroundCacheUpdater` too.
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
  /// It becomes the source to begin with.
  bool SetDefault = false;
  bool ReadOnly = false;
  std::any ConnectionInfo;
};

/// The list of sources, as a cloud's plug-in meets it. A service. It fails for a provider that is not registered.
class IUniverseCloudSourceRegistar {
 public:
  virtual ~IUniverseCloudSourceRegistar() = default;

  virtual std::vector<std::shared_ptr<ICloudUniverseSource>> GetCloudSources(
      const ICloudSourcesProvider& provider) const = 0;
  /// Gives the one that has that relative id already, in any letter case.
  virtual std::shared_ptr<ICloudUniverseSource> RegisterCloudSource(const ICloudSourcesProvider& provider,
                                                                    CloudSourceDescription source) = 0;
  /// Neither tells the provider.
  virtual void UnregisterCloudSource(const std::shared_ptr<ICloudUniverseSource>& source) = 0;
  void UnregisterCloudSources(const ICloudSourcesProvider& provider) {
    for (const auto& source : GetCloudSources(provider)) UnregisterCloudSource(source);
  }
};

}  // namespace Ivra::Sdk
