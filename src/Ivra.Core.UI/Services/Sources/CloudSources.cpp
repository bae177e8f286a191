// The sources that plug-ins bring from clouds.
#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Core.UI/Storage/Universes/CloudUniverseSource.h"
#include "Ivra.Core/IvraUri.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Core::UI {
namespace {

using CloudSource = std::shared_ptr<ICloudUniverseSource>;

/// By category, then by name.
bool comesBefore(const IUniverseSource& a, const IUniverseSource& b) {
  const int byCategory = Framework::CompareForUser(a.Category(), b.Category());
  return (byCategory != 0 ? byCategory : Framework::CompareForUser(a.Name(), b.Name())) < 0;
}

}  // namespace

Task<> UniverseService::loadCloudUniverseSourcesAsync() {
  std::vector<Task<>> loads;
  for (const StorageProviderInfo& provider : _providers) loads.push_back(loadSourcesOfAsync(provider));
  return WhenAll(std::move(loads));
}

/// A provider that fails keeps no other from loading, and is asked again the next time.
Task<> UniverseService::loadSourcesOfAsync(StorageProviderInfo provider) {
  const auto self = shared_from_this();
  if (const auto known = _providerLoads.find(provider.Id); known != _providerLoads.end()) {
    co_await FailureOf(known->second);
    co_return;
  }
  const Task<> load = InvokeAsync([provider] { return provider.Provider->LoadSourcesAsync(); });
  _providerLoads.emplace(provider.Id, load);
  if (const auto failure = co_await FailureOf(load)) {
    logger.Error("Failed to register sources for provider " + provider.Name, failure);
    _providerLoads.erase(provider.Id);
  }
}

Task<> UniverseService::AddSourceAsync(Sdk::UniverseSourceActivationAttributes attributes) {
  const QString id =
      attributes.ProviderId.isEmpty() ? IvraUri::GetUnescapedPart(attributes.Path, 0) : attributes.ProviderId;
  if (const StorageProviderInfo* provider = findProvider(id))
    co_return co_await provider->Provider->AddSourceAsync(IvraUri::GetUnescapedPart(attributes.Path, 1), attributes);

  logger.Error(id.isEmpty() ? "The sourceUid of " + attributes.Path + " returns an empty string."
                            : "Can't find StorageProvider with id : " + id);
  throw Exception(Res::Get("UniverseService.AddSource.Failed"));
}

Task<> UniverseService::BackgroundUpdateCloudSourcesAsync() {
  const auto self = shared_from_this();
  co_await loadCloudUniverseSourcesAsync();

  std::vector<Task<BackgroundUpdateEndStatus>> updates;
  for (const Source& source : _sources.Snapshot())
    if (const CloudSource cloud = std::dynamic_pointer_cast<ICloudUniverseSource>(source);
        cloud && cloud->CanBackgroundUpdate())
      updates.push_back(cloud->StartOrAttachBackgroundUpdateAsync(SourceCacheUpdateMode::Auto));
  logger.Info(Format("Background update {0} cloud source(s)", updates.size()));
  co_await WhenAll(std::move(updates));
  logger.Info("all sources updated in background.");
}

std::vector<CloudSource> UniverseService::GetCloudSources(const Sdk::ICloudSourcesProvider& provider) const {
  const QString id = recordOf(provider).Id;
  std::vector<CloudSource> found;
  for (const Source& source : _sources)
    if (CloudSource cloud = std::dynamic_pointer_cast<ICloudUniverseSource>(source); cloud && cloud->ProviderId() == id)
      found.push_back(std::move(cloud));
  return found;
}

CloudSource UniverseService::RegisterCloudSource(const Sdk::ICloudSourcesProvider& provider,
                                                 Sdk::CloudSourceDescription source) {
  const StorageProviderInfo& record = recordOf(provider);
  const Source known = first([&](const IUniverseSource& other) {
    return other.Origin() == UniverseOrigin::CloudProvider &&
           other.RelativeId().compare(source.RelativeId, Qt::CaseInsensitive) == 0;
  });
  if (known) return std::dynamic_pointer_cast<ICloudUniverseSource>(known);

  logger.Info(Format("Register cloud source {0} > {1} > {2} ({3}) readonly: {4}, setDefault {5}", record.Name,
                     source.Category, source.Name, source.RelativeId, source.ReadOnly, source.SetDefault));
  const auto added = MakeShared<CloudUniverseSource>(
      UniverseSourceNames{source.Name, source.Category, source.Description, source.RelativeId}, record, source.ReadOnly,
      std::move(source.ConnectionInfo), _storageSettings);
  const Source next = first([&](const IUniverseSource& other) {
    return other.Origin() == UniverseOrigin::CloudProvider && !comesBefore(other, *added);
  });
  _sources.Insert(next ? _sources.IndexOf(next) : _sources.Count(), added);
  if (source.SetDefault) _settings->Set(Settings::Start::Sources::Default, added->UId());
  return added;
}

const StorageProviderInfo* UniverseService::findProvider(const QString& id, Qt::CaseSensitivity letterCase) const {
  const auto found =
      std::ranges::find_if(_providers, [&](const auto& each) { return each.Id.compare(id, letterCase) == 0; });
  return found == _providers.end() ? nullptr : &*found;
}

const StorageProviderInfo& UniverseService::recordOf(const Sdk::ICloudSourcesProvider& provider) const {
  const auto found =
      std::ranges::find_if(_providers, [&](const auto& each) { return each.Provider.get() == &provider; });
  if (found == _providers.end()) throw InvalidOperationException("The cloud provider is not registered.");
  return *found;
}

}  // namespace Ivra::Core::UI
