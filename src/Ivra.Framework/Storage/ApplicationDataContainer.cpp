#include "Ivra.Framework/Storage/ApplicationDataContainer.h"

#include <QSet>

#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"

namespace Ivra::Framework {
namespace {

constexpr Logger logger{"ApplicationDataContainer"};

/// The values that this run could not read when they were last asked for.
QSet<std::pair<FilePath, QString>>& unread() {
  static QSet<std::pair<FilePath, QString>> values;
  return values;
}

}  // namespace

ApplicationDataContainer::ApplicationDataContainer(const QString& name)
    : _file(ApplicationData::Root() / "Settings" / (name + ".json")) {}

JsonObject ApplicationDataContainer::read() const {
  return Disk::Exists(_file) ? ParseJsonObject(Disk::ReadAll(_file)) : JsonObject();
}

JsonObject ApplicationDataContainer::Values() const {
  try {
    return read();
  } catch (const Exception&) {
    logger.Error("Failed to read " + _file.ToString(), std::current_exception());
    return {};
  }
}

Json ApplicationDataContainer::Value(const QString& key) const {
  try {
    const JsonObject values = read();
    unread().remove({_file, key});
    return values[key];
  } catch (const Exception&) {
    logger.Error("Failed to read " + _file.ToString(), std::current_exception());
    if (Is<IOException>(std::current_exception())) unread().insert({_file, key});
    return {};
  }
}

void ApplicationDataContainer::SetValue(const QString& key, const Json& value) const {
  if (unread().contains({_file, key})) throw IOException("\"" + key + "\" could not be read, and is not replaced.");
  JsonObject values;
  try {
    values = read();
  } catch (const JsonException&) {
    const FilePath kept = Disk::UniquePath(_file.Parent() / (_file.Name() + ".damaged"), /*isFolder=*/false);
    Disk::Move(_file, kept, Disk::IfTaken::Fail);
    logger.Warn("A damaged store is kept as " + kept.ToString());
  }
  if (value.IsNull())
    values.Remove(key);
  else
    values.Edit(key) = value;
  Disk::CreateFolder(_file.Parent());
  Disk::WriteSafely(_file, PrintJson(values, JsonFormat::Indented));
}

}  // namespace Ivra::Framework
