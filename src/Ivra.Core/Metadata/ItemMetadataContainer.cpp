#include "Ivra.Core/Metadata/ItemMetadataContainer.h"

#include "Ivra.Framework/Storage/FindByName.h"

namespace Ivra::Core {

const ItemMetadataContainer* ItemMetadataContainer::Parent() const {
  const auto parent = _explicitParent.lock();
  return parent ? parent.get() : _item.ParentMetadata();
}

bool ItemMetadataContainer::walkInherited(QStringView key, Visitor& visitor) const {
  const QString& id = _item.Id();
  for (const ItemMetadataContainer* level = this; level; level = level->Parent()) {
    if (!id.isEmpty() && level->walkPathAssigned(key, id, visitor)) return true;
    if (level->MetadataContainer::walkInherited(key, visitor)) return true;
  }
  return false;
}

std::shared_ptr<Resource> ItemMetadataContainer::inheritedFileResource(const QString& metadataName) const {
  const auto shown = [](const QString& name) { return Tools::GetFriendlyName(name, FilePath(name), ""); };
  const QString name = _item.Name(), formerName = shown(name);
  for (const ItemMetadataContainer* level = Parent(); level; level = level->Parent()) {
    std::shared_ptr<Resource> numbered;
    for (const FileResource& file : level->GetFileResources()) {
      if (file.ChildName.isEmpty() || !isSameName(file.MetadataName, metadataName)) continue;
      if (isSameName(file.ChildName, name)) return file.Resource;
      if (!numbered && (isSameName(shown(file.ChildName), name) || isSameName(file.ChildName, formerName)))
        numbered = file.Resource;
    }
    if (numbered) return numbered;
  }
  return nullptr;
}

}  // namespace Ivra::Core
