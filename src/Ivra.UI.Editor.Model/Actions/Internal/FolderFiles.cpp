#include "Ivra.UI.Editor.Model/Actions/Internal/FolderFiles.h"

#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.UI.Editor.Model/UniverseEditor.h"

namespace Ivra::UI::Editor {
namespace {

using Core::MetadataType;
using Framework::FoldedName;

bool IsNear(const Resource& resource) {
  return resource.MetadataType == MetadataType::NearFile || resource.MetadataType == MetadataType::NearDirectory;
}

/// The "Sales" of "Sales_meta.txt".
QString ItemStemOf(const Resource& sideFile) {
  return FoldedName(sideFile.StoreItem->Name().chopped(sideFile.Identifier->MetadataExtension().size()));
}

}  // namespace

FolderFiles::FolderFiles(const ItemContainerEditorBase& folder)
    : _folder(folder.DiskPath()), _universe(folder.OwningUniverse()) {
  for (const auto& child : folder.ChildEditors())
    if (!child->IsLink()) _stems[FoldedName(child->ResourceStem())].Items.push_back(child);
  for (const auto& resource : folder.EditedItem()->Resource()->Children)
    if (IsNear(*resource)) _stems[ItemStemOf(*resource)].SideFiles.push_back(resource);
}

const FolderFiles::Stem& FolderFiles::stemOf(const ItemEditor& item) const {
  static const Stem none;
  const auto found = _stems.constFind(FoldedName(item.ResourceStem()));
  return found == _stems.cend() ? none : *found;
}

FileGroup FolderFiles::GroupOf(const ItemEditor& item) const {
  FileGroup group{_folder, item.ResourceStem(), item.ResourceExtension(), {}};
  if (item.IsLink()) return group;
  const Stem& stem = stemOf(item);
  const auto ownerOf = [&](const std::shared_ptr<Resource>& sideFile) {
    for (const auto& candidate : stem.Items)
      if (Contains(_universe->AttachedResources(*candidate), sideFile)) return candidate.get();
    return stem.Items.empty() ? nullptr : stem.Items.front().get();
  };
  for (const auto& sideFile : stem.SideFiles)
    if (ownerOf(sideFile) == &item) group.SideFiles.append(sideFile->StoreItem->Name());
  // A deck shows the pages of the document beside it that has its name.
  if (!item.Item()->Resource()->IsShadow)
    for (const auto& other : stem.Items)
      if (other->Item()->Resource()->IsShadow) group.SideFiles.append(other->ResourceName());
  return group;
}

std::shared_ptr<ItemEditor> FolderFiles::RivalOf(const ItemEditor& item) const {
  for (const auto& candidate : stemOf(item).Items) {
    if (candidate.get() == &item) return nullptr;
    const auto& resource = *candidate->Item()->Resource();
    if (!resource.IsShadow && candidate->ExtensionTypeId() != Sdk::CoreItemExtensionInfos::Hidden) return candidate;
  }
  return nullptr;
}

}  // namespace Ivra::UI::Editor
