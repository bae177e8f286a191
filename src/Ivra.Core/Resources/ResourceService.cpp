#include "Ivra.Core/Resources/ResourceService.h"

#include <numeric>

#include "Ivra.Core/Items/EmptyItemExtension.h"
#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Core/Metadata/EncodingHelper.h"
#include "Ivra.Core/Resources/Internal/FolderTrail.h"
#include "Ivra.Core/Resources/ItemLinks.h"
#include "Ivra.Framework/Core/Collections/Sequences.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Culture.h"
#include "Ivra.Framework/Storage/StorageItemExtensions.h"
#include "Ivra.Framework/Storage/Tools.h"
#include "Ivra.Framework/Storage/Zip/IvraZipArchiveFile.h"
#include "Ivra.Sdk/Items/UniverseSelectorExtensionInfo.h"

namespace Ivra::Core {
namespace {

constexpr Logger logger{"ResourceService"};

constexpr int SortNumberWidth = 5;
constexpr size_t MostToSortAtHome = 200;

/// Ids that stand in older projects, and the kinds that they mean today.
constexpr std::pair<QStringView, QStringView> LegacyIds[] = {
    {u"Ivra.BasePlugin.Note.NotePlugin", u"Ivra.UI.Items.Note.NotePlugin"},
    {u"Ivra.BasePlugin.Blanksheet.BlanksheetPlugin", u"Ivra.UI.Items.Blanksheet.BlanksheetPlugin"},
    {u"Ivra.BasePlugin.Blanksheet.HorizontalBlanksheetPlugin", u"Ivra.UI.Items.Blanksheet.BlanksheetPlugin"},
    {u"Ivra.BasePlugin.Blanksheet.VerticalBlanksheetPlugin", u"Ivra.UI.Items.Blanksheet.BlanksheetPlugin"},
    {u"Ivra.UI.Items.Blanksheet.HorizontalBlanksheetPlugin", u"Ivra.UI.Items.Blanksheet.BlanksheetPlugin"},
    {u"Ivra.UI.Items.Blanksheet.VerticalBlanksheetPlugin", u"Ivra.UI.Items.Blanksheet.BlanksheetPlugin"},
};

bool EndsWith(QStringView name, QStringView end) { return name.endsWith(end, Qt::CaseInsensitive); }

ResourceStoreType StoreTypeOf(const IIvraStoreItem& item) {
  return item.IsOfType(StorageItemTypes::File) ? ResourceStoreType::File : ResourceStoreType::Directory;
}

bool BelongsInToolbox(const Sdk::ItemExtensionInfo& kind) {
  using namespace Sdk::CoreItemExtensionInfos;
  return kind.CanBeATemplate || kind.Id == QLatin1String(Folder) || kind.Id == QLatin1String(Hidden);
}

/// "Scan0001 (2)" as "Scan00001 (00002": a copy follows its original, and not "Scan0009".
QString SortKey(const QString& name) {
  const qsizetype remark = name.endsWith(u')') ? name.lastIndexOf(u" (") : -1;
  if (remark < 0) return Tools::NormalizeSortNumber(name, SortNumberWidth);
  return Tools::NormalizeSortNumber(name.first(remark), SortNumberWidth) +
         Tools::NormalizeSortNumber(name.sliced(remark).chopped(1), SortNumberWidth);
}

/// The places of the names in the order of a dictionary, where "2" comes before "10".
std::vector<size_t> SortOrder(std::vector<QString> names, bool arePages) {
  for (QString& name : names) name = arePages ? Tools::NormalizeSortNumber(name, SortNumberWidth) : SortKey(name);
  std::vector<size_t> order(names.size());
  std::iota(order.begin(), order.end(), 0);
  Framework::SafeSort(order, [&](size_t a, size_t b) {
    return Framework::CompareInDictionary(names[a], names[b], Qt::CaseInsensitive);
  });
  return order;
}

/// Pages keep the order that they have always had: what people write belongs to a page's number.
Task<Resource::List> SortedAsync(Resource::List resources, bool arePages) {
  std::vector<QString> names;
  for (const auto& resource : resources) names.push_back(resource->StoreName);
  const std::vector<size_t> order = names.size() <= MostToSortAtHome
                                        ? SortOrder(std::move(names), arePages)
                                        : co_await RunInBackground([=] { return SortOrder(names, arePages); });
  Resource::List sorted;
  sorted.reserve(order.size());
  for (const size_t index : order) sorted.push_back(std::move(resources[index]));
  co_return sorted;
}

Task<std::shared_ptr<Resource>> OrNothingAsync(Task<std::shared_ptr<Resource>> creation, FilePath path) {
  try {
    co_return co_await creation;
  } catch (const Exception&) {
    logger.Warn(QString("%1 cannot be read, skip.").arg(path.ToString()), std::current_exception());
    co_return nullptr;
  }
}

}  // namespace

/// Where a store item was found.
struct ResourceService::Place {
  ResourceOptions Options;
  std::shared_ptr<const FolderTrail> Trail;
};

ResourceService::ResourceService() : _folderKind(UnknownItemKind()) {
  using namespace DefaultMetadata;
  for (const MetadataInfo* info : {&MetadataText, &MetadataJson, &MetadataFolder, &Designer, &Preview, &Icon})
    addSideFileRules(*info);
  for (const MetadataInfo& info : Backgrounds) addSideFileRules(info);
  for (const MetadataInfo* info : {&MainBarTile, &SideMenuIcon, &Header, &Footer, &Standby, &StandbyFolder})
    addSideFileRules(*info);
}

void ResourceService::RegisterItemExtension(Kind kind) {
  if (kind->Id == Sdk::CoreItemExtensionInfos::Folder) _folderKind = kind;
  for (const auto& [name, identifiers] : kind->SideFiles) RegisterMetadata(name, identifiers);
  for (const ResourceIdentifier& identifier : kind->ResourceIdentifiers)
    if (identifier.ResourceType() == ResourceStoreType::Directory)
      _archiveExtensions.append(".kv" + identifier.NameExtension());
  _kinds.push_back(std::move(kind));
}

const MetadataInfo& ResourceService::RegisterMetadata(const QString& name,
                                                      std::vector<ResourceIdentifier> identifiers) {
  MetadataInfo& info = _registeredMetadata.emplace_back(name);
  info.ResourceIdentifiers = std::move(identifiers);
  addSideFileRules(info);
  return info;
}

void ResourceService::addSideFileRules(const MetadataInfo& info) {
  for (const ResourceIdentifier& identifier : info.ResourceIdentifiers) _sideFileRules.push_back({identifier, &info});
}

ResourceService::Kind ResourceService::GetExtensionInfoById(const QString& id) const {
  QStringView current = id;
  for (const auto& [legacy, successor] : LegacyIds)
    if (legacy == id) current = successor;
  const auto kind = std::ranges::find_if(_kinds, [&](const Kind& each) { return each->Id == current; });
  return kind == _kinds.end() ? nullptr : *kind;
}

ResourceService::Kind ResourceService::GetFileExtensionInfo(const QString& nameOrPath) const {
  return recognize(nameOrPath, ResourceStoreType::File, /*inToolbox=*/false).Kind;
}

QString ResourceService::ExtensionOf(const QString& name, ResourceStoreType type) const {
  const bool saysItsKind = type == ResourceStoreType::File || recognize(name, type, /*inToolbox=*/false).Identifier;
  return saysItsKind ? Platform::ExtensionOf(name) : QString();
}

ResourceService::SelectorKind ResourceService::GetUniverseSelectorInfo(const QString& nameOrPath) const {
  for (const SelectorKind& kind : _selectorKinds)
    for (const ResourceIdentifier& identifier : kind->ResourceIdentifiers)
      if (identifier.ResourceType() == ResourceStoreType::File && identifier.Match(nameOrPath, true)) return kind;
  return nullptr;
}

QStringList ResourceService::SideFileEndings() const {
  QStringList endings;
  for (const SideFileRule& rule : _sideFileRules) endings.append(rule.Identifier.MetadataExtension());
  return endings;
}

bool ResourceService::isArchive(QStringView name) const {
  return name.contains(u".kv", Qt::CaseInsensitive) &&
         std::ranges::any_of(_archiveExtensions, [&](const QString& extension) { return EndsWith(name, extension); });
}

ResourceService::Recognition ResourceService::recognize(QStringView name, ResourceStoreType type,
                                                        bool inToolbox) const {
  for (const Kind& kind : _kinds) {
    if (inToolbox && !BelongsInToolbox(*kind)) continue;
    for (const ResourceIdentifier& identifier : kind->ResourceIdentifiers)
      if (identifier.ResourceType() == type && identifier.Match(name, true)) return {kind, identifier};
  }
  return {type == ResourceStoreType::Directory || isArchive(name) ? _folderKind : UnknownItemKind(), std::nullopt};
}

Task<std::shared_ptr<Resource>> ResourceService::CreateResourceAsync(std::shared_ptr<IIvraStoreItem> storeItem,
                                                                     ResourceOptions options) const {
  const FilePath path = storeItem->Path();
  FolderTrail trail{.LinkRoot = options.LinkRoot};
  if (storeItem->AsFile()) trail.Folders = {path.Parent()};
  if (trail.LinkRoot.IsEmpty()) trail.LinkRoot = storeItem->AsFile() ? path.Parent() : path;
  return createAsync(std::move(storeItem), {std::move(options), std::make_shared<FolderTrail>(std::move(trail))});
}

Task<> ResourceService::EnsureChildrenLoadedAsync(std::shared_ptr<Resource> folder, TimeSlice* slice) const {
  const Place place{
      {.InMetadataFolder = folder->MetadataInfo == &DefaultMetadata::MetadataFolder, .InToolbox = folder->InToolbox},
      std::move(folder->_trail)};
  if (!place.Trail) co_return;
  if (place.Trail->Folders.size() > MaxFolderDepth) {
    logger.Warn(QString("%1 lies too deep, skip its content.").arg(folder->StoreItem->Path().ToString()));
    co_return;
  }

  TimeSlice ownSlice;
  if (!slice) slice = &ownSlice;
  std::vector<Task<std::shared_ptr<Resource>>> creations;  // Links and archives are read side by side.
  for (const auto& item : co_await folder->Folder()->GetItemsAsync()) {
    if (item->AsFolder() && item->Name().startsWith(u'.')) continue;  // Other programs keep theirs there, as ".git".
    auto creation = createAsync(item, place);
    const bool isSound = creation.IsDone() && !creation.Failure();
    creations.push_back(isSound ? std::move(creation) : OrNothingAsync(std::move(creation), item->Path()));
    co_await slice->GiveWayAsync();
  }

  const bool onlySideFiles = folder->ItemExtensionInfo && folder->ItemExtensionInfo->IgnoreChildResources;
  Resource::List children;
  for (auto& creation : creations)
    if (auto child = co_await std::move(creation); child && (!onlySideFiles || child->Type == ResourceType::Metadata))
      children.push_back(std::move(child));
  const auto& kind = folder->ItemExtensionInfo;
  const bool isFolder = !kind || kind->Id == QLatin1String(Sdk::CoreItemExtensionInfos::Folder);
  folder->Children = co_await SortedAsync(std::move(children), !isFolder);
}

Task<std::shared_ptr<Resource>> ResourceService::createAsync(std::shared_ptr<IIvraStoreItem> storeItem,
                                                             Place place) const {
  const QString name = storeItem->Name();
  if (name.isEmpty() || Tools::IsLitter(name)) co_return nullptr;
  if (storeItem->IsOfType(StorageItemTypes::File)) {
    if (ItemLinks::IsLink(name)) co_return co_await followLinkAsync(storeItem->AsFile(), place);
    if (isArchive(name)) co_return co_await openArchiveAsync(storeItem->AsFile(), place);
  }
  co_return describe(std::move(storeItem), place);
}

Task<std::shared_ptr<Resource>> ResourceService::followLinkAsync(std::shared_ptr<IIvraFile> file, Place place) const {
  const ItemLinks::Link link = ItemLinks::Read(co_await EncodingHelper::GetKeyValuePairsAsync(file));
  std::shared_ptr<IIvraStoreItem> target = file;
  if (link.IsRelative()) {
    const QString what = link.Target + " from " + file->Path().ToString();
    try {
      target = co_await file->GetItemFromRelativePathAsync(link.Target);
    } catch (const Exception&) {
      logger.Warn("an error occured while resolving link " + what, std::current_exception());
      co_return nullptr;
    }
    if (!target || !place.Trail->Allows(target->Path())) {
      logger.Warn("could not resolve link " + what);
      co_return nullptr;
    }
  }

  const bool isPacked = target->AsFile() && isArchive(target->Name());
  const auto resource = isPacked ? co_await openArchiveAsync(target->AsFile(), place) : describe(target, place);
  if (!resource) co_return nullptr;
  if (target != file) resource->StandIn = file;
  resource->Uri = link.Target;
  if (link.Name) resource->FriendlyName = *link.Name;
  co_return resource;
}

Task<std::shared_ptr<Resource>> ResourceService::openArchiveAsync(std::shared_ptr<IIvraFile> file, Place place) const {
  const IvraZipArchiveFile archive = co_await IvraZipArchiveFile::OpenAsync(file);
  if (archive.Root) {
    auto resource = describe(archive.Root, place);
    if (resource) resource->StandIn = file;
    co_return resource;
  }
  logger.Warn(file->Path().ToString() + " has no content, skip.");
  co_return nullptr;
}

std::shared_ptr<Resource> ResourceService::describe(std::shared_ptr<IIvraStoreItem> storeItem,
                                                    const Place& place) const {
  const QString name = storeItem->Name();
  const ResourceStoreType type = StoreTypeOf(*storeItem);
  auto resource = place.Options.ItemOnly ? nullptr : asSideFile(storeItem, name, place.Options.InMetadataFolder);
  if (!resource) {
    auto [kind, identifier] = recognize(name, type, place.Options.InToolbox);
    resource = std::make_shared<Resource>(kind == UnknownItemKind() ? ResourceType::Unknown : ResourceType::Item,
                                          std::move(storeItem), std::move(identifier));
    resource->ItemExtensionInfo = std::move(kind);
    resource->InToolbox = place.Options.InToolbox;
  }
  if (type == ResourceStoreType::Directory)
    resource->_trail = std::make_shared<FolderTrail>(place.Trail->Into(resource->StoreItem->Path()));
  return resource;
}

std::shared_ptr<Resource> ResourceService::asSideFile(const std::shared_ptr<IIvraStoreItem>& storeItem,
                                                      QStringView name, bool inMetadataFolder) const {
  using enum MetadataType;
  if (!inMetadataFolder && !name.contains(DefaultMetadata::MetadataPrefixChar)) return nullptr;
  const ResourceStoreType type = StoreTypeOf(*storeItem);
  const bool isFile = type == ResourceStoreType::File;

  for (const auto& [identifier, info] : _sideFileRules) {
    const QString& end = inMetadataFolder ? identifier.NameExtension() : identifier.MetadataExtension();
    if (identifier.ResourceType() != type || !EndsWith(name, end)) continue;
    const bool isInside = inMetadataFolder || name.size() == end.size();
    const MetadataType where = isInside ? (isFile ? InsideFile : InsideDirectory) : (isFile ? NearFile : NearDirectory);
    return Resource::CreateMetadataResource(storeItem, identifier, info, where);
  }
  if (inMetadataFolder) return Resource::CreateMetadataResource(storeItem, std::nullopt, nullptr, InsideFile);

  for (const MetadataInfo* data : {&DefaultMetadata::DataJson, &DefaultMetadata::DataCsv})
    for (const ResourceIdentifier& identifier : data->ResourceIdentifiers)
      if (isFile && EndsWith(name, identifier.MetadataExtension()))
        return std::make_shared<Resource>(ResourceType::Data, storeItem, identifier);
  return nullptr;
}

}  // namespace Ivra::Core
