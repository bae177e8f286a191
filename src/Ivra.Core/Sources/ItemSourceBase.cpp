/*
 * Builds items from resources in two passes. The first lists folders into resources; the second
 * reads the side files below the start item, then goes folder by folder, creating the items,
 * attaching metadata and data to them and adding them to the folder's content last. Both passes
 * keep a stack of pending folders instead of calling themselves, and look at the stop token
 * between folders. The public coroutines hold a shared pointer to the source while they run, so a
 * shared_ptr must own it before they are called.
 */
#include "Ivra.Core/Sources/ItemSourceBase.h"

#include <QStringBuilder>

#include "Ivra.Core/Resources/ItemLinks.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Core/Sources/Internal/SideFiles.h"
#include "Ivra.Framework/Core/Ioc.h"

namespace Ivra::Core {
namespace {

bool HoldsContent(const Resource& resource) {
  return resource.StoreType == ResourceStoreType::Directory &&
         (resource.Type == ResourceType::Item || resource.Type == ResourceType::Metadata);
}

/// The exact name under which the resource lies in its folder.
QString EntryNameOf(const Resource& resource) {
  // For a link this is the link's own name, which is unique in its folder; two links may well lead
  // to targets of the same name.
  return resource.StandIn ? resource.StandIn->Name() : resource.StoreItem->Name();
}

/// "photo.png" becomes "^photo.png|photo.png" for the file "Photo.png". No other system's files have such names.
QString DistinctId(const QString& id, const Resource& resource) {
  // The capitals are written with small letters and a "^", so the mark survives the lower-casing
  // that a lookup does to its path.
  QString mark;
  for (const QChar c : EntryNameOf(resource)) mark += c.isUpper() ? QString(u'^') + c.toLower() : QString(c);
  // Without a slash lastIndexOf gives -1, so the mark goes to the front; with one it goes behind
  // the folder: "a/photo.png" becomes "a/^photo.png|photo.png".
  return QString(id).insert(id.lastIndexOf(u'/') + 1, mark + u'|');
}

}  // namespace

/// What the levels of one build share.
struct ItemSourceBase::Build {
  Core::SideFiles SideFiles;
  std::stop_token Token;
  TimeSlice Slice{};
};

// The logger name is read from the member, as the parameter has been moved from by then. This
// needs _origin to be declared before _loggerName.
ItemSourceBase::ItemSourceBase(ItemRelativeOrigin origin)
    : _origin(std::move(origin)), _loggerName("ItemSource[" + _origin.Name().toStdString() + "]") {}

Task<> ItemSourceBase::EnsureInitializedAsync(ItemProgressInfo progress) {
  const auto self = shared_from_this();
  // The bound function has its own strong reference, so the source outlives the run even if this
  // caller stops waiting.
  co_await _initializing.JoinAsync(std::move(progress), std::bind_front(&ItemSourceBase::InitializeAsync, self));
}

Resource::List ItemSourceBase::GetResourcesForPreparation() const {
  Resource::List resources;
  // Takes the items' own resources, not what lies below them.
  for (const auto& item : GetItemsForPreparation())
    if (item->Resource()) resources.push_back(item->Resource());
  return resources;
}

QString ItemSourceBase::GenerateItemId(const Resource& resource, const Item* parent) const {
  const QString name = (resource.StoreName + resource.StoreExtension).toLower();
  // "Photo.PNG" below the parent "slides" gets "slides/photo.png".
  return parent ? parent->Id() % u'/' % name : name;  // "+" would leave room for more behind each.
}

Task<> ItemSourceBase::PopulateResourcesRecursivelyAsync(std::shared_ptr<Resource> resource, std::stop_token token) {
  const auto self = shared_from_this();
  const auto service = Resolve<ResourceService>();
  TimeSlice slice;
  for (Resource::List pending{resource}; !pending.empty() && !token.stop_requested();) {
    // Moved out rather than referred to, since push_back below may reallocate the vector.
    const std::shared_ptr<Resource> folder = std::move(pending.back());
    pending.pop_back();
    try {
      co_await service->EnsureChildrenLoadedAsync(folder, &slice);
    } catch (const Exception&) {
      // Without its root the tree would have nothing, so that failure goes to the caller. Any
      // other folder is logged, and the loop goes on with the rest.
      if (folder == resource) throw;
      Log().Warn("error while listing " + folder->StoreItem->Path().ToString(), std::current_exception());
    }
    // Pushed in reverse so that they are popped in listed order: for A and B the stack ends with
    // B, A, and A comes next.
    for (const auto& child : folder->Children | std::views::reverse)
      if (HoldsContent(*child)) pending.push_back(child);
  }
}

Task<> ItemSourceBase::PopulateItemsRecursivelyAsync(std::shared_ptr<Item> item, std::stop_token token) {
  const auto self = shared_from_this();
  // Stopping is no failure here, so a caller that needs a whole tree must look at the token
  // afterwards.
  if (!item->Resource() || token.stop_requested()) co_return;
  // The resources must have been listed by now: the side files are sought below this one, and each
  // level reads its Children.
  Build build{co_await SideFiles::ReadAllBelowAsync(item->Resource(), Log()), token};
  _damagedFiles = build.SideFiles.DamagedFiles();
  for (Item::List pending{item}; !pending.empty() && !token.stop_requested();) {
    const std::shared_ptr<Item> folder = std::move(pending.back());
    pending.pop_back();
    co_await populateLevelAsync(folder, build);
    // Read after the level is built. If that failed, its new items were never added, and nothing
    // below them is attempted.
    for (const auto& child : folder->Content() | std::views::reverse)
      if (child->Resource() && !child->Resource()->Children.empty()) pending.push_back(child);
  }
}

Task<> ItemSourceBase::populateLevelAsync(std::shared_ptr<Item> item, Build& build) {
  // The filters below are lazy and refer to this list, so it is a local copy that stays the same
  // while the coroutine is suspended.
  const Resource::List resources = item->Resource()->Children;
  const auto ofType = [&](ResourceType type) {
    return resources | std::views::filter([type](const auto& resource) { return resource->Type == type; });
  };
  try {
    Item::List children;
    const Resource::List siblings = ToVector(ofType(ResourceType::Item));
    // Worked out for all siblings at once, because whether an id needs a mark depends on the
    // others.
    const QStringList ids = distinctIdsOf(siblings, item.get());
    for (const auto& resource : siblings) {
      // Each sibling gives one child, so the number made so far is also the index of this
      // resource's id.
      children.push_back(createItem(resource, ids[qsizetype(children.size())], item, build.SideFiles));
      co_await build.Slice.GiveWayAsync();
    }
    // Comes after the items, since a side file may describe one of them. Metadata goes before
    // data, in whatever order the folder lists them.
    for (const ResourceType type : {ResourceType::Metadata, ResourceType::Data}) {
      for (const auto& resource : ofType(type)) {
        // Leaves without adding the children, so the folder does not show items whose metadata is
        // incomplete.
        if (build.Token.stop_requested()) co_return;
        attach(ItemDescribedBy(*resource, item, children), resource, build.SideFiles);
        co_await build.Slice.GiveWayAsync();
      }
    }
    item->Content().AddRange(std::move(children));
  } catch (const std::exception&) {
    Log().Error("error while creating the content of " + item->ToString(), std::current_exception());
    // The failure stays with this item; the caller's loop goes on to the other folders.
    item->OnError(MessageOf(std::current_exception()));
  }
}

/// Names that differ only in letter case give one id, as do links to namesakes. One of them keeps it, the same at every
/// opening, in whatever order the disk lists them: a file before a link, and then the one in small letters.
QStringList ItemSourceBase::distinctIdsOf(const Resource::List& siblings, const Item* parent) const {
  // The higher rank keeps the id. True sorts after false, so a file beats a link, and small
  // letters sort after capitals, so "photo.png" beats "Photo.png".
  const auto rank = [](const Resource& resource) { return std::pair(!resource.StandIn, EntryNameOf(resource)); };
  QStringList ids;
  QHash<QString, qsizetype> keepers;
  for (const auto& resource : siblings) {
    const qsizetype index = ids.size();
    ids.append(GenerateItemId(*resource, parent));
    const auto keeper = keepers.find(ids.last());
    if (keeper == keepers.end())
      keepers.insert(ids.last(), index);
    else if (rank(*siblings[*keeper]) < rank(*resource))
      *keeper = index;
  }
  // A second pass, since a later sibling can still take the id over. With "Photo.png" at 0 and
  // "photo.png" at 1 the keeper moves from 0 to 1, and then ids[0] gets the mark.
  for (qsizetype i = 0; i < ids.size(); ++i)
    if (keepers.value(ids[i]) != i) ids[i] = DistinctId(ids[i], *siblings[i]);
  return ids;
}

Task<std::shared_ptr<Item>> ItemSourceBase::CreateAndSetupItemAsync(std::shared_ptr<Resource> resource,
                                                                    std::shared_ptr<Item> parent) {
  const auto self = shared_from_this();
  co_return createItem(resource, GenerateItemId(*resource, parent.get()), parent,
                       co_await SideFiles::ReadAsync({resource}, Log()));
}

std::shared_ptr<Item> ItemSourceBase::createItem(const std::shared_ptr<Resource>& resource, const QString& id,
                                                 const std::shared_ptr<Item>& parent, const SideFiles& sideFiles) {
  const std::shared_ptr<Item> item = NewItem(parent.get());
  // The source is passed as a weak pointer: it owns the tree, and a strong one back would keep
  // both alive for ever.
  item->Setup({
      .Id = id,
      .ExtensionInfo = resource->ItemExtensionInfo,
      .Source = weak_from_this(),
      .Parent = parent,
      .Resource = resource,
  });
  // The hook sees the id, parent and resource in place, but not yet the pairs of a link file.
  OnItemCreated(item);
  if (resource->File() && ItemLinks::IsLink(resource->StoreExtension)) sideFiles.Apply(resource, *item);
  return item;
}

Task<> ItemSourceBase::AttachMetadataAsync(std::shared_ptr<Item> folder, std::shared_ptr<Resource> sideFile,
                                           Item::List children) {
  const auto self = shared_from_this();
  // A copy, so that adding the side file itself does not change the resource's children.
  Resource::List files = sideFile->Children;  // Of a side folder.
  files.push_back(sideFile);
  const SideFiles sideFiles = co_await SideFiles::ReadAsync(std::move(files), Log());
  attach(ItemDescribedBy(*sideFile, folder, children), sideFile, sideFiles);
}

// With no children to choose from, the file's values go to the item itself.
Task<> ItemSourceBase::AttachDataAsync(std::shared_ptr<Item> item, std::shared_ptr<Resource> dataFile) {
  return AttachMetadataAsync(std::move(item), std::move(dataFile), {});
}

void ItemSourceBase::attach(const std::shared_ptr<Item>& item, const std::shared_ptr<Resource>& resource,
                            const SideFiles& sideFiles) {
  // Null means that the file describes no item here, and it is passed over.
  if (!item) return;
  sideFiles.Apply(resource, *item);
  OnResourceAttached(item, resource);
}

}  // namespace Ivra::Core
