#include "Ivra.DynamicsCrmPlugin/CrmSearch/CrmSearchExtension.h"

#include "Ivra.Core/Images/PackagedImage.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.DynamicsCrmPlugin/Service/ProjectAttributes.h"
#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::DynamicsCrmPlugin {
namespace {

constexpr Logger logger{"CrmSearchExtension"};

const DynamicsCrmSdk::AttributeValue* FindAttribute(const DynamicsCrmSdk::Entity& entity, const QString& name) {
  for (const auto& attribute : entity.Attributes)
    if (attribute.Key.compare(name, Qt::CaseInsensitive) == 0) return &attribute.Value;
  return nullptr;
}

/// Leaves a project unmodified where the value is there already.
void Store(Core::MetadataContainer& data, const QString& key, const Json& value) {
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

Task<std::shared_ptr<ImageInfo>> CrmSearchExtension::GetPreviewAsync() {
  co_return Core::PackagedImage("ms-appx:///Ivra.DynamicsCrmPlugin/Assets/img/CrmSearchPreview.jpg");
}

void CrmSearchExtension::ImportData(const DynamicsCrmSdk::Entity& entity, Core::MetadataContainer& data) {
  logger.Info("import crm entity data");
  std::vector<std::pair<QString, Json>> found;
  QStringList keys;
  for (const ValueKeyMapping& mapping : _importConfig.Mapping)
    if (const auto* attribute = FindAttribute(entity, mapping.CrmAttributeKey))
      if (const Json value = ToProjectValue(*attribute); !value.IsNull()) {
        found.emplace_back(mapping.ValueKey.toLower(), value);
        keys << mapping.ValueKey.toLower();
      }
  for (const QString& key : std::exchange(_importedKeys, keys).value_or(QStringList()))
    if (!keys.contains(key)) data.Remove(key);
  for (const auto& [key, value] : found) {
    try {
      Store(data, key, value);
    } catch (const Exception&) {
      logger.Error("failed to import entity data: nothing can be stored at " + key);
    }
  }
}

DynamicsCrmSdk::Entity CrmSearchExtension::Restore(const Core::MetadataContainer& data) const {
  DynamicsCrmSdk::Entity record;
  UpdateEntityFromProjectData(record, data, _importConfig.Mapping);
  const QStringList names{record.GetAttributeValue<QString>("firstname"),
                          record.GetAttributeValue<QString>("lastname")};
  if (!record.Contains("fullname")) record.SetAttributeValue("fullname", names.join(' ').trimmed());
  return record;
}

void CrmSearchExtension::ClearImportedData(Core::MetadataContainer& data) {
  if (!_importedKeys) {
    _importedKeys.emplace();
    for (const ValueKeyMapping& mapping : _importConfig.Mapping) *_importedKeys << mapping.ValueKey.toLower();
  }
  for (const QString& key : std::exchange(*_importedKeys, {}))
    if (data.HasValue(key)) data.Remove(key);
}

}  // namespace Ivra::DynamicsCrmPlugin
