#pragma once
#include "Ivra.CloudPlugins.Core.MS/Graph/SharePointClientRestV2Extensions.h"
#include "Ivra.SharePointPlugin/Library/SharePointSourceProviderBase.h"

namespace Ivra::SharePointPlugin {

/// A library by the site's newer interface. After the first update only changes travel.
class SharePointSourceProviderV2 final : public SharePointSourceProviderBase,
                                         public Cloud::Core::IIvraCloudItemAuthenticatedDownloadUriProvider {
 public:
  explicit SharePointSourceProviderV2(SharePointLibrary library,
                                      std::shared_ptr<CloudLocalStore> localStore = CloudLocalStore::Instance());

  Task<CloudResult<QImage>> GetFileThumbnailAsync(std::shared_ptr<IvraCloudFile> file) override;
  Task<CloudResult<QUrl>> GetAuthenticatedDownloadUriAsync(std::shared_ptr<IvraCloudFile> file) override;

 private:
  using Drive = Cloud::Core::MS::Drive;

  Task<> RefreshMetadataAsync(std::shared_ptr<CloudContainerStore> store, std::stop_token token) override;
  QUrl GetContentDownloadUri(const CloudItem& item) const override;
  Task<Drive> findDriveAsync(std::stop_token token);

  Cloud::Core::MS::SharePointClient _client;
};

}  // namespace Ivra::SharePointPlugin
