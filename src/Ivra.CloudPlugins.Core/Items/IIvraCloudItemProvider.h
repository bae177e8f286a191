#pragma once
#include "Ivra.CloudPlugins.Core/CloudResult.h"
#include "Ivra.CloudPlugins.Core/Store/CloudItem.h"
#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"

namespace Ivra::Cloud::Core {

class IvraCloudFile;
class IvraCloudFolder;
class IvraCloudItem;

/// What the service does where the name is taken. It is sent these names.
enum class ConflictBehavior { Fail, Replace, Rename };

constexpr auto NamesOf(ConflictBehavior) {
  using enum ConflictBehavior;
  return Framework::EnumNames<ConflictBehavior>({{Fail, "fail"}, {Replace, "replace"}, {Rename, "rename"}});
}

/// A cloud storage, as its folders and files meet it. Failures come in the results.
class IIvraCloudItemProvider {
 public:
  virtual ~IIvraCloudItemProvider() = default;

  virtual CloudFolderCacheStrategy DefaultFolderCacheStrategy() const = 0;
  /// The file on this computer that holds the content, fetched if need be. With `cacheOnly`, whatever copy there is.
  virtual Task<CloudResult<std::shared_ptr<IIvraFile>>> GetContentAsync(std::shared_ptr<IvraCloudFile> file,
                                                                        bool cacheOnly) = 0;
  virtual Task<CloudResult<QImage>> GetFileThumbnailAsync(std::shared_ptr<IvraCloudFile> file) = 0;
  /// The folder's record with its children. Without a strategy, by the folder's own.
  virtual Task<CloudResult<CloudItem>> GetFolderItemAsync(std::shared_ptr<IvraCloudFolder> folder,
                                                          std::optional<CloudFolderCacheStrategy> strategy = {}) = 0;
  /// Without a dot.
  virtual bool SupportFormat(const IvraCloudFile& file, const QString& format) const = 0;
  virtual bool IsNotFoundError(const CloudResponse& response) const = 0;
  /// Of the record only the metadata.
  virtual Task<> SaveMetadataAsync(CloudItem item) = 0;
};

/// What a provider that can write is too. Each operation ends when the local copy knows of it.
class IIvraCloudItemWriteProvider {
 public:
  virtual ~IIvraCloudItemWriteProvider() = default;

  virtual Task<CloudResult<std::shared_ptr<IvraCloudFolder>>> AddFolderAsync(std::shared_ptr<IvraCloudFolder> parent,
                                                                             QString name,
                                                                             ConflictBehavior conflict) = 0;
  virtual Task<CloudResult<std::shared_ptr<IvraCloudFile>>> CopyAsync(std::shared_ptr<IvraCloudFile> file,
                                                                      std::shared_ptr<IvraCloudFolder> destination,
                                                                      QString newName) = 0;
  virtual Task<CloudResponse> DeleteAsync(std::shared_ptr<IvraCloudItem> item) = 0;
  virtual Task<CloudResult<std::shared_ptr<IvraCloudFile>>> UploadFileAsync(std::shared_ptr<IvraCloudFolder> folder,
                                                                            QString name,
                                                                            std::shared_ptr<IIvraFile> source,
                                                                            ConflictBehavior conflict) = 0;
  /// Gives the item's new record.
  virtual Task<CloudResult<CloudItem>> RenameAsync(std::shared_ptr<IvraCloudItem> item, QString newName) = 0;
};

/// What a provider is too whose files can be read from an address that needs no sign-in.
class IIvraCloudItemAuthenticatedDownloadUriProvider {
 public:
  virtual ~IIvraCloudItemAuthenticatedDownloadUriProvider() = default;
  virtual Task<CloudResult<QUrl>> GetAuthenticatedDownloadUriAsync(std::shared_ptr<IvraCloudFile> file) = 0;
};

/// Small sets of values that the application keeps in the user's cloud, by name.
class ICloudAppDataProvider {
 public:
  virtual ~ICloudAppDataProvider() = default;

  template <class T>
  Task<CloudResult<T>> GetAppDataAsync(QString name) {
    const CloudResult<Json> stored = co_await ReadAppDataAsync(std::move(name));
    try {
      co_return CloudResult<T>::Wrap(stored, [](const Json& json) { return FromJson<T>(json); });
    } catch (const Framework::JsonException&) {
      co_return CloudResult<T>::Ko(std::current_exception());
    }
  }
  template <class T>
  Task<CloudResponse> SetAppDataAsync(QString name, const T& value) {
    return WriteAppDataAsync(std::move(name), ToJson(value));
  }

 protected:
  virtual Task<CloudResult<Json>> ReadAppDataAsync(QString name) = 0;
  virtual Task<CloudResponse> WriteAppDataAsync(QString name, Json value) = 0;
};

}  // namespace Ivra::Cloud::Core

namespace Ivra {
using Cloud::Core::ConflictBehavior, Cloud::Core::ICloudAppDataProvider, Cloud::Core::IIvraCloudItemProvider,
    Cloud::Core::IIvraCloudItemWriteProvider;
}
