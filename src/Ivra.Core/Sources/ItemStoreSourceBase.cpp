/*
 * Builds the item tree of one root folder and finds items in it by id, by written path or by a
 * link seen from another item. Initialising asks the subclass for the folder, creates the root
 * item, fills it and stores it in _rootItem last, so until then lookups give null and the
 * preparation lists are empty. Ids leave out the root's own name, which is why a link is first
 * turned into a path from the root. An exact match is tried first, and a search by file name
 * follows if the caller allows it.
 */
#include "Ivra.Core/Sources/ItemStoreSourceBase.h"

#include <QElapsedTimer>
#include <QRegularExpression>

#include "Ivra.Core/IvraUri.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/FindByName.h"

namespace Ivra::Core {
namespace {

QString AsId(const QString& path) { return path.toLower().replace(u'\\', u'/'); }

// "a/b/c.png" gives "a/b", and "c.png" gives an empty text, which stands for the root.
QString FolderOf(const QString& id) { return id.section(u'/', 0, -2); }

/// A link as a document writes it, made to look like an id.
struct LinkPath {
  QString Text;
  bool IsAbsolute = false;

  explicit LinkPath(const QString& link) : Text(AsId(link)) {
    // Matched after lower-casing, so small letters suffice. A drive such as "c:" matches too,
    // which makes its path absolute.
    static const QRegularExpression scheme("^[a-z][a-z0-9+.-]*:");
    // The fragment goes first, then the query: "a.png?x=1#top" becomes "a.png?x=1" and then
    // "a.png". Cutting at the last "#" keeps one in a folder's name: "c#/notes.md#top" gives
    // "c#/notes.md".
    if (const qsizetype fragment = Text.lastIndexOf(u'#'); fragment >= 0) Text.truncate(fragment);
    Text = Text.section(u'?', 0, 0);
    const bool isAddress = Text.contains(scheme);
    if (isAddress) Text = AsId(IvraUri::UIString(Text));
    IsAbsolute = isAddress || Text.startsWith(u'/');
  }

  /// Nothing for an absolute path that does not lead through the root folder. ".." stops at the root.
  std::optional<QString> FromRoot(const QString& rootId, const QString& baseId) const {
    if (IsAbsolute) {
      const QStringList names = SplitPath(Text);
      const auto root = Framework::FindByName(names, rootId);
      // A path that ends at the root folder leaves no names either, and counts as not found. With
      // the root "deck", "/work/deck/slides/a.png" gives "slides/a.png".
      if (root == names.end() || std::next(root) == names.end()) return std::nullopt;
      return QStringList(std::next(root), names.end()).join(u'/');
    }
    QStringList names;
    // From "a/b" the link "../c.png" is read as "a/b/../c.png": ".." takes "b" away, and "a/c.png"
    // remains.
    for (const QString& name : SplitPath(baseId + u'/' + Text)) {
      if (name != u"." && name != u"..") names.append(name);
      if (name == u".." && !names.isEmpty()) names.removeLast();
    }
    return names.join(u'/');
  }
};

std::shared_ptr<Item> FindBelow(const Item& folder, const QString& id) {
  for (const auto& child : folder.Content()) {
    if (child->Id() == id) return child;
    // An id begins with its parent's id, so other branches can be skipped. The test ignores
    // slashes, so "a/ph" is also entered for "a/photo.png"; that finds nothing, and the loop goes
    // on.
    if (id.startsWith(child->Id()))
      if (auto found = FindBelow(*child, id)) return found;
  }
  return nullptr;
}

/// By the names on the path, one after the other. Null for a path without any.
std::shared_ptr<Item> FindWrittenBelow(std::shared_ptr<Item> item, const QString& path) {
  // A link beside its target has an id of both names, "^today.kvlnk|prices.png", and the target's changes.
  const auto ownName = [](const QString& name) { return name.section(u'|', 0, 0); };
  // Both sides are cut at the "|", so "^today.kvlnk|prices.png" still finds the link once its id
  // ends in another target.
  const auto nameOf = [&](const std::shared_ptr<Item>& child) { return ownName(child->Id().section(u'/', -1)); };
  const QStringList names = SplitPath(path);
  if (names.isEmpty()) return nullptr;
  for (const QString& name : names) {
    const auto found = Framework::FindWritten(item->Content(), ownName(name), nameOf);
    if (found == item->Content().end()) return nullptr;
    item = *found;
  }
  return item;
}

/// Whether the item could be what became of that file: same name, and of a kind that takes such files.
bool CouldBe(const Item& item, const QString& fileName) {
  // Extensions may differ: for "photo.png" an item "photo.jpg" will do, if its kind also takes
  // files named like "photo.png".
  return item.Resource() && item.Resource()->IsNamed(StemOf(fileName)) &&
         std::ranges::any_of(item.ExtensionInfo().ResourceIdentifiers,
                             [&](const ResourceIdentifier& identifier) { return identifier.Match(fileName, false); });
}

size_t CountItems(const Item& item) {
  size_t count = 1;
  for (const auto& child : item.Content()) count += CountItems(*child);
  return count;
}

size_t CountResources(const Resource& resource) {
  size_t count = 1;
  for (const auto& child : resource.Children) count += CountResources(*child);
  return count;
}

}  // namespace

Task<> ItemStoreSourceBase::InitializeAsync(ItemProgressInfo progress) {
  const std::shared_ptr<IIvraFolder> folder = co_await GetRootFolderAsync();
  // This is the folder that the subclass gave, not the one that OnRootItemCreating may put in its
  // place for building.
  SetOriginFolder(folder);
  // No folder is no failure: the source counts as initialised and simply has no root item.
  if (!folder) co_return;
  if (!Silent()) progress.OnProgress(Res::Get("ItemStoreSource.DiscoveringContent") + ' ' + folder->Name());

  const std::shared_ptr<IIvraFolder> content = co_await OnRootItemCreating(folder, progress.CancellationToken);
  const auto resource = co_await Resolve<ResourceService>()->CreateResourceAsync(
      content, {.InToolbox = Origin().IsToolbox(), .ItemOnly = true, .LinkRoot = LinkRoot()});
  if (!resource) co_return;
  const std::shared_ptr<Item> root = co_await CreateAndSetupItemAsync(resource, nullptr);
  // Merged before the root's side files are attached, and without replacing values that the root
  // already has.
  if (_sourceMetadata && !Origin().IsToolbox()) root->Metadata().Merge(*_sourceMetadata, /*override=*/false);

  co_await populateAsync(root, progress.CancellationToken);
  // The populating steps end quietly when stopped. Without this check a half-built tree would be
  // stored as the finished one.
  ThrowIfStopped(progress.CancellationToken);
  _rootItem = root;
}

Task<> ItemStoreSourceBase::populateAsync(std::shared_ptr<Item> root, std::stop_token token) {
  const std::shared_ptr<Resource> resource = root->Resource();
  QElapsedTimer watch;
  watch.start();
  Log().Info("Create resources recursively from root folder " + resource->StoreItem->Path().ToString() + "…");
  // Must be complete before the items are made, since these are built from the children listed
  // here.
  co_await PopulateResourcesRecursivelyAsync(resource, token);
  co_await Yield();  // Counting a large tree is worth a turn of its own.
  // restart() returns the time so far and begins anew, so the later message does not include the
  // listing.
  Log().Info(Format("{0} resource(s) created ({1} ms), create items…", CountResources(*resource), watch.restart()));
  co_await Yield();
  co_await PopulateItemsRecursivelyAsync(root, token);
  co_await Yield();
  Log().Info(Format("{0} item(s) created ({1} ms)", CountItems(*root), watch.elapsed()));
}

QString ItemStoreSourceBase::GenerateItemId(const Resource& resource, const Item* parent) const {
  // A parent without a parent is the root, and it is left out: below "deck" the folder "slides"
  // gets "slides" and its file "slides/a.png". The root itself keeps "deck".
  return ItemSourceBase::GenerateItemId(resource, parent && parent->Parent() ? parent : nullptr);
}

void ItemStoreSourceBase::SetTheme(const Theme& theme) {
  if (_rootItem) _rootItem->SetTheme(theme);
}

std::shared_ptr<Item> ItemStoreSourceBase::TryFindItem(const QString& typeId, const QString& path) const {
  if (!_rootItem || path.isEmpty()) return nullptr;
  const QString id = AsId(path);
  std::shared_ptr<Item> item = FindBelow(*_rootItem, id);
  // The root's own name comes after the ids below it, so an item "deck" inside the root "deck"
  // wins. The search by written names is the last resort.
  if (!item) item = id == _rootItem->Id() ? _rootItem : FindWrittenBelow(_rootItem, id);
  if (item && !typeId.isEmpty() && item->TypeId() != typeId)
    Log().Warn(Format("item found {0} has a different type id than requested: {1}", item->ToString(), typeId));
  return item;
}

std::shared_ptr<Item> ItemStoreSourceBase::TryFindRelativeItem(const Item& from, const QString& path,
                                                               bool lookEverywhere) const {
  if (!_rootItem || path.isEmpty()) return nullptr;
  const bool isFromFile = from.Resource() && from.Resource()->File();
  // A link in a file starts from the file's folder, one in a folder from that folder: in
  // "slides/a.md" the link "b.png" means "slides/b.png". The root gives an empty base, as ids do
  // not contain its name.
  const QString baseId = !from.Parent() ? QString() : isFromFile ? FolderOf(from.Id()) : from.Id();
  const LinkPath link(path);
  // An absolute path that misses the root stays as written; its last name can still serve the
  // search below.
  const QString id = link.FromRoot(_rootItem->Id(), baseId).value_or(link.Text);
  if (auto item = TryFindItem({}, id)) return item;

  const QString fileName = id.section(u'/', -1);
  if (!lookEverywhere || fileName.trimmed().isEmpty()) return nullptr;
  // The folder that the link points into is tried first, so a near namesake wins over a distant
  // one. If there is no such folder, the root's own children are tried.
  const std::shared_ptr<Item> folder = TryFindItem({}, FolderOf(id));
  for (const auto& child : (folder ? folder : _rootItem)->Content())
    if (CouldBe(*child, fileName)) return child;

  Log().Debug("exact path " + id + " not found, looking everywhere for " + fileName);
  for (const auto& item : _rootItem->AllContentItems())
    if (CouldBe(*item, fileName)) return item;
  // The root is not part of its own content, so it is checked separately, after everything below
  // it.
  return CouldBe(*_rootItem, fileName) ? _rootItem : nullptr;
}

Item::List ItemStoreSourceBase::GetItemsForPreparation() const {
  // Offers the top level alone, and nothing if an extension looks after the root's content.
  return _rootItem && !_rootItem->ContentHandledByExtension ? _rootItem->Content().Snapshot() : Item::List();
}

Resource::List ItemStoreSourceBase::GetResourcesForPreparation() const {
  Resource::List files = _rootItem ? _rootItem->Resource()->AllChildren() : Resource::List();
  // Folders go, as do files of unknown type; what remains comes from every level of the tree.
  std::erase_if(files, [](const auto& resource) {
    return resource->StoreType != ResourceStoreType::File || resource->Type == ResourceType::Unknown;
  });
  return files;
}

}  // namespace Ivra::Core
