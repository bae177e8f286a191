#pragma once
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Sdk/Settings/ISettings.h"
#include "Ivra.Sdk/Universes/ICloudStoragePlugin.h"

namespace Ivra::Cloud::Core {

/// What a plug-in knows of one of its sources. A derived record says in `IsValid()` whether it can be used.
struct CloudSettingSourceDataBase {
  QString ConnectionInfo;  ///< How the storage is reached; its form is the plug-in's own.
  QString Name;
  QString Category;
  QString Description;
  bool SetDefault = false;
  bool ReadOnly = false;
  QString RelativeId;

  static void Fields(auto& field, auto& self) {
    field("ConnectionInfo", self.ConnectionInfo);
    field("Name", self.Name);
    field("Category", self.Category);
    field("Description", self.Description);
    field("SetDefault", self.SetDefault);
    field("ReadOnly", self.ReadOnly);
    field("RelativeId", self.RelativeId);
  }
};

/// The sources of a cloud's plug-in: those that it registers itself, and those that an administrator lists in the
/// settings as "sources" of the plug-in's section. These are followed; one that disappears there stays.
class CloudStoragePlugin : public Sdk::ICloudStoragePlugin, public Sdk::IPluginCache {
 public:
  /// The file caches first, then what the sources remember of them.
  Task<> ClearCacheAsync(Sdk::ItemProgressInfo progress) final;
  Task<> LoadSourcesAsync() override;

 protected:
  explicit CloudStoragePlugin(Logger logger) : _logger(logger) {}

  virtual QString SettingsKey() const = 0;
  virtual Task<> ClearFileCacheAsync(Sdk::ItemProgressInfo progress) = 0;

  std::shared_ptr<const MetadataContainer> SettingsSection() const { return _section; }
  const Logger& Log() const { return _logger; }

  /// From then on, what the settings list anew comes from a location that was opened, and may be a stranger's.
  bool IsFollowingLocations() const { return static_cast<bool>(_following); }

  void InitializeSettings();
  std::shared_ptr<ICloudUniverseSource> Register(const CloudSettingSourceDataBase& source);

 private:
  virtual void registerListed(const MetadataContainer& section) = 0;
  void registerAppSettingsSources();

  Logger _logger;
  std::shared_ptr<const MetadataContainer> _section;
  Subscription _following;
};

/// `SourceSettings` derives from `CloudSettingSourceDataBase`.
template <class SourceSettings>
class CloudStoragePluginBase : public CloudStoragePlugin {
 public:
  void Initialize(Info& info) override {
    InitializeSettings();
    info.Cache = std::dynamic_pointer_cast<Sdk::IPluginCache>(info.Plugin);
  }

  /// From any origin. Gives the source that has its relative id, a new one or not.
  std::shared_ptr<ICloudUniverseSource> RegisterAppInstanceSource(SourceSettings settings) {
    settings.RelativeId = GetRegisteredRelativeId(settings.RelativeId);
    if (settings.RelativeId.isEmpty()) throw ArgumentException("A cloud source needs a relative id.");
    const SourceSettings& kept = *_settings.insert(settings.RelativeId, std::move(settings));
    return Register(kept);
  }

  std::optional<SourceSettings> GetSourceSettings(const IUniverseSource& source) const {
    const auto found = _settings.constFind(source.RelativeId());
    return found == _settings.cend() ? std::nullopt : std::optional(*found);
  }

  /// Nothing is asked of such a source before its user has opened it.
  bool IsListedByLocation(const IUniverseSource& source) const { return _strangers.contains(source.RelativeId()); }

 protected:
  using CloudStoragePlugin::CloudStoragePlugin;

 private:
  void registerListed(const MetadataContainer& section) final {
    for (const Json& entry : section.GetValue<std::vector<Json>>(u"sources")) {
      const auto source = TryFromJson<SourceSettings>(entry);
      if (source && source->IsValid()) {
        const QString id = GetRegisteredRelativeId(source->RelativeId);
        if (IsFollowingLocations() && !_settings.contains(id)) _strangers.insert(id);
        RegisterAppInstanceSource(*source);
      } else {
        Log().Warn("A source of the settings cannot be read, and is left out.");  // It may hold a password.
      }
    }
  }

  QHash<QString, SourceSettings> _settings;
  QSet<QString> _strangers;
};

}  // namespace Ivra::Cloud::Core

namespace Ivra {
using Cloud::Core::CloudSettingSourceDataBase, Cloud::Core::CloudStoragePluginBase;
}
