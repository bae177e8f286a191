#include "Ivra.SharePointPlugin/V1/SharePointStoreDataMapper.h"

#include "Ivra.Framework/Core/Json/JsonConvert.h"

namespace Ivra::SharePointPlugin {
namespace {

QDateTime dateOf(const Json& json) {
  return TryFromJson<QDateTime>(json).value_or(QDateTime(QDate(1, 1, 1), QTime(0, 0), Qt::UTC));
}

void addMetadata(CloudItem& item, const Json& fields, const JsonObject& customFields) {
  for (const auto& [field, key] : customFields)
    if (const Json& value = fields[field]; !value.IsNull()) item.Metadata[key.ToText()] = value.ToText();
}

const JsonArray& listOf(const Json& json) {
  static const JsonArray none;
  return json.AsArray() ? *json.AsArray() : none;
}

}  // namespace

CloudItem CloudItemFromJsonOData(const Json& json, CloudStoreItemType type, const JsonObject& customFields) {
  const QString id = json["UniqueId"].ToText();
  CloudItem item{.Id = id,
                 .Name = json["Name"].ToText(),
                 .LastModifiedDateTime = dateOf(json["TimeLastModified"]),
                 .CreatedDateTime = dateOf(json["TimeCreated"]),
                 .Type = type,
                 .ContentTag = json["ContentTag"].ToText(),
                 .Title = json["Title"].ToText(),
                 .ServerRelativeUrl = json["ServerRelativeUrl"].ToText(),
                 .FileCacheId = id};
  if (!item.IsFolder()) {
    item.Size = FromJson<qint64>(json["Length"]);  // A text.
    addMetadata(item, json["ListItemAllFields"], customFields);
    return item;
  }
  item.Children.emplace();
  for (const Json& folder : listOf(json["Folders"]))
    item.Children->push_back({.Id = folder["UniqueId"].ToText(), .Type = CloudStoreItemType::Folder});
  for (const Json& file : listOf(json["Files"]))
    item.Children->push_back(CloudItemFromJsonOData(file, CloudStoreItemType::File, customFields));
  return item;
}

std::optional<CloudItem> CloudFolderItemFromJsonOData(const Json& listItem, const JsonObject& customFields) {
  if (const Json& folder = listItem["Folder"]; folder.AsObject()) {
    CloudItem item = CloudItemFromJsonOData(folder, CloudStoreItemType::Folder, customFields);
    addMetadata(item, listItem, customFields);
    return item;
  }
  if (const Json& file = listItem["File"]; file.AsObject())
    return CloudItemFromJsonOData(file, CloudStoreItemType::File, customFields);
  return std::nullopt;
}

}  // namespace Ivra::SharePointPlugin
