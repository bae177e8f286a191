#pragma once
#include "Ivra.Core.UI/Storage/ProgressInfo.h"
#include "Ivra.Core.UI/Storage/StorageDeviceMonitor.h"
#include "Ivra.Core.UI/Storage/Universes/UniverseSource.h"
#include "Ivra.Framework/Core/Async/AsyncLazy.h"
#include "Ivra.Framework/Core/Collections/ObservableCollection.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Ivra.Sdk/Universes/ICloudStoragePlugin.h"
#include "Ivra.Sdk/Universes/IProjectFileInfo.h"

namespace Ivra::Core::UI {

/// The one list of places that hold universes. A path names one of them, a universe or a project:
/// "<provider>/<source's relative id>/<universe>/<project>", each part escaped.
class UniverseService final : public Sdk::IUniverseCloudSourceRegistar,
                              public std::enable_shared_from_this<UniverseService> {
 public:
  using Source = std::shared_ptr<IUniverseSource>;

  UniverseService(std::shared_ptr<ISettings> settings, ReadStorageSettings storageSettings,
                  std::shared_ptr<Platform::IDriveWatcher> drives);

  // The list (UniverseService.cpp).

  /// In the order in which they are shown. Drives come and go by themselves.
  const ObservableCollection<Source>& Sources() const { return _sources; }
  /// Once: the samples, the documents, the folders that were added or that the settings name, drives, and clouds.
  Task<> EnsureSourcesLoadedAsync() { return _loading.EnsureInitializedAsync(); }
  /// A folder that was added is forgotten, and a cloud's plug-in is told. Others come back at the next start.
  void RemoveSource(Source source);

  /// Each is null where there is none. The provider "any" looks for the universe in all sources.
  Source GetSourceByPath(const QString& path) const;
  Task<std::shared_ptr<IUniverseInfo>> TryFindUniverseByPathAsync(QString path);
  Task<std::shared_ptr<IProjectFileInfo>> TryFindProjectByPathAsync(QString path);

  // Folders and drives (LocalSources.cpp).

  /// Looks which of the disks can be written to now: their sources are `ReadOnly` otherwise. The universe is the one
  /// that a project wants to be saved in.
  Task<> LookAtDisksAsync(std::shared_ptr<IUniverseInfo> universe);

  /// A folder that holds universes, now and at later starts. Gives its source, which may have been there already.
  /// Fails where there is no such folder.
  Task<Source> AddCustomLocalSourceAsync(FilePath folder);
  /// Lets that folder stand for a path that the settings name.
  Task<Source> AutoLocalSourceAsync(FilePath folder, QString requestedPath);

  Task<bool> CheckSampleUniversesPresenceAsync();
  /// Into the documents.
  Task<> ExtractSampleUniversesAsync(StoreProgressInfo progress);

  // Clouds (CloudSources.cpp).

  void AddSourceProvider(StorageProviderInfo provider) { _providers.push_back(std::move(provider)); }
  const std::vector<StorageProviderInfo>& GetSourceProviders() const { return _providers; }
  /// Has the plug-in that a link names add the library. Fails for one that is not there.
  Task<> AddSourceAsync(Sdk::UniverseSourceActivationAttributes attributes);
  /// Brings the local copies of all up to date. Needs no other source to be loaded.
  Task<> BackgroundUpdateCloudSourcesAsync();

  std::vector<std::shared_ptr<ICloudUniverseSource>> GetCloudSources(
      const Sdk::ICloudSourcesProvider& provider) const override;
  std::shared_ptr<ICloudUniverseSource> RegisterCloudSource(const Sdk::ICloudSourcesProvider& provider,
                                                            Sdk::CloudSourceDescription source) override;
  void UnregisterCloudSource(const std::shared_ptr<ICloudUniverseSource>& source) override { takeOut(source); }

 private:
  static constexpr Logger logger{"UniverseService"};

  Task<> loadAllSourcesAsync();
  void checkDefaultSource();
  bool mayComeBack(const QString& sourceUId) const;
  void takeOut(Source source);
  /// Null where none matches.
  Source first(const std::function<bool(const IUniverseSource&)>& matches) const;
  Source firstOf(UniverseOrigin origin) const;

  Source addLocalSource(std::shared_ptr<IIvraFolder> root, std::shared_ptr<IIvraFolder> location, UniverseOrigin origin,
                        UniverseSourceNames names);
  void addSamplesAndDocuments();
  /// Gives the one that is there, where a source lists that folder already.
  Task<Source> addCustomSourceAsync(std::shared_ptr<IIvraFolder> location);
  Task<> registerAppSettingsSourcesAsync();
  void onDriveAdded(const QString& id, const std::shared_ptr<IIvraFolder>& root);
  void onDriveRemoved(const QString& id);

  Task<> loadCloudUniverseSourcesAsync();
  Task<> loadSourcesOfAsync(StorageProviderInfo provider);
  /// Null where there is none.
  const StorageProviderInfo* findProvider(const QString& id, Qt::CaseSensitivity letterCase = Qt::CaseSensitive) const;
  const StorageProviderInfo& recordOf(const Sdk::ICloudSourcesProvider& provider) const;

  std::shared_ptr<ISettings> _settings;
  ReadStorageSettings _storageSettings;
  std::shared_ptr<StorageDeviceMonitor> _drives;
  ObservableCollection<Source> _sources;
  std::vector<StorageProviderInfo> _providers;
  /// By the provider's id: the loads that are running, or have succeeded.
  std::map<QString, Task<>> _providerLoads;
  AsyncInitializer _loading{[this] { return loadAllSourcesAsync(); }};
  Subscription _awaitingSettingsSources;
  Subscriptions _subscriptions;
};

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::UniverseService;
}
