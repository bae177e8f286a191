#include "Ivra.BasePlugin/Web/Bridge/ItemData.h"

#include "Ivra.BasePlugin/Web/HtmlExtensionBase.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/Resource.h"

namespace Ivra::BasePlugin {
namespace {

/// For a link in the page: "../photos/Alps.jpg".
QString relativePath(const IIvraFile& page, const IIvraStoreItem& target) {
  const QStringList from = SplitPath(page.Path().Parent().ToString());
  const QStringList to = SplitPath(target.Path().ToString());
  qsizetype common = 0;
  while (common < from.size() && common < to.size() && from[common] == to[common]) ++common;
  return QString("../").repeated(from.size() - common) + to.mid(common).join(u'/');
}

}  // namespace

JsonObject DescribeItem(const Item& item, const Item& webItem, bool includeMetadata, bool includeResources) {
  JsonObject data{{"Path", item.Id()}};
  const auto& resource = item.Resource();
  const auto extension = webItem.Extension<HtmlExtensionBase>();
  if (const auto page = extension ? extension->LocalFile() : nullptr) {
    if (resource) data.Set("RelativePath", relativePath(*page, *resource->StoreItem));
    for (const auto& [member, sideFile] : {std::pair("PreviewRelativePath", "preview"), {"IconRelativePath", "icon"}})
      if (const auto file = item.Metadata().GetFileResource(QString(sideFile)))
        data.Set(member, relativePath(*page, *file->StoreItem));
  }
  if (includeMetadata) data.Set("Metadata", item.Metadata().GetInternalStore());
  if (includeResources && resource) {
    JsonArray names;
    for (const auto& child : resource->Children) names.append(child->StoreItem->Name().toLower());
    data.Set("Resources", names);
  }
  if (resource) data.Set("StoreType", resource->StoreType == ResourceStoreType::Directory ? "Directory" : "File");
  return data;
}

}  // namespace Ivra::BasePlugin
