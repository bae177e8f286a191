#include "Ivra.Core.UI/Services/Sources/UniverseService.h"

#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Core.UI/Storage/Universes/LocalUniverseSourceStore.h"
#include "Ivra.Core/IvraUri.h"
#include "Ivra.Framework/Storage/FindByName.h"

namespace Ivra::Core::UI {
namespace {

bool isSame(const QString& a, const QString& b) { return a.compare(b, Qt::CaseInsensitive) == 0; }

}  // namespace

UniverseService::UniverseService(std::shared_ptr<ISettings> settings, ReadStorageSettings storageSettings,
                                 std::shared_ptr<Platform::IDriveWatcher> drives)
    : _settings(std::move(settings)),
      _storageSettings(std::move(storageSettings)),
      _drives(MakeShared<StorageDeviceMonitor>(std::move(drives))) {
  _subscriptions += _drives->DeviceAdded.Subscribe(std::bind_front(&UniverseService::onDriveAdded, this));
  _subscriptions += _drives->DeviceRemoved.Subscribe(std::bind_front(&UniverseService::onDriveRemoved, this));
}

Task<> UniverseService::loadAllSourcesAsync() {
  const auto self = shared_from_this();
  logger.Debug("Load all sources");
  addSamplesAndDocuments();
  const auto picked = LocalUniverseSourceStore::Discovery();
  for (const QString& path : picked.GetAllPaths())
    if (const auto folder = picked.TryGet(path)) co_await addCustomSourceAsync(folder);
  co_await registerAppSettingsSourcesAsync();
  co_await _drives->StartMonitoringAsync();
  co_await loadCloudUniverseSourcesAsync();
  checkDefaultSource();
}

void UniverseService::checkDefaultSource() {
  const QString wanted = _settings->Get(Settings::Start::Sources::DefaultUId);
  if (wanted.isEmpty() || first(&IUniverseSource::IsStartingSource) || mayComeBack(wanted)) return;
  logger.Warn("No sources are matching the defined default source " + wanted +
              ", resetting kova.start.sources.default setting");
  _settings->Set(Settings::Start::Sources::Default, {});
}

/// A drive may be plugged in again, and a cloud be within reach.
bool UniverseService::mayComeBack(const QString& sourceUId) const {
  const QString provider = IvraUri::GetUnescapedPart(sourceUId, 0);
  return provider == NameOf(UniverseOrigin::RemovableDevice) ||
         (provider != NameOf(UniverseOrigin::CustomUserLocalLocation) && !_providerLoads.contains(provider));
}

void UniverseService::RemoveSource(Source source) {
  const auto picked = LocalUniverseSourceStore::Discovery();
  if (source->Origin() == UniverseOrigin::CustomUserLocalLocation && picked.Contains(source->RelativeId())) {
    logger.Info("Remove custom location " + source->RelativeId());
    picked.Remove(source->RelativeId());
  }
  if (const auto cloud = std::dynamic_pointer_cast<ICloudUniverseSource>(source)) {
    try {
      const StorageProviderInfo* provider = findProvider(source->ProviderId());
      if (!provider) throw InvalidOperationException("There is no provider " + source->ProviderId());
      provider->Provider->OnSourceRemoved(cloud);
    } catch (const std::exception&) {
      logger.Warn("Error OnSourceRemoved from provider", std::current_exception());
    }
  }
  takeOut(source);
  if (source->IsStartingSource()) _settings->Set(Settings::Start::Sources::Default, {});
}

void UniverseService::takeOut(Source source) {
  logger.Info("remove universe source " + source->UId());
  _sources.Remove(source);
}

UniverseService::Source UniverseService::GetSourceByPath(const QString& path) const {
  const QString providerId = IvraUri::GetUnescapedPart(path, 0);
  QString relativeId = IvraUri::GetUnescapedPart(path, 1);
  if (const StorageProviderInfo* provider = findProvider(providerId, Qt::CaseInsensitive))
    relativeId = provider->Provider->GetRegisteredRelativeId(relativeId);

  // Two folders here may differ in nothing but their letter case or how their accents are stored.
  const auto find = [&](const auto& isIt) {
    return first([&](const IUniverseSource& source) {
      return isSame(source.ProviderId(), providerId) && isIt(source.RelativeId(), relativeId);
    });
  };
  const Source exact = find(std::equal_to<QString>());
  return exact ? exact : find(Framework::IsSameName);
}

Task<std::shared_ptr<IUniverseInfo>> UniverseService::TryFindUniverseByPathAsync(QString path) {
  const auto self = shared_from_this();
  logger.Info("Looking for universe " + path);
  co_await EnsureSourcesLoadedAsync();

  const bool anywhere = isSame(IvraUri::GetUnescapedPart(path, 0), NameOf(UniverseOrigin::Any));
  for (const Source& source : anywhere ? _sources.Snapshot() : std::vector{GetSourceByPath(path)}) {
    if (!source) continue;
    if (const auto universe = co_await source->GetUniverseAsync(IvraUri::GetUnescapedPart(path, 2))) {
      logger.Info("Found universe " + universe->UId());
      co_return universe;
    }
  }
  // The empty universe is not missed: a package from somebody else names theirs.
  if (!path.endsWith(StorageNames::EmptyUniverseFolder)) logger.Warn("Universe " + path + " not found");
  co_return nullptr;
}

Task<std::shared_ptr<IProjectFileInfo>> UniverseService::TryFindProjectByPathAsync(QString path) {
  logger.Info("Looking for project " + path);
  const std::optional<QString> universePath = IvraUri::GetRootParts(path, 3);
  if (!universePath) co_return nullptr;
  const auto universe = co_await TryFindUniverseByPathAsync(*universePath);
  if (!universe) co_return nullptr;

  const auto file = co_await universe->GetProjectFileAsync(IvraUri::GetUnescapedPart(path, 3));
  if (file)
    logger.Info("Found store project " + file->UId());
  else
    logger.Warn("Project " + path + " not found");
  co_return file;
}

UniverseService::Source UniverseService::first(const std::function<bool(const IUniverseSource&)>& matches) const {
  const auto found = std::ranges::find_if(_sources, [&](const Source& source) { return matches(*source); });
  return found == _sources.end() ? nullptr : *found;
}

UniverseService::Source UniverseService::firstOf(UniverseOrigin origin) const {
  return first([origin](const IUniverseSource& source) { return source.Origin() == origin; });
}

}  // namespace Ivra::Core::UI
