#pragma once
#include "Ivra.SharePointPlugin/Library/SharePointSourceProviderBase.h"

namespace Ivra::SharePointPlugin {

/// Document libraries as sources that are read only, and copied to this computer. An administrator names them in the
/// settings.
class SharePointPlugin final : public CloudStoragePluginBase<SharepointSettingSourceData>,
                               public Sdk::ICloudSourcesBackgroundCacheUpdater {
 public:
  static constexpr auto Id = "Ivra.SharePoint.SharePointPlugin";

  SharePointPlugin() : CloudStoragePluginBase(Logger("SharePointPlugin")) {}
  void Initialize(Info& info) override;

  /// Users cannot add any.
  Task<> AddSourceAsync(QString, Sdk::UniverseSourceActivationAttributes) override { return CompletedTask(); }
  void OnSourceRemoved(const std::shared_ptr<ICloudUniverseSource>&) override {}
  Task<std::shared_ptr<IIvraFolder>> GetRootFolderAsync(std::shared_ptr<ICloudUniverseSource> source,
                                                        std::shared_ptr<IBackgroundUpdateProgress> progress) override;
  Task<BackgroundUpdateEndStatus> UpdateSourceCacheAsync(std::shared_ptr<ICloudUniverseSource> source,
                                                         std::shared_ptr<IBackgroundUpdateProgress> progress,
                                                         SourceCacheUpdateMode mode) override;
  Task<std::optional<QDateTime>> GetLastBackgroundUpdateDateAsync(
      std::shared_ptr<ICloudUniverseSource> source) override;

 private:
  using Provider = std::shared_ptr<SharePointSourceProviderBase>;

  QString SettingsKey() const override { return "sharepoint"; }
  Task<> ClearFileCacheAsync(Sdk::ItemProgressInfo progress) override;
  Provider providerOf(const IUniverseSource& source);

  QHash<QString, Provider> _providers;  // By their sources' ids. They live as long as the plug-in.
};

}  // namespace Ivra::SharePointPlugin
