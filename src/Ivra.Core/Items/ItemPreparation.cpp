#include "Ivra.Core/Images/FileMaskInfo.h"
#include "Ivra.Core/Images/PackagedImage.h"
#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"

// An item's way from set up to prepared. Whatever a step throws once its token has stopped counts as giving up.
namespace Ivra::Core {
namespace {

constexpr Logger logger{"Item"};

std::shared_ptr<IIvraCloudFile> cloudFileOf(const std::shared_ptr<Resource>& resource) {
  return resource ? std::dynamic_pointer_cast<IIvraCloudFile>(resource->File()) : nullptr;
}

std::shared_ptr<ImageInfo> pictureOf(const std::shared_ptr<Resource>& sideFile) {
  return sideFile ? ImageInfo::Of(sideFile->File()) : nullptr;
}

}  // namespace

Task<> Item::EnsureLoadedAsync(ItemProgressInfo progress) {
  const auto self = shared_from_this();
  co_await _loading.JoinAsync(std::move(progress), std::bind_front(&Item::loadAsync, self));
}

Task<> Item::EnsurePreparedAsync(ItemProgressInfo progress, bool allowStreaming) {
  const auto self = shared_from_this();
  _allowStreaming = allowStreaming;
  if (allowStreaming && _download) _download->SetResult();
  co_await EnsureLoadedAsync(progress);
  if (_state == ItemState::Error) co_return;
  // A folder shows that of its first item: a deck, perhaps, which LibreOffice has yet to draw.
  const bool needsPreview = IsVisible() && TypeId() != QLatin1String(Sdk::CoreItemExtensionInfos::Folder);
  if (needsPreview) co_await WaitAsync(EnsurePreviewLoadedAsync(), progress.CancellationToken);
  co_await _preparing.JoinAsync(progress, std::bind_front(&Item::prepareAsync, self));
}

Task<> Item::EnsurePreviewLoadedAsync() {
  const auto self = shared_from_this();
  co_await _previewing.JoinAsync({}, [self](const ItemProgressInfo&) { return self->initPreviewAsync(); });
}

Task<> Item::EnsureExtensionFullyPreparedAsync(ItemProgressInfo progress) {
  const auto extension = Extension<Sdk::IBackgroundPreparation>();
  if (!extension) co_return;
  try {
    co_await EnsureLoadedAsync({.CancellationToken = progress.CancellationToken});
    if (_state != ItemState::Error) co_await extension->EnsureFullyPreparedAsync(progress);
  } catch (const std::exception&) {
    ThrowIfStopped(progress.CancellationToken);
    logger.Error("error while ensure fully prepared " + ToString(), std::current_exception());
    OnError(ReasonOf(std::current_exception()));
  }
}

Task<> Item::loadAsync(ItemProgressInfo progress) {
  const ItemState before = std::exchange(_state, ItemState::Loading);
  try {
    if (const auto loader = _loader) co_await loader->LoadAsync(shared_from_this(), progress);
    _loader.reset();
    if (_resource) _resource->EnsureReadable();
    co_await downloadAsync(progress);
    if (_state == ItemState::Loading) _state = ItemState::Loaded;
  } catch (const std::exception&) {
    _state = before;
    ThrowIfStopped(progress.CancellationToken);
    _loader.reset();
    OnError(MessageOf(std::current_exception()));
  }
}

Task<> Item::downloadAsync(ItemProgressInfo progress) {
  if (const auto file = cloudFileOf(_resource); file && !(_allowStreaming && PreferCloudStreaming)) {
    progress.OnProgress(Res::Format("Item.DownloadingFormat", file->Name()));
    const TaskSource<> download;
    download.Follow(file->EnsureLocallyCompleteAsync());
    if (PreferCloudStreaming) _download = download;
    co_await download.GetTask();
    _download.reset();
  }
  std::vector<Task<>> downloads;
  for (const FileResource& sideFile : _metadata->GetFileResources())
    if (const auto file = cloudFileOf(sideFile.Resource)) downloads.push_back(file->EnsureLocallyCompleteAsync());
  co_await WhenAll(std::move(downloads));
}

Task<> Item::prepareAsync(ItemProgressInfo progress) {
  if (_state == ItemState::Error) co_return;
  _errorDescription.clear();
  _state = ItemState::Preparing;
  try {
    co_await setMaskAsync();
    if (_extension) co_await _extension->PrepareAsync(progress);
    ApplyMetadata(*_metadata);
    if (_state == ItemState::Preparing) _state = ItemState::Prepared;
  } catch (const std::exception&) {
    _state = ItemState::Loaded;
    ThrowIfStopped(progress.CancellationToken);
    logger.Error("error while preparing " + ToString(), std::current_exception());
    OnError(ReasonOf(std::current_exception()));
  }
}

Task<> Item::setMaskAsync() {
  const QString name = "mask";
  std::shared_ptr<Core::Resource> mask = _metadata->GetFileResource(name);
  if (const auto parent = Parent(); parent && !mask) mask = parent->Metadata().GetFileResource(name);
  if (!mask || !mask->File()) co_return;
  try {
    _mask = co_await FileMaskInfo::CreateFromAsync(mask->File());
  } catch (const std::exception&) {
    logger.Warn("An error occured while trying to set mask", std::current_exception());
  }
}

Task<std::shared_ptr<ImageInfo>> Item::GetExtensionPreviewAsync() const {
  const auto self = shared_from_this();
  if (_extension)
    if (const auto own = co_await _extension->GetPreviewAsync()) co_return own;
  const QString& ofKind = ExtensionInfo().Preview;
  co_return ofKind.isEmpty() ? nullptr : PackagedImage(ofKind);
}

Task<> Item::initPreviewAsync() {
  try {
    _icon = pictureOf(_metadata->GetFileResource(DefaultMetadata::Icon));
    if (_icon) co_return;
    _preview = pictureOf(_metadata->GetFileResource(DefaultMetadata::Preview));
    if (!_preview) _preview = co_await GetExtensionPreviewAsync();

    TimeSlice slice;
    for (const auto& child : _content.Snapshot()) {
      if (_icon || _preview) break;
      if (!child->IsVisible()) continue;
      co_await child->EnsurePreviewLoadedAsync();
      _icon = child->Icon();
      if (!_icon) _preview = child->Preview();
      co_await slice.GiveWayAsync();
    }
  } catch (const std::exception&) {
    logger.Warn("error while get preview for " + ToString(), std::current_exception());
  }
}

}  // namespace Ivra::Core
