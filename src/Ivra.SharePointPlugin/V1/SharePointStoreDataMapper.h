#pragma once
#include "Ivra.CloudPlugins.Core/Store/CloudItem.h"
#include "Ivra.Framework/Core/Json/Json.h"

/// From a site's answers (OData without metadata) to the records of the local copy. Works on any thread.
namespace Ivra::SharePointPlugin {

/// `customFields` names, for fields of the list's items, the metadata that they become. A folder comes with its list:
/// its files whole, and of its folders the ids.
CloudItem CloudItemFromJsonOData(const Json& json, CloudStoreItemType type, const JsonObject& customFields = {});
/// Of an entry of the library's list. Nothing for what is neither a folder nor a file.
std::optional<CloudItem> CloudFolderItemFromJsonOData(const Json& listItem, const JsonObject& customFields);

}  // namespace Ivra::SharePointPlugin
