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

/// A deck shows the PDF that has its name, and a model its materials. They are nothing to a picture of that name.
bool Shows(const ItemEditor& item, const ItemEditor& shadow) {
  const auto is = [](const ItemEditor& each, QStringView extension) {
    return each.ResourceExtension().compare(extension, Qt::CaseInsensitive) == 0;
  };
  if (is(shadow, u".mtl")) return is(item, u".obj");
  return !is(item, u".pdf") && item.ExtensionTypeId() == shadow.ExtensionTypeId();
}

/// Beside a hidden folder or a deck's PDF, the reader gives them to the item of that name.
bool HasSideFiles(const ItemEditor& item) {
  return !item.Item()->Resource()->IsShadow && item.ExtensionTypeId() != Sdk::CoreItemExtensionInfos::Hidden;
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
  group.TakesNew = HasSideFiles(item) && !RivalOf(item) && group.SideFiles.size() == std::ssize(stem.SideFiles);
  if (const auto shown = ShownBy(item)) group.SideFiles.append(shown->ResourceName());
  return group;
}

std::shared_ptr<ItemEditor> FolderFiles::ShownBy(const ItemEditor& item) const {
  const auto& items = stemOf(item).Items;
  for (const auto& shadow : items) {
    if (!shadow->Item()->Resource()->IsShadow) continue;
    const auto first = std::ranges::find_if(items, [&](const auto& each) { return Shows(*each, *shadow); });
    if (first != items.end() && first->get() == &item) return shadow;
  }
  return nullptr;
}

std::shared_ptr<ItemEditor> FolderFiles::RivalOf(const ItemEditor& item) const {
  for (const auto& candidate : stemOf(item).Items) {
    if (candidate.get() == &item) return nullptr;
    if (HasSideFiles(*candidate)) return candidate;
  }
  return nullptr;
}

}  // namespace Ivra::UI::Editor
