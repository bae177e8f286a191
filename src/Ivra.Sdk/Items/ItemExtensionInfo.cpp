#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::Sdk {

void ItemExtensionInfo::AddIdentifier(ResourceStoreType type, const QStringList& patterns) {
  for (const QString& pattern : patterns) ResourceIdentifiers.emplace_back(pattern, type);
  if (type != ResourceStoreType::Directory) return;
  for (const QString& pattern : patterns)
    ResourceIdentifiers.emplace_back("kv" + ResourceIdentifier(pattern, type).NameExtension(), ResourceStoreType::File);
}

void ItemExtensionInfo::RegisterStoreMetadata(const QString& name, ResourceStoreType type,
                                              const QStringList& patterns) {
  SideFile& sideFile = SideFiles.emplace_back(name);
  for (const QString& pattern : patterns) sideFile.ResourceIdentifiers.emplace_back(pattern, type);
}

}  // namespace Ivra::Sdk
