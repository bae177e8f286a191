#include "Ivra.DynamicsCrmPlugin/CrmSearch/CrmSearchExtension.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.DynamicsCrmPlugin/Service/CrmKeys.h"
#include "Ivra.DynamicsCrmPlugin/Service/ProjectAttributes.h"
#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::DynamicsCrmPlugin {
namespace {

constexpr Logger logger{"CrmSearchExtension"};

struct ImportedValue {
  QString Key;
  Json Value;

  static void Fields(auto& field, auto& self) {
    field("Key", self.Key);
    field("Value", self.Value);
  }
};

/// Kept in the project's data, as nobody else remembers it after a new start.
struct Import {
  QString LeadId;
  std::vector<ImportedValue> Values;  // As the import wrote them.

  static void Fields(auto& field, auto& self) {
    field("LeadId", self.LeadId);
    field("Values", self.Values);
  }
};

const DynamicsCrmSdk::AttributeValue* findAttribute(const DynamicsCrmSdk::Entity& entity, const QString& name) {
  for (const auto& attribute : entity.Attributes)
    if (attribute.Key.compare(name, Qt::CaseInsensitive) == 0) return &attribute.Value;
  return nullptr;
}

/// Leaves a project unmodified where the value is there already.
void store(Core::MetadataContainer& data, const QString& key, const Json& value) {
  const Json before = data.GetValue<Json>(key);
  if (before == value) return;
  if (before.AsObject()) data.Remove(key);  // Objects merge.
  data.SetValue(key, value);
}

}  // namespace

void CrmSearchExtension::Setup(Item& item) {
  item.NoButtonChrome = true;
  item.InitialAspectRatio = 1.5;
  item.DesiredSize = QSizeF(900, 600);
}

Task<> CrmSearchExtension::PrepareAsync(ItemProgressInfo) {
  const auto item = shared_from_this();
  const auto& metadata = item->Metadata();
  _searchConfig = metadata.GetValue<CrmSearchConfig>("crmsearch");
  _importConfig = metadata.GetValue<CrmImportConfig>("crmimport");
  const auto sideFile = metadata.GetFileResource(Core::DefaultMetadata::Background.Name);
  if (sideFile) _background = sideFile->File();
  return CompletedTask();
}

void CrmSearchExtension::ImportData(const DynamicsCrmSdk::Entity& entity, Core::MetadataContainer& data) const {
  logger.Info("import crm entity data");
  const auto before = data.GetValue<Import>(CrmKeys::Import);
  Import import{.LeadId = entity.Id.toString(QUuid::WithoutBraces)};
  const bool isSame = before.LeadId == import.LeadId;
  if (!isSame && !before.LeadId.isEmpty())
    for (const ValueKeyMapping& mapping : _importConfig.Mapping) data.Remove(mapping.ValueKey.toLower());
  for (const ValueKeyMapping& mapping : _importConfig.Mapping) {
    const auto* attribute = findAttribute(entity, mapping.CrmAttributeKey);
    const Json value = attribute ? ToProjectValue(*attribute) : Json();
    const QString key = mapping.ValueKey.toLower();
    if (value.IsNull()) continue;
    if (const Json present = data.GetValue<Json>(key); isSame && !present.IsNull() && present != value) continue;
    try {
      store(data, key, value);
      import.Values.push_back({key, value});
    } catch (const Exception&) {
      logger.Error("failed to import entity data: nothing can be stored at " + key);
    }
  }
  store(data, CrmKeys::Import, ToJson(import));
}

DynamicsCrmSdk::Entity CrmSearchExtension::Restore(const Core::MetadataContainer& data) const {
  DynamicsCrmSdk::Entity record;
  UpdateEntityFromProjectData(record, data, _importConfig.Mapping);
  const QStringList names{record.GetAttributeValue<QString>("firstname"),
                          record.GetAttributeValue<QString>("lastname")};
  if (!record.Contains("fullname")) record.SetAttributeValue("fullname", names.join(' ').trimmed());
  return record;
}

void CrmSearchExtension::ClearImportedData(const QString& leadId, Core::MetadataContainer& data) {
  const auto import = data.GetValue<Import>(CrmKeys::Import);
  if (!import.LeadId.isEmpty() && import.LeadId != leadId) return;  // Another search has brought another customer.
  for (const auto& [key, value] : import.Values)
    if (data.GetValue<Json>(key) == value) data.Remove(key);
  store(data, CrmKeys::Import, ToJson(Import{.LeadId = leadId}));
}

}  // namespace Ivra::DynamicsCrmPlugin
