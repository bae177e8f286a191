#pragma once
#include "Ivra.SharePointPlugin/Library/SharePointSourceProviderBase.h"
#include "Ivra.SharePointPlugin/V1/SharePointClient.h"

namespace Ivra::SharePointPlugin {

/// A library by the site's older interface, which all servers have. Each update reads the whole list.
class SharePointSourceProvider final : public SharePointSourceProviderBase {
 public:
  explicit SharePointSourceProvider(SharePointLibrary library,
                                    std::shared_ptr<CloudLocalStore> localStore = CloudLocalStore::Instance());

  Task<CloudResult<QImage>> GetFileThumbnailAsync(std::shared_ptr<IvraCloudFile>) override {
    return TaskFromResult(CloudResult<QImage>::Ko("Not implemented."));
  }

 private:
  Task<> RefreshMetadataAsync(std::shared_ptr<CloudContainerStore> store, std::stop_token token) override;
  QUrl GetContentDownloadUri(const CloudItem& item) const override;

  std::shared_ptr<SharePointClient> _client;
};

}  // namespace Ivra::SharePointPlugin
