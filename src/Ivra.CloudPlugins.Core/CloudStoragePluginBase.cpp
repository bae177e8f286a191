#include "Ivra.CloudPlugins.Core/CloudStoragePluginBase.h"

namespace Ivra::Cloud::Core {

void CloudStoragePlugin::InitializeSettings() {
  _section = Resolve<ISettings>()->RequestPluginSettingsSection(SettingsKey());
}

std::shared_ptr<ICloudUniverseSource> CloudStoragePlugin::Register(const CloudSettingSourceDataBase& source) {
  return Resolve<Sdk::IUniverseCloudSourceRegistar>()->RegisterCloudSource(*this,
                                                                           {.RelativeId = source.RelativeId,
                                                                            .Name = source.Name,
                                                                            .Category = source.Category,
                                                                            .Description = source.Description,
                                                                            .SetDefault = source.SetDefault,
                                                                            .ReadOnly = source.ReadOnly,
                                                                            .ConnectionInfo = source.ConnectionInfo});
}

void CloudStoragePlugin::registerAppSettingsSources() {
  try {
    registerListed(*_section);
  } catch (const Exception&) {
    _logger.Error("Could not add app settings section sources", std::current_exception());
  }
}

Task<> CloudStoragePlugin::LoadSourcesAsync() {
  if (_section) {
    registerAppSettingsSources();
    _following = _section->ValueChanged.Subscribe([this](const QString&) { registerAppSettingsSources(); });
  }
  return CompletedTask();
}

Task<> CloudStoragePlugin::ClearCacheAsync(Sdk::ItemProgressInfo progress) {
  co_await ClearFileCacheAsync(std::move(progress));
  for (const auto& source : Resolve<Sdk::IUniverseCloudSourceRegistar>()->GetCloudSources(*this)) {
    source->Invalidate();
    if (const auto update = source->BackgroundUpdateProgress()) update->Reset();
  }
}

}  // namespace Ivra::Cloud::Core
