#pragma once
#include <QUrl>
#include <QVariantMap>

#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/Storage/IIvraFolder.h"

namespace Ivra::Framework {

enum class CloudFolderCacheStrategy { PreferCloud, PreferCache, PreferCacheWithBackgroundCloud, CacheOnly, CloudOnly };
enum class CloudChildrenFetchStrategy { Default, AllChildren };

/// What a store item has in addition when a cloud keeps it: `std::dynamic_pointer_cast<IIvraCloudItem>(item)`.
class IIvraCloudItem {
 public:
  virtual ~IIvraCloudItem() = default;

  virtual QUrl WebUri() const = 0;
  virtual QString Title() const = 0;
  virtual void SetTitle(const QString& title) = 0;

  /// Outlives the process, and ends when the item changes in the cloud.
  virtual QVariantMap Metadata() const = 0;
  /// An invalid value removes the key.
  virtual Task<> SetMetadataAsync(QString key, QVariant value) = 0;
};

class IIvraCloudFile : public IIvraFile, public IIvraCloudItem {
 public:
  virtual bool CanProvideAuthenticatedDownloadUri() const = 0;
  /// An address that needs no sign-in.
  virtual Task<QUrl> GetAuthenticatedDownloadUriAsync() = 0;

  virtual Task<bool> IsLocallyCachedAsync() = 0;
  virtual Task<> EnsureLocallyCompleteAsync() = 0;
  virtual Task<std::shared_ptr<ByteStream>> OpenReadAsync(bool requireLocalCopy) = 0;
};

class IIvraCloudFolder : public IIvraFolder, public IIvraCloudItem {
 public:
  virtual void SetCacheStrategy(CloudFolderCacheStrategy strategy) = 0;
  virtual void SetPreferedChildrenFetchStrategy(CloudChildrenFetchStrategy strategy) = 0;
  virtual void InvalidateChildren() = 0;
  /// Lists it as it is now. Fails where the cloud does not answer, when other listings make do with the local copy.
  /// Until `InvalidateChildren`, the next upload over one of its files replaces only the version that was listed. It
  /// fails with an `AlreadyExistsException` where there is another, or the cloud does not take that version.
  virtual Task<> UpdateChildrenAsync() = 0;
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::CloudChildrenFetchStrategy, Framework::CloudFolderCacheStrategy, Framework::IIvraCloudFile,
    Framework::IIvraCloudFolder, Framework::IIvraCloudItem;
}
