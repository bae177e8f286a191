/*
 * Answers questions about one item from three sources: the item itself, the chain of parent
 * editors and the owning universe. Parent and universe are held weakly, so answers that need them
 * must allow for their absence. `setItem` exchanges the item after each change and tells the
 * subscribers. The picture is loaded apart from that, by `EnsurePreviewLoadedAsync`, which
 * compares the item it was loaded for with the present one.
 */
#include "Ivra.UI.Editor.Model/Items/ItemContainerEditorBase.h"

#include "Ivra.Core.UI/Services/App/NativeOpening.h"
#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Core/Resources/ItemLinks.h"
#include "Ivra.UI.Editor.Model/Files/StoreNames.h"
#include "Ivra.UI.Editor.Model/Items/ItemEditor.h"
#include "Ivra.UI.Editor.Model/Items/ItemTemplate.h"
#include "Ivra.UI.Editor.Model/Settings/SettingsText.h"
#include "Ivra.UI.Editor.Model/UniverseEditor.h"

// What an editor says of its item. How it changes the item: Actions/.
namespace Ivra::UI::Editor {

namespace DefaultMetadata = Core::DefaultMetadata;

ItemContainerEditorBase::Container ItemContainerEditorBase::From(
    const std::shared_ptr<ICoreItemContainerEditor>& editor) {
  // The interface is a virtual base, from which no static cast leads down.
  return std::dynamic_pointer_cast<ItemContainerEditorBase>(editor);
}

std::vector<std::shared_ptr<ItemEditor>> ItemContainerEditorBase::ChildEditors() const {
  std::vector<std::shared_ptr<ItemEditor>> children;
  children.reserve(_children.Count());
  // The cast is not checked: `_children` may hold nothing but `ItemEditor` objects.
  for (const auto& child : _children) children.push_back(std::static_pointer_cast<ItemEditor>(child));
  return children;
}

std::vector<std::shared_ptr<ItemEditor>> ItemContainerEditorBase::VisibleContent() const {
  auto visible = ChildEditors();
  std::erase_if(visible,
                [](const auto& child) { return !child->IsVisible() || Core::HasBackgroundName(*child->Item()); });
  return visible;
}

std::shared_ptr<ICoreUniverseEditor> ItemContainerEditorBase::Universe() const { return _universe.lock(); }

std::vector<ItemContainerEditorBase::Container> ItemContainerEditorBase::BreadCrumb() const {
  std::vector<Container> way;
  const auto self = std::const_pointer_cast<ObservableObject>(shared_from_this());
  // The first pointer shares ownership with `self` but points to this class. The editor must
  // therefore already belong to a shared pointer. The way is gathered upwards and then turned
  // round.
  for (Container editor(self, const_cast<ItemContainerEditorBase*>(this)); editor; editor = editor->ParentEditor())
    way.push_back(editor);
  std::ranges::reverse(way);
  return way;
}

bool ItemContainerEditorBase::IsWithin(const ItemContainerEditorBase& ancestor) const {
  // An editor counts as within itself.
  if (this == &ancestor) return true;
  const Container parent = ParentEditor();
  return parent && parent->IsWithin(ancestor);
}

QString ItemContainerEditorBase::UniverseRelativePath() const {
  QStringList names;
  // These are the names of the items, beginning with the root's, not those of the files;
  // `DiskPath` gives the place on the disk.
  for (const auto& editor : BreadCrumb()) names.append(editor->Name());
  return names.join('/');
}

QString ItemContainerEditorBase::ToString() const {
  QStringList names;
  for (const auto& editor : BreadCrumb()) names.append(editor->Name());
  return names.join(" > ");
}

Task<> ItemContainerEditorBase::EnsureChildrenLoadedAsync() const {
  const auto universe = OwningUniverse();
  return universe ? universe->EnsureRootLoadedAsync() : CompletedTask();
}

QString ItemContainerEditorBase::ResourceExtension() const {
  const Resource& resource = *_item->Resource();
  return resource.StandIn ? ExtensionOf(_resourceName) : resource.StoreExtension;
}

// Built from the root downwards, where the universe knows the path. One ancestor whose children
// cannot be edited makes it empty for all below. The root must not ask `IsEditable` here, as that
// asks for this path in turn.
FilePath ItemContainerEditorBase::DiskPath() const {
  const Container parent = ParentEditor();
  if (!parent)
    return OwningUniverse() && OwningUniverse()->RootItem().get() == this ? OwningUniverse()->RootPath() : FilePath();
  return parent->AreChildrenEditable() ? parent->DiskPath().Child(_resourceName) : FilePath();
}

QString ItemContainerEditorBase::TypeIcon() const { return GlyphOrPathOf(*_item); }

bool ItemContainerEditorBase::IsLink() const {
  const auto& standIn = _item->Resource()->StandIn;
  return standIn && Core::ItemLinks::IsLink(standIn->Name());
}

bool ItemContainerEditorBase::IsEditable() const {
  const Container parent = ParentEditor();
  return parent ? parent->AreChildrenEditable() : !DiskPath().IsEmpty();
}

bool ItemContainerEditorBase::AreChildrenEditable() const {
  return IsFolder() && !_item->Resource()->StandIn && IsEditable();
}

bool ItemContainerEditorBase::KeepsOrder() const {
  // The root always keeps an order if it can be edited; other folders do so if their kind numbers
  // its children.
  return AreChildrenEditable() && (!ParentEditor() || _item->ExtensionInfo().NumbersChildren);
}

bool ItemContainerEditorBase::ManagedChildren() const {
  return _item->Metadata().GetValue<bool>("designer.children.managed");
}

std::optional<QString> ItemContainerEditorBase::MetadataText(const QString& key) const {
  return _item->Metadata().TryGetValue<QString>(key);
}

std::optional<QString> ItemContainerEditorBase::InheritedMetadataText(const QString& key) const {
  // The key is removed from a temporary container, so the item keeps its value, and what is still
  // found there is what would hold without it.
  Core::ItemMetadataContainer metadata(*_item);
  metadata.Reset(&_item->Metadata());
  metadata.Remove(key);
  return metadata.TryGetValue<QString>(key);
}

QString ItemContainerEditorBase::RawMetadataText() const { return SettingsAsText(_item->Metadata()); }

std::shared_ptr<Resource> ItemContainerEditorBase::GetPreferedMetadataResource(const Core::MetadataInfo& kind) const {
  const auto universe = OwningUniverse();
  if (!universe) return nullptr;
  // What lies near the item was attached before what lies inside it.
  for (const auto& resource : universe->AttachedResources(*this))
    if (resource->MetadataInfo == &kind) return resource;
  return nullptr;
}

std::shared_ptr<IIvraFile> ItemContainerEditorBase::GetPreferedMetadataFile(const Core::MetadataInfo& kind) const {
  const auto resource = GetPreferedMetadataResource(kind);
  return resource ? resource->File() : nullptr;
}

ItemContainerEditorPreview ItemContainerEditorBase::GetCustomPreview() const {
  // An icon wins over a preview, and only the icon goes without the usual frame.
  if (const auto icon = GetPreferedMetadataFile(DefaultMetadata::Icon)) return {ImageInfo::Of(icon), false};
  return {ImageInfo::Of(GetPreferedMetadataFile(DefaultMetadata::Preview)), true};
}

Task<> ItemContainerEditorBase::EnsurePreviewLoadedAsync() {
  const auto self = SharedFrom(this);
  // Returns at once if the picture belongs to the present item. Otherwise it goes on until an item
  // is still the present one after its loading, so a picture of an outdated item is never stored.
  while (_previewedItem != _item) {
    const auto item = _item;
    co_await item->EnsurePreviewLoadedAsync();
    if (item != _item) continue;  // The universe has changed meanwhile.
    _previewedItem = item;
    _preview = {item->Icon() ? item->Icon() : item->Preview(), !item->Icon()};
    notifySubscribers("Preview");
  }
}

void ItemContainerEditorBase::resetPreview() {
  // The old picture stays in `_preview` until the next one is loaded; only the mark that it is up
  // to date goes.
  _previewedItem.reset();
  PreviewReset.Raise();
}

void ItemContainerEditorBase::setItem(const std::shared_ptr<Core::Item>& item, const Resource::List& sideFiles) {
  const auto previous = std::exchange(_item, item);
  const bool hasOwnPicture = std::ranges::any_of(sideFiles, [](const auto& file) {
    return file->MetadataInfo == &DefaultMetadata::Icon || file->MetadataInfo == &DefaultMetadata::Preview;
  });
  // Exchanged before the early return, so that the first item's state is known when the second
  // arrives.
  const bool hadOwnPicture = std::exchange(_hasOwnPicture, hasOwnPicture);
  // The first item is set while the editor is being made, and is no change to tell of.
  if (!previous) return;
  notifySubscribers("");
  MetadataTextChanged.Raise();
  // Both states count: an icon that was added and one that was removed each change the picture. An
  // item with content is always reset. Without a reset, the next `EnsurePreviewLoadedAsync` still
  // loads again, as the item is another one; only the event is spared.
  const bool looksTheSame = item->Content().IsEmpty() && !hadOwnPicture && !hasOwnPicture &&
                            previous->Resource()->StoreItem->Path() == item->Resource()->StoreItem->Path();
  if (!looksTheSame) resetPreview();
}

bool ItemContainerEditorBase::IsValidName(const QString& name) { return StoreNames::IsValid(name); }

Task<> ItemContainerEditorBase::SystemLaunchAsync() const {
  const auto& resource = _item->Resource();
  // For a packed item the zip is opened, for a link what it leads to.
  return OpenNativeStoreItem(resource->StandIn && !IsLink() ? resource->StandIn : resource->StoreItem);
}

}  // namespace Ivra::UI::Editor
