#pragma once
#include <QHash>

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Core/Resources/DamagedFile.h"
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Sdk/Services/IPlatformService.h"
#include "Ivra.Sdk/Settings/Settings.h"

namespace Ivra::Core::UI {

/// Merges the layers of the settings, each over those before it: the built-in values (normal or kiosk); the
/// "settings.json" of the installation, of the machine and of the user's cache folder; those of the current source;
/// and the user's own choices, which are the only ones that it writes.
class SettingsService final : public ISettings, public std::enable_shared_from_this<SettingsService> {
 public:
  using Dependencies = Needs<IPlatformService>;
  explicit SettingsService(std::shared_ptr<IPlatformService> platform) : _platform(std::move(platform)) {}

  /// Until then every key has its default.
  Task<> InitializeAsync();
  /// Those "settings.json" that could not be read.
  const std::vector<DamagedFile>& DamagedFiles() const { return _damagedFiles; }
  /// The keys whose values were of the wrong kind, as far as somebody has asked for them.
  const QStringList& WrongKinds() const { return _wrongKinds; }
  /// Takes a copy; null for a source without settings. A source may force the kiosk's built-in values.
  /// `sources` are the identifiers of those that the settings are for.
  void SetCurrentSource(const MetadataContainer* settings, QStringList sources = {});
  /// The identifier of the source that the open project's universe lies in, or empty; nothing while no project is open.
  /// What the current source says of where content goes counts only for its own projects.
  void SetOpenProject(std::optional<QString> source);

  bool IsSharedMode() const override { return _platform->IsSharedMode(); }
  std::shared_ptr<const MetadataContainer> RequestPluginSettingsSection(const QString& name) override;

 private:
  Json value(QStringView key) const override;
  void setValue(const QString& key, const Json& value) override;
  void onWrongKind(QStringView key) const override;
  void updateData(bool sourceIsKiosk = false);
  void mergeLayers();
  bool isProjectForeign() const { return _projectSource && !_sourceIds.contains(*_projectSource); }
  void refreshSection(const QString& name, MetadataContainer& section) const;
  void rewriteLocalSettings() const;

  std::shared_ptr<IPlatformService> _platform;
  JsonObject _builtIn;
  JsonObject _files;
  std::vector<DamagedFile> _damagedFiles;
  mutable QStringList _wrongKinds;
  MetadataContainer _source;
  QStringList _sourceIds;
  std::optional<QString> _projectSource;
  MetadataContainer _local;
  JsonObject _merged;
  QHash<QString, std::shared_ptr<MetadataContainer>> _sections;
};

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::SettingsService;
}
