#include "Ivra.Core.UI/Services/Settings/SettingsService.h"

#include "Ivra.Core.UI/Storage/SettingsFile.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Storage/ApplicationDataContainer.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/ApplicationPackage.h"
#include "Ivra.Platform/Storage/ApplicationData.h"

namespace Ivra::Core::UI {
namespace {

constexpr Logger logger{"SettingsService"};
constexpr auto LocalValueName = "jsonSettings";

JsonObject builtInValues(bool forKiosk) {
  const FilePath folder(":/Ivra/Core/UI/Services/Settings/Defaults");
  return ParseJsonObject(Disk::ReadAll(folder / (forKiosk ? "kiosk.json" : "normal.json")));
}

SettingsFile readSettings(const FilePath& folder) {
  const FilePath file = folder / "settings.json";
  return ReadSettingsFile(file.ToString(), [&]() -> std::optional<QByteArray> {
    if (!Disk::Exists(file)) return std::nullopt;
    logger.Info(folder.Name() + " settings file found " + file.ToString() + ", apply settings");
    return Disk::ReadAll(file);
  });
}

// A source may be a stranger's.
/// Where users sign in, as their secrets would go there; and whether they have their own drive.
constexpr std::array neverOfSources{u"kova.accounts", u"o365.myDrive"};
/// Where content goes, and to whom.
constexpr std::array onlyForOwnProjects{u"kova.webShare", u"webVisualizer", u"activities.serviceUrl",
                                        u"kova.support.address"};

/// Gives the value with that key to `merged` as `layers` have it, or takes it away.
void restore(JsonObject& merged, const JsonObject& layers, QStringView key) {
  const qsizetype dot = key.indexOf(u'.');
  const QString name = key.left(dot).toString();
  if (dot < 0) {
    while (merged.Remove(name)) {  // In any letter case.
    }
    if (const Json& own = layers[name]; !own.IsNull()) merged.Set(name, own);
    return;
  }
  Json& all = merged.Edit(name);
  if (!all.AsObject()) all = JsonObject();
  const Json& own = layers[name];
  restore(*all.AsObject(), own.AsObject() ? *own.AsObject() : JsonObject(), key.sliced(dot + 1));
}

}  // namespace

Task<> SettingsService::InitializeAsync() {
  const auto self = shared_from_this();
  const std::array folders{Platform::ApplicationPackage::InstalledLocation() / "Assets/Config",
                           ApplicationData::SharedLocalFolder(), ApplicationData::LocalCacheFolder()};
  _local.SetJsonObject(ApplicationDataContainer().Value(LocalValueName).ToText());
  const auto files = co_await RunInBackground([folders] {
    std::vector<SettingsFile> read;
    for (const FilePath& folder : folders) read.push_back(readSettings(folder));
    return read;
  });
  _files = {};
  _damagedFiles.clear();
  for (const auto& [values, damage] : files) {
    _files.Merge(values);
    if (damage) _damagedFiles.push_back(*damage);
  }
  updateData();
}

void SettingsService::SetCurrentSource(const MetadataContainer* settings, QStringList sources) {
  _source.Reset(settings);
  _sourceIds = std::move(sources);
  const bool hasUserEndedKiosk = !_local.GetValue(Settings::Kiosk.Key, true);
  updateData(_source.GetValue(Settings::Kiosk.Key, false) && !hasUserEndedKiosk);
}

void SettingsService::SetOpenProject(std::optional<QString> source) {
  const bool wasForeign = isProjectForeign();
  _projectSource = std::move(source);
  if (isProjectForeign() != wasForeign && !_source.IsEmpty()) mergeLayers();
}

std::shared_ptr<const MetadataContainer> SettingsService::RequestPluginSettingsSection(const QString& name) {
  if (name.isEmpty()) throw ArgumentException("name");
  std::shared_ptr<MetadataContainer>& section = _sections[name];
  if (!section) {
    logger.Info("Register plugin settings section '" + name + "'");
    section = std::make_shared<MetadataContainer>();
    refreshSection(name, *section);
  }
  return section;
}

void SettingsService::refreshSection(const QString& name, MetadataContainer& section) const {
  section.Reset(MetadataContainer(_merged).GetData(name).get());
  section.Invalidate();
}

Json SettingsService::value(QStringView key) const {
  for (const JsonObject* object = &_merged; object;) {
    const QStringView name(key.begin(), std::find(key.begin(), key.end(), u'.'));
    const Json& member = (*object)[name];
    if (name.size() == key.size()) return member;
    object = member.AsObject();
    key = key.sliced(name.size() + 1);
  }
  return {};
}

void SettingsService::setValue(const QString& key, const Json& value) {
  const bool isKioskSwitch = key == Settings::Kiosk.Key;
  if (isKioskSwitch && value == Json(false)) _local.Remove(Settings::Workspace::AutoResetInterval.Key);

  logger.Debug(Format("Setting parameter {0} to {1}", key, value.ToText()));
  MetadataContainer merged(_merged);
  merged.SetValue(key, value);
  _merged = merged.GetInternalStore();
  _local.SetValue(key, value);
  rewriteLocalSettings();
  ParameterChanged.Raise(key);
  if (isKioskSwitch) updateData();
}

void SettingsService::onWrongKind(QStringView key) const {
  if (_wrongKinds.contains(key)) return;
  logger.Error(Format("The value of {0} is of the wrong kind, and does not count", key.toString()));
  _wrongKinds << key.toString();
}

// The built-in layer goes by the outcome of the merge before: a file or a source that turns the kiosk on or off
// exchanges it one merge later, unless the source forces it.
void SettingsService::updateData(bool sourceIsKiosk) {
  _builtIn = builtInValues(sourceIsKiosk || Get(Settings::Kiosk));
  mergeLayers();
}

void SettingsService::mergeLayers() {
  const auto merge = [&](const JsonObject& source) {
    JsonObject values = _builtIn;
    for (const JsonObject& layer : {_files, source, _local.GetInternalStore()}) values.Merge(layer);
    return MetadataContainer(std::move(values)).GetInternalStore();  // Unfolds names with dots.
  };
  _merged = merge(_source.GetInternalStore());
  if (!_source.IsEmpty()) {
    const JsonObject others = merge({});
    for (const QStringView key : neverOfSources) restore(_merged, others, key);
    if (isProjectForeign())
      for (const QStringView key : onlyForOwnProjects) restore(_merged, others, key);
  }

  const auto sections = _sections;  // A listener may ask for another.
  for (const auto& [name, section] : sections.asKeyValueRange()) refreshSection(name, *section);
  ParameterChanged.Raise("*");
}

void SettingsService::rewriteLocalSettings() const {
  try {
    ApplicationDataContainer().SetValue(LocalValueName, PrintJsonText(_local.GetInternalStore()));
  } catch (const Exception&) {
    logger.Error("Failed to store the settings: they hold for this run only", std::current_exception());
  }
}

}  // namespace Ivra::Core::UI
