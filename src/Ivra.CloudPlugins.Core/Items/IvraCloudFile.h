#pragma once
#include "Ivra.CloudPlugins.Core/Items/IvraCloudItem.h"

namespace Ivra::Cloud::Core {

/// A file in a cloud. Its facts are those of the last listing; its content is fetched when somebody reads it, and then
/// read from this computer. A film can be read from the cloud while it plays: `OpenReadAsync(false)`.
class IvraCloudFile final : public CloudStoreItem<IIvraCloudFile> {
 public:
  /// For `IvraCloudFolder::Adopt`.
  IvraCloudFile(CloudItem record, std::shared_ptr<IIvraCloudItemProvider> provider)
      : CloudStoreItem(std::move(record), std::move(provider)) {}

  void SetRecord(CloudItem record) override;

  /// `LocallyIncomplete` until the content was fetched through this object.
  Framework::FileAttributes Attributes() const override;
  QDateTime DateCreated() const override { return Record().CreatedDateTime; }

  bool SupportFormat(const QString& format) const override { return Provider()->SupportFormat(*this, format); }
  /// Empty for the file's own. A format that the cloud cannot deliver changes nothing.
  QString PreferedFormat() const override { return _preferedFormat; }
  void SetPreferedFormat(const QString& format) override;

  bool CanProvideAuthenticatedDownloadUri() const override;
  Task<QUrl> GetAuthenticatedDownloadUriAsync() override;
  Task<bool> IsLocallyCachedAsync() override;
  Task<> EnsureLocallyCompleteAsync() override;
  /// Without `requireLocalCopy`, and without a copy, it reads what it is asked for from the cloud, and keeps nothing.
  Task<std::shared_ptr<ByteStream>> OpenReadAsync(bool requireLocalCopy) override;

  Task<std::shared_ptr<ByteStream>> OpenStreamForReadAsync() override;
  Task<std::shared_ptr<ByteStream>> OpenAsync(FileAccessMode mode) override;
  Task<QByteArray> ReadBytesAsync() override;
  Task<StorageItem> AsStorageItemAsync() override;
  /// Neither of these two fetches the file.
  Task<std::optional<QImage>> GetScaledImageAsThumbnailAsync(int requestedSize) override;
  Task<IvraVideoProperties> GetVideoPropertiesAsync() override;

  Task<> DeleteAsync() override { return DeleteCoreAsync(handle()); }
  using IIvraFile::CopyAsync;
  Task<std::shared_ptr<IIvraFile>> CopyAsync(std::shared_ptr<IIvraFolder> destination, QString newName,
                                             NameCollisionOption option) override;

  /// For providers that have the content at hand, or have just thrown it away.
  void SetContentFile(std::shared_ptr<IIvraFile> file) { _content = std::move(file); }

 private:
  Task<std::shared_ptr<IIvraFile>> getContentFileAsync();
  Task<std::shared_ptr<IIvraFile>> fetchAsync();
  Task<std::shared_ptr<IIvraFile>> findContentFileAsync();
  Task<std::shared_ptr<IIvraFile>> copyInCloudAsync(std::shared_ptr<IvraCloudFolder> destination, QString newName,
                                                    NameCollisionOption option);

  std::shared_ptr<IIvraFile> _content;  // Once it is known to be complete.
  std::optional<Task<std::shared_ptr<IIvraFile>>> _fetch;
  QString _preferedFormat;
};

}  // namespace Ivra::Cloud::Core

namespace Ivra {
using Cloud::Core::IvraCloudFile;
}
