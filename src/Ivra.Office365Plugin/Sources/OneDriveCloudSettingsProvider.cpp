#include "Ivra.Office365Plugin/Sources/OneDriveCloudSettingsProvider.h"

#include "Ivra.CloudPlugins.Core.MS/Graph/GraphException.h"
#include "Ivra.Framework/Core/Text/Format.h"

namespace Ivra::Office365Plugin {
namespace {

using namespace Cloud::Core::MS;

constexpr Logger logger{"OneDriveCloudSettingsProvider"};

constexpr auto SettingsName = "onedrive_settings", SourcesKey = "Sources";

QString idOf(const Json& source) { return MSCloudSourceId::Parse(source["RelativeId"].ToText()).ToString(); }

}  // namespace

Task<bool> OneDriveCloudSettingsProvider::hasMSCloudAccessAsync() {
  const Task<bool> check = _accounts->CheckOrganizationAccountAsync();
  co_return !co_await FailureOf(check) && check.Result();
}

/// In the lock.
Task<> OneDriveCloudSettingsProvider::loadRoamingSettingsAsync() {
  if (!co_await hasMSCloudAccessAsync()) co_return;
  logger.Info("Try to load OneDrive roaming settings");
  const CloudResult<Json> stored = co_await _storage->GetAppDataAsync<Json>(SettingsName);
  if (stored.IsSuccess()) {
    const Json& sources = (*stored.Result)[SourcesKey];
    const bool isNew = stored.Result->AsObject() && !stored.Result->AsObject()->Contains(SourcesKey);
    if (!sources.AsArray() && !isNew) {
      logger.Warn("Failed to read OneDrive cloud settings, null sources.");
      co_return;
    }
    _settings = stored.Result;
    logger.Info(Format("OneDrive cloud settings loaded with {0} source(s).",
                       sources.AsArray() ? sources.AsArray()->size() : 0));
  } else if (MatchGraphError(stored, GraphExceptionErrorCodes::ItemNotFound)) {
    logger.Info("No roaming settings found.");
    _settings = JsonObject();
  } else {
    logger.Warn("Failed to get OneDrive cloud settings.", stored.Exception);
  }
}

Task<std::vector<OneDriveSettingSourceData>> OneDriveCloudSettingsProvider::GetSourcesAsync() {
  const auto self = shared_from_this();
  if (!_settings) {
    const Subscription hold = co_await _lock.LockAsync();
    if (!_settings) co_await loadRoamingSettingsAsync();
  }
  std::vector<OneDriveSettingSourceData> sources;
  const Json settings = _settings.value_or(Json());
  if (const JsonArray* entries = settings[SourcesKey].AsArray())
    for (const Json& entry : *entries) {
      const auto source = TryFromJson<OneDriveSettingSourceData>(entry);
      if (source && source->IsValid())
        sources.push_back(*source);
      else
        logger.Warn("A source of the OneDrive cloud settings cannot be read, and is left out.");
    }
  co_return sources;
}

Task<> OneDriveCloudSettingsProvider::AddSourceAsync(OneDriveSettingSourceData source) {
  return updateSettingsAsync([source](JsonArray& sources) {
    const bool isKnown = std::ranges::any_of(sources, [&](const Json& other) {
      return idOf(other) == MSCloudSourceId::Parse(source.RelativeId).ToString();
    });
    if (!isKnown) sources.append(ToJson(source));
  });
}

Task<> OneDriveCloudSettingsProvider::RemoveSourceAsync(QString relativeId) {
  return updateSettingsAsync([id = MSCloudSourceId::Parse(relativeId).ToString()](JsonArray& sources) {
    sources.removeIf([&](const Json& source) { return idOf(source) == id; });
  });
}

Task<> OneDriveCloudSettingsProvider::updateSettingsAsync(std::function<void(JsonArray&)> update) {
  const auto self = shared_from_this();
  const Subscription hold = co_await _lock.LockAsync();
  try {
    if (!_settings) co_await loadRoamingSettingsAsync();
    if (!_settings) co_return;
    JsonObject settings = _settings->AsObject() ? *_settings->AsObject() : JsonObject();
    JsonArray sources = settings[SourcesKey].AsArray() ? *settings[SourcesKey].AsArray() : JsonArray();
    update(sources);
    settings.Set(SourcesKey, sources);
    _settings = settings;
    co_await tryToSaveRoamingSettingsAsync();
  } catch (const std::exception&) {
    logger.Error("Failed to update settings", std::current_exception());
  }
}

/// The list keeps the change, so that the next success stores it too.
Task<> OneDriveCloudSettingsProvider::tryToSaveRoamingSettingsAsync() {
  logger.Info("Saving OneDrive roaming settings");
  const CloudResponse response = co_await _storage->SetAppDataAsync(SettingsName, *_settings);
  if (response.IsSuccess())
    logger.Info("OneDrive cloud settings saved.");
  else
    logger.Warn("OneDrive cloud settings failed.", response.Exception);
}

}  // namespace Ivra::Office365Plugin
