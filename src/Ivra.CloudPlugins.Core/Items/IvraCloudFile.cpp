#include "Ivra.CloudPlugins.Core/Items/IvraCloudFile.h"

#include "Ivra.CloudPlugins.Core/Items/HttpRandomAccessStream.h"
#include "Ivra.CloudPlugins.Core/Items/IvraCloudFolder.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.Framework/Storage/ReadDisk.h"

namespace Ivra::Cloud::Core {
namespace {

QString withoutDots(QString format) {
  while (format.startsWith('.')) format.remove(0, 1);
  return format;
}

Task<bool> isStillThereAsync(std::shared_ptr<IIvraFile> file) {
  const std::optional<FilePath> path = file->DiskPath();
  return path ? ReadDisk(*path, [path] { return Disk::Exists(*path); }) : TaskFromResult(true);
}

}  // namespace

void IvraCloudFile::SetRecord(CloudItem record) {
  const CloudItem& old = Record();
  if (record.LastModifiedDateTime != old.LastModifiedDateTime || record.Size != old.Size) _content.reset();
  CloudStoreItem::SetRecord(std::move(record));
}

Framework::FileAttributes IvraCloudFile::Attributes() const {
  return _content ? Framework::FileAttributes() : Framework::FileAttribute::LocallyIncomplete;
}

void IvraCloudFile::SetPreferedFormat(const QString& format) {
  const QString wanted = withoutDots(format);
  const bool isOwn = wanted.compare(withoutDots(FileType()), Qt::CaseInsensitive) == 0;
  if (!isOwn && !Provider()->SupportFormat(*this, wanted)) return;
  if (std::exchange(_preferedFormat, isOwn ? QString() : wanted) != _preferedFormat) _content.reset();
}

Task<std::shared_ptr<IIvraFile>> IvraCloudFile::getContentFileAsync() {
  const auto self = SharedFrom(this);
  if (const auto known = _content) {
    if (co_await isStillThereAsync(known)) co_return known;
    if (_content == known) _content.reset();  // Somebody has cleared the local copies.
  }
  if (!_fetch || _fetch->IsDone()) _fetch = fetchAsync();
  co_return co_await Task(*_fetch);
}

Task<std::shared_ptr<IIvraFile>> IvraCloudFile::fetchAsync() {
  const auto self = SharedFrom(this);
  const auto parent = ParentFolder();
  const bool cacheOnly = parent && parent->CacheStrategy() == CloudFolderCacheStrategy::CacheOnly;
  const QDateTime version = Record().LastModifiedDateTime;
  const auto result = co_await Provider()->GetContentAsync(self, cacheOnly);
  const std::shared_ptr<IIvraFile> file = result.ResultOrCache().value_or(nullptr);
  const bool isLatest = Record().LastModifiedDateTime == version;  // It may have been listed anew meanwhile.
  if (file && result.IsSuccess() && isLatest) _content = file;
  if (file) co_return file;  // An outdated copy is better than none.
  if (cacheOnly) throw OfflineException(Res::Format("Cloud.NotCopiedYet", Name()));
  if (Framework::Is<OfflineException>(result.Exception))
    throw OfflineException(Res::Format("Cloud.NotOnThisComputer", Name()));
  result.ThrowOnError();
  co_return nullptr;
}

Task<std::shared_ptr<IIvraFile>> IvraCloudFile::findContentFileAsync() {
  const auto self = SharedFrom(this);
  if (_content && co_await isStillThereAsync(_content)) co_return _content;
  co_return (co_await Provider()->GetContentAsync(self, /*cacheOnly=*/true)).ResultOrCache().value_or(nullptr);
}

Task<bool> IvraCloudFile::IsLocallyCachedAsync() { co_return co_await findContentFileAsync() != nullptr; }

Task<> IvraCloudFile::EnsureLocallyCompleteAsync() { co_await getContentFileAsync(); }

Task<std::shared_ptr<ByteStream>> IvraCloudFile::OpenStreamForReadAsync() {
  co_return co_await (co_await getContentFileAsync())->OpenStreamForReadAsync();
}

Task<std::shared_ptr<ByteStream>> IvraCloudFile::OpenAsync(FileAccessMode mode) {
  if (mode != FileAccessMode::Read) return NotSupported<std::shared_ptr<ByteStream>>("write");
  return OpenStreamForReadAsync();
}

Task<std::shared_ptr<ByteStream>> IvraCloudFile::OpenReadAsync(bool requireLocalCopy) {
  const auto self = SharedFrom(this);
  if (requireLocalCopy || !CanProvideAuthenticatedDownloadUri()) co_return co_await OpenReadWithContentTypeAsync();
  if (const auto local = co_await findContentFileAsync()) co_return co_await local->OpenReadWithContentTypeAsync();
  co_return co_await HttpRandomAccessStream::CreateAsync([self] { return self->GetAuthenticatedDownloadUriAsync(); });
}

Task<QByteArray> IvraCloudFile::ReadBytesAsync() {
  co_return co_await (co_await getContentFileAsync())->ReadBytesAsync();
}

Task<StorageItem> IvraCloudFile::AsStorageItemAsync() {
  co_return co_await (co_await getContentFileAsync())->AsStorageItemAsync();
}

Task<std::optional<QImage>> IvraCloudFile::GetScaledImageAsThumbnailAsync(int requestedSize) {
  const auto self = SharedFrom(this);
  try {
    if (const auto local = co_await findContentFileAsync())
      co_return co_await local->GetScaledImageAsThumbnailAsync(requestedSize);
    co_return (co_await Provider()->GetFileThumbnailAsync(self)).ResultOrCache();
  } catch (const Exception&) {
    co_return std::nullopt;
  }
}

Task<IvraVideoProperties> IvraCloudFile::GetVideoPropertiesAsync() {
  const auto self = SharedFrom(this);
  if (const auto local = co_await findContentFileAsync()) co_return co_await local->GetVideoPropertiesAsync();
  co_return {Milliseconds(Record().Duration.value_or(0)), Record().ImageWidth, Record().ImageHeight};
}

bool IvraCloudFile::CanProvideAuthenticatedDownloadUri() const {
  return dynamic_cast<IIvraCloudItemAuthenticatedDownloadUriProvider*>(Provider().get());
}

Task<QUrl> IvraCloudFile::GetAuthenticatedDownloadUriAsync() {
  const auto self = SharedFrom(this);
  auto* const provider = dynamic_cast<IIvraCloudItemAuthenticatedDownloadUriProvider*>(Provider().get());
  if (!provider) co_return {};
  co_return (co_await provider->GetAuthenticatedDownloadUriAsync(self)).GetResultOrThrow();
}

Task<std::shared_ptr<IIvraFile>> IvraCloudFile::CopyAsync(std::shared_ptr<IIvraFolder> destination, QString newName,
                                                          NameCollisionOption option) {
  const auto self = SharedFrom(this);
  if (newName.isEmpty()) newName = Name();
  if (const auto inCloud = std::dynamic_pointer_cast<IvraCloudFolder>(destination))
    co_return co_await copyInCloudAsync(inCloud, newName, option);
  co_return co_await (co_await getContentFileAsync())->CopyAsync(destination, newName, option);
}

Task<std::shared_ptr<IIvraFile>> IvraCloudFile::copyInCloudAsync(std::shared_ptr<IvraCloudFolder> destination,
                                                                 QString newName, NameCollisionOption option) {
  const auto self = SharedFrom(this);
  IIvraCloudItemWriteProvider& writer = GetWriteProvider();
  QStringList names;
  std::shared_ptr<IvraCloudItem> holder;
  for (const auto& item : co_await destination->GetCloudItemsAsync()) {
    names.append(item->Record().Name);
    if (names.last().compare(newName, Qt::CaseInsensitive) == 0) holder = item;
  }
  if (holder && option == NameCollisionOption::FailIfExists) throw AlreadyExistsException(newName + " already exists");
  const bool replaces = holder && option == NameCollisionOption::ReplaceExisting;
  if (replaces && holder.get() == this) co_return self;  // An item is never in its own way.

  const QString free = Framework::UniqueBaseName(names, StemOf(newName), ExtensionOf(newName)) + ExtensionOf(newName);
  auto result = co_await writer.CopyAsync(self, destination, free);
  // Somebody has deleted it, or the cloud refuses: the copy on this computer may be all that can still go there.
  if (!result.IsSuccess() && !IsCancellation(result.Exception))
    if (const auto copy = co_await findContentFileAsync())
      result = co_await writer.UploadFileAsync(destination, free, copy, ConflictBehavior::Fail);
  const std::shared_ptr<IvraCloudFile> copy = result.GetResultOrThrow();
  destination->OnChildAdded(*copy);
  if (replaces) co_await TakePlaceAsync(writer, copy, newName, holder, names << free);
  co_return copy;
}

}  // namespace Ivra::Cloud::Core
