/*
 * Keeps a record of the side files while the base class builds the items, and can replace one part
 * of the finished tree. The base class reports through `OnItemCreated` and `OnResourceAttached`,
 * during the first reading as well as in `ReadAgainAsync`. The record is keyed by the address of
 * the item, so the entries of replaced items must go.
 */
#include "Ivra.UI.Editor.Model/Items/EditorItemStoreSource.h"

#include "Ivra.Core/Resources/ItemLinks.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Framework/Core/Ioc.h"

namespace Ivra::UI::Editor {

EditorItemStoreSource::EditorItemStoreSource(std::shared_ptr<IIvraFolder> folder)
    : ItemStoreSourceBase(ItemRelativeOriginType::Universe, "Editor"), _folder(std::move(folder)) {}

const Resource::List& EditorItemStoreSource::AttachedResources(const Item& item) const {
  static const Resource::List none;
  const auto found = _attached.find(&item);
  return found == _attached.end() ? none : found->second;
}

void EditorItemStoreSource::OnItemCreated(const std::shared_ptr<Item>& item) {
  // Once set, the flag stays, even if the last link is read away later.
  const auto& standIn = item->Resource()->StandIn;
  if (standIn && Core::ItemLinks::IsLink(standIn->Name())) _hasLinks = true;
}

void EditorItemStoreSource::OnResourceAttached(const std::shared_ptr<Item>& item,
                                               const std::shared_ptr<Resource>& resource) {
  _attached[item.get()].push_back(resource);
}

// Walks the content that the item still has, so it must be called before that is taken apart. An
// entry left behind could be found by a new item at the same address.
void EditorItemStoreSource::forget(const Item& item) {
  for (const auto& child : item.Content()) forget(*child);
  _attached.erase(&item);
}

Task<std::shared_ptr<Item>> EditorItemStoreSource::ReadAgainAsync(std::shared_ptr<Item> old,
                                                                  std::shared_ptr<IIvraStoreItem> storeItem) {
  const auto self = SharedFrom(this);
  // The item must have a parent, which is used below without a check; the root cannot be read
  // again this way.
  const std::shared_ptr<Item> parent = old->Parent();
  const auto resource =
      co_await Resolve<Core::ResourceService>()->CreateResourceAsync(std::move(storeItem), {.LinkRoot = LinkRoot()});
  if (!resource) co_return nullptr;
  co_await PopulateResourcesRecursivelyAsync(resource);
  const std::shared_ptr<Item> item = co_await CreateAndSetupItemAsync(resource, parent);
  // Only side files that lie beside the item are handed on; those inside it belong to the old
  // reading. This comes before the content is populated, so that they stay first in the list,
  // where `GetPreferedMetadataResource` finds them first. The list is copied because the record
  // may change during the wait.
  for (const auto& sideFile : Resource::List(AttachedResources(*old)))
    if (Contains(parent->Resource()->Children, sideFile)) co_await AttachMetadataAsync(parent, sideFile, {item});
  co_await PopulateItemsRecursivelyAsync(item);

  // Nothing is awaited from here on, so nobody sees the tree half replaced. If the reading fails
  // earlier, the parent still has the old item.
  std::ranges::replace(parent->Resource()->Children, old->Resource(), resource);
  if (const qsizetype place = parent->Content().IndexOf(old); place >= 0) parent->Content().Replace(place, item);
  forget(*old);
  co_return item;
}

}  // namespace Ivra::UI::Editor
