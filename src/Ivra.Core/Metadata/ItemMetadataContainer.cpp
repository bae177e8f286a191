#include "Ivra.Core/Metadata/ItemMetadataContainer.h"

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
  const QString name = _item.Name();
  for (const ItemMetadataContainer* level = Parent(); level; level = level->Parent())
    for (const FileResource& file : level->GetFileResources())
      if (isSameName(file.ChildName, name) && isSameName(file.MetadataName, metadataName)) return file.Resource;
  return nullptr;
}

}  // namespace Ivra::Core
