#include "Ivra.Core.UI/Storage/Universes/CloudUniverseSource.h"

#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Ownership.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"

namespace Ivra::Core::UI {

class CloudUniverseSource::UpdateProgress final : public IBackgroundUpdateProgress {
 public:
  BackgroundUpdateStatus Status() const override { return _status; }
  BackgroundUpdateEndStatus EndStatus() const override { return _endStatus; }
  void Reset() override { Set(BackgroundUpdateStatus::NotStarted); }

  void Set(BackgroundUpdateStatus status, BackgroundUpdateEndStatus endStatus = BackgroundUpdateEndStatus::Undefined) {
    if (status == _status && endStatus == _endStatus) return;
    _status = status;
    _endStatus = endStatus;
    Logger("UniverseSource[CloudProvider]")
        .Info(status == BackgroundUpdateStatus::Done ? Format("Ended ({0})", NameOf(endStatus)) : NameOf(status));
    Changed.Raise();
  }

 private:
  BackgroundUpdateStatus _status = BackgroundUpdateStatus::NotStarted;
  BackgroundUpdateEndStatus _endStatus = BackgroundUpdateEndStatus::Undefined;
};

CloudUniverseSource::CloudUniverseSource(UniverseSourceNames names, StorageProviderInfo provider, bool readOnly,
                                         std::any connectionInfo, ReadStorageSettings settings)
    : UniverseSourceBase(UniverseOrigin::CloudProvider, std::move(names), std::move(settings)),
      _provider(std::move(provider)),
      _readOnly(readOnly),
      _connectionInfo(std::move(connectionInfo)),
      _progress(std::make_shared<UpdateProgress>()) {}

QString CloudUniverseSource::ToString() const { return _provider.Name + " > " + Category() + " > " + Name(); }

Task<std::shared_ptr<IIvraFolder>> CloudUniverseSource::GetRootFolderAsync() {
  const auto self = SharedFrom(this);
  if (_rootFolder) co_return _rootFolder;
  const Subscription hold = co_await _folderLock.LockAsync();
  if (!_rootFolder) _rootFolder = co_await _provider.Provider->GetRootFolderAsync(self, _progress);
  co_return _rootFolder;
}

Task<std::shared_ptr<IIvraFolder>> CloudUniverseSource::GetFolderAsync() {
  const auto self = SharedFrom(this);
  if (_folder) co_return _folder;
  const Subscription hold = co_await _folderLock.LockAsync();
  if (_folder) co_return _folder;
  if (const auto root = co_await GetRootFolderAsync())
    _folder = co_await root->TryGetFolderAsync(StorageNames::ProductFolder);
  co_return _folder;
}

void CloudUniverseSource::Invalidate() {
  if (const auto root = std::dynamic_pointer_cast<IIvraCloudFolder>(_rootFolder)) {
    root->InvalidateChildren();
    root->SetCacheStrategy(CloudFolderCacheStrategy::PreferCloud);
  }
  _folder.reset();
}

std::shared_ptr<IBackgroundUpdateProgress> CloudUniverseSource::BackgroundUpdateProgress() const { return _progress; }

Task<BackgroundUpdateEndStatus> CloudUniverseSource::StartOrAttachBackgroundUpdateAsync(SourceCacheUpdateMode mode) {
  if (!CanBackgroundUpdate()) return TaskFromResult(BackgroundUpdateEndStatus::Undefined);
  if (_update && _progress->Status() == BackgroundUpdateStatus::Running) return *_update;

  const Task<BackgroundUpdateEndStatus> update = updateAsync(mode);
  _update = update;
  _progress->Set(BackgroundUpdateStatus::Running);
  return update;
}

Task<BackgroundUpdateEndStatus> CloudUniverseSource::updateAsync(SourceCacheUpdateMode mode) {
  const auto self = SharedFrom(this);
  co_await Yield();  // Until it is known to be running.
  try {
    const auto result = co_await _provider.BackgroundCacheUpdater->UpdateSourceCacheAsync(self, _progress, mode);
    _progress->Set(BackgroundUpdateStatus::Done, result);
    co_return result;
  } catch (...) {
    Log().Error("StartOrAttachBackgroundUpdateAsync", std::current_exception());
    _progress->Set(BackgroundUpdateStatus::Done, BackgroundUpdateEndStatus::Error);
    throw;
  }
}

Task<std::optional<QDateTime>> CloudUniverseSource::GetLastBackgroundUpdateDateAsync() {
  const auto self = SharedFrom(this);
  try {
    if (CanBackgroundUpdate())
      co_return co_await _provider.BackgroundCacheUpdater->GetLastBackgroundUpdateDateAsync(self);
  } catch (...) {
    Log().Warn("Failed to get last background update date", std::current_exception());
  }
  co_return std::nullopt;
}

}  // namespace Ivra::Core::UI
