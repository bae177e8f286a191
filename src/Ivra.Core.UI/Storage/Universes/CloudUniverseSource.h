#pragma once

#include "Ivra.Core.UI/Storage/Universes/UniverseSource.h"
#include "Ivra.Framework/Core/Async/AsyncLock.h"
#include "Ivra.Sdk/Accounts/CloudSignIn.h"
#include "Ivra.Sdk/Universes/ICloudUniverseSource.h"

namespace Ivra::Core::UI {

/// A library in a cloud, whose folders a plug-in provides.
class CloudUniverseSource final : public UniverseSourceBase, public ICloudUniverseSource {
 public:
  CloudUniverseSource(UniverseSourceNames names, StorageProviderInfo provider, bool readOnly, std::any connectionInfo,
                      ReadStorageSettings settings = DefaultStorageSettings);

  QString ProviderId() const override { return _provider.Id; }
  QString ToString() const override;
  bool ReadOnly() const override { return _readOnly; }
  Task<std::shared_ptr<IIvraFolder>> GetFolderAsync() override;
  void Invalidate() override;

  /// Null where nobody signs in by an account.
  std::shared_ptr<ICloudSignIn> SignIn() const { return std::dynamic_pointer_cast<ICloudSignIn>(_provider.Provider); }

  const std::any& ConnectionInfo() const override { return _connectionInfo; }
  bool CanBackgroundUpdate() const override { return _provider.BackgroundCacheUpdater != nullptr; }
  std::shared_ptr<IBackgroundUpdateProgress> BackgroundUpdateProgress() const override;
  Task<BackgroundUpdateEndStatus> StartOrAttachBackgroundUpdateAsync(SourceCacheUpdateMode mode) override;
  Task<std::optional<QDateTime>> GetLastBackgroundUpdateDateAsync() override;

 private:
  class UpdateProgress;

  Task<std::shared_ptr<IIvraFolder>> GetRootFolderAsync() override;
  Task<BackgroundUpdateEndStatus> updateAsync(SourceCacheUpdateMode mode);

  StorageProviderInfo _provider;
  bool _readOnly;
  std::any _connectionInfo;
  std::shared_ptr<IIvraFolder> _rootFolder;
  std::shared_ptr<IIvraFolder> _folder;
  AsyncLock _folderLock;
  std::shared_ptr<UpdateProgress> _progress;
  std::optional<Task<BackgroundUpdateEndStatus>> _update;
};

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::CloudUniverseSource;
}
