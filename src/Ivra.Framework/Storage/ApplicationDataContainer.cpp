#include "Ivra.Framework/Storage/ApplicationDataContainer.h"

#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"

namespace Ivra::Framework {

ApplicationDataContainer::ApplicationDataContainer(const QString& name)
    : _file(ApplicationData::Root() / "Settings" / (name + ".json")) {}

JsonObject ApplicationDataContainer::Values() const {
  if (!Disk::Exists(_file)) return {};
  try {
    return ParseJsonObject(Disk::ReadAll(_file));
  } catch (const Exception&) {
    Logger("ApplicationDataContainer").Error("Failed to read " + _file.ToString(), std::current_exception());
    return {};
  }
}

Json ApplicationDataContainer::Value(const QString& key) const { return Values()[key]; }

void ApplicationDataContainer::SetValue(const QString& key, const Json& value) const {
  JsonObject values = Values();
  if (value.IsNull())
    values.Remove(key);
  else
    values.Edit(key) = value;
  Disk::CreateFolder(_file.Parent());
  Disk::WriteSafely(_file, PrintJson(values, JsonFormat::Indented));
}

}  // namespace Ivra::Framework
