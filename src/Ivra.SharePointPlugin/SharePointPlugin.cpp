#include "Ivra.SharePointPlugin/SharePointPlugin.h"

#include "Ivra.SharePointPlugin/V1/SharePointSourceProvider.h"
#include "Ivra.SharePointPlugin/V2/SharePointSourceProviderV2.h"

namespace Ivra::SharePointPlugin {

void SharePointPlugin::Initialize(Info& info) {
  info.Name = "SharePoint";
  CloudStoragePluginBase::Initialize(info);
}

SharePointPlugin::Provider SharePointPlugin::providerOf(const IUniverseSource& source) {
  Provider& provider = _providers[source.RelativeId()];
  if (provider) return provider;
  const SharepointSettingSourceData data = GetSourceSettings(source).value_or(SharepointSettingSourceData());
  SharePointLibrary library{.Id = SharePointSourceRelativeId::FromString(source.RelativeId()),
                            .Authentication = SharePointAuthenticationBase::FromString(data.ConnectionInfo),
                            .Settings = SettingsSection(),
                            .Source = data};
  if (SettingsSection()->GetValue(u"version", "").toLower() == "v2")
    provider = std::make_shared<SharePointSourceProviderV2>(std::move(library));
  else
    provider = std::make_shared<SharePointSourceProvider>(std::move(library));
  return provider;
}

Task<std::shared_ptr<IIvraFolder>> SharePointPlugin::GetRootFolderAsync(
    std::shared_ptr<ICloudUniverseSource> source, std::shared_ptr<IBackgroundUpdateProgress> progress) {
  co_return (co_await providerOf(*source)->GetRootFolderAsync(progress)).GetResultOrCacheOrThrow();
}

Task<BackgroundUpdateEndStatus> SharePointPlugin::UpdateSourceCacheAsync(
    std::shared_ptr<ICloudUniverseSource> source, std::shared_ptr<IBackgroundUpdateProgress> progress,
    SourceCacheUpdateMode mode) {
  const bool isUnasked = mode == SourceCacheUpdateMode::Resume && !_providers.contains(source->RelativeId());
  if (isUnasked && IsListedByLocation(*source)) co_return BackgroundUpdateEndStatus::Undefined;
  co_return co_await providerOf(*source)->UpdateSourceItemsCacheAsync(progress, mode);
}

Task<std::optional<QDateTime>> SharePointPlugin::GetLastBackgroundUpdateDateAsync(
    std::shared_ptr<ICloudUniverseSource> source) {
  co_return co_await providerOf(*source)->GetLastBackgroundFullUpdateDateAsync();
}

Task<> SharePointPlugin::ClearFileCacheAsync(Sdk::ItemProgressInfo) {
  return _providers.isEmpty() ? CompletedTask() : CloudLocalStore::Instance()->ClearCacheAsync();
}

}  // namespace Ivra::SharePointPlugin
