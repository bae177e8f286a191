#include "Ivra.CatalogPlugin/Results/CatalogExtension.h"

#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Core/Metadata/EncodingHelper.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/JsonFault.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::CatalogPlugin {
namespace {

constexpr Logger logger{"CatalogExtension"};

std::shared_ptr<IIvraFile> csvFileOf(const Item& item) {
  for (const char* name : {"catalog", "list"})
    if (const auto file = item.Metadata().GetFileResource(QString(name))) return file->File();
  return nullptr;
}

/// "Prices.content" only has no tile. "Drafts.hidden" hides what it holds from whoever searches, too.
bool isSearched(const Item& folder) {
  if (!folder.Parent() || folder.TypeId() == QLatin1String(Sdk::CoreItemExtensionInfos::Folder)) return true;
  const auto& resource = folder.Resource();
  return resource && resource->Identifier && resource->Identifier->NameExtension() == u"content";
}

JsonObject objectAt(const Item& item, const char* key) {
  return item.Metadata().TryGetValue<JsonObject>(QString(key)).value_or(JsonObject());
}

}  // namespace

void CatalogExtension::Setup(Item& item) { item.InitialAspectRatio = 2; }

Task<> CatalogExtension::PrepareAsync(ItemProgressInfo) {
  const auto item = shared_from_this();
  _items.clear();
  const Json stored = item->Metadata().TryGetValue<Json>("catalog").value_or(Json());
  try {
    _config = FromJson<CatalogConfig>(stored);
  } catch (const JsonException& failure) {
    throw Exception(Res::Format("Catalog.InvalidConfiguration", item->Name(), Framework::Explain(failure)));
  }
  if (_config.DataSource) _display = _config.DataSource->Display.value_or(Display());

  if (const auto file = csvFileOf(*item)) {
    const QByteArray bytes = co_await file->ReadBytesAsync();
    const std::vector<NamedItem> items = co_await nameContentAsync();
    _catalog = co_await RunInBackground([bytes, items, name = file->Name()] {
      return ReadCsvCatalog(Core::EncodingHelper::Decode(bytes), name, items);
    });
  } else if (!stored.IsNull()) {
    const CatalogContent content = co_await readContentAsync();
    _catalog = co_await RunInBackground([content] { return BuildCatalog(content); });
  } else {
    const std::vector<ItemReference> documents = co_await findDocumentsAsync();
    _catalog = co_await RunInBackground([documents] { return BuildUniverseCatalog(documents); });
  }
  chooseLook();
}

ItemReference CatalogExtension::refer(const std::shared_ptr<Item>& item) {
  _items.push_back(item);
  return {static_cast<int>(_items.size()) - 1, item->Id(), item->Name()};
}

NamedItem CatalogExtension::name(const std::shared_ptr<Item>& item) {
  NamedItem named{.Item = refer(item)};
  if (const auto& resource = item->Resource()) {
    named.StoreName = resource->StoreName;
    named.StoreExtension = resource->StoreExtension;
  }
  return named;
}

std::shared_ptr<Item> CatalogExtension::ItemOf(const ItemProduct& product) const {
  return product.Item ? _items.at(product.Item.Index).lock() : nullptr;
}

Task<std::vector<NamedItem>> CatalogExtension::nameContentAsync() {
  const auto item = shared_from_this();
  std::vector<NamedItem> named;
  TimeSlice slice;
  for (const auto& each : item->Content().Snapshot()) {
    co_await slice.GiveWayAsync();
    if (each->Resource()) named.push_back(name(each));
  }
  co_return named;
}

Task<CatalogContent> CatalogExtension::readContentAsync() {
  const auto item = shared_from_this();
  CatalogContent content{.Config = _config,
                         .Data = Core::RootOf(item)->Data().GetInternalStore(),
                         .InstanceData = objectAt(*item, "catalog.dataSource.itemInstanceData"),
                         .ChildrenInstanceData = objectAt(*item, "catalog.dataSource.children.itemInstanceData")};
  std::erase_if(content.Config.Filters, [&](const FilterDescription& column) {
    if (column.Type.isEmpty()) logger.Warn("A column of a catalog has no type, and is skipped: " + column.Label);
    return column.Type.isEmpty();
  });
  if (!_config.DataSource) co_return content;

  const DataSource source = *_config.DataSource;
  const auto named = source.ItemsPath.isEmpty() ? nullptr : item->TryFindRelativeItem(source.ItemsPath);
  const QString childrenPath = source.Children ? source.Children->ItemsPath : QString();
  TimeSlice slice;
  for (const auto& each : (named ? named : item)->Content().Snapshot()) {
    co_await slice.GiveWayAsync();
    ProductItem& product = content.Items.emplace_back(ProductItem{.Item = name(each)});
    if (childrenPath.isEmpty()) continue;
    std::shared_ptr<Item> folder;
    for (const QString& parent : Core::NamesOf(*each))
      if (!folder) folder = each->TryFindRelativeItem(QString(childrenPath).replace("[parent]", parent));
    if (!folder) continue;
    for (const auto& child : folder->Content().Snapshot()) product.ChildItems.push_back(name(child));
  }
  if (!source.FolderTreeKey.isEmpty()) content.Folder = folderOf(item);
  co_return content;
}

ProductFolder CatalogExtension::folderOf(const std::shared_ptr<Item>& folder) {
  ProductFolder found{.Item = refer(folder)};
  for (const auto& each : folder->VisibleContent())
    if (each->Resource() && each->Resource()->StoreType == ResourceStoreType::Directory)
      found.Folders.push_back(folderOf(each));
  return found;
}

Task<std::vector<ItemReference>> CatalogExtension::findDocumentsAsync() {
  std::vector<ItemReference> documents;
  Item::List waiting{Core::RootOf(shared_from_this())};  // The next one last.
  TimeSlice slice;
  while (!waiting.empty()) {
    co_await slice.GiveWayAsync();
    const auto item = waiting.back();
    waiting.pop_back();
    if (isSearched(*item))
      std::ranges::copy(item->Content() | std::views::reverse, std::back_inserter(waiting));
    else if (item->TypeId() != QLatin1String(Sdk::CoreItemExtensionInfos::Hidden))
      documents.push_back(refer(item));
  }
  co_return documents;
}

/// Without its filters it is small, and looks like a part of the board.
void CatalogExtension::chooseLook() {
  Item& item = GetItem();
  item.DesiredSize = _config.HideFilters ? QSizeF(585, 450) : QSizeF(900, 450);
  item.InitialAspectRatio = _config.HideFilters ? 1.3 : 2;
  if (!_config.HideFilters) return;
  item.NoButtonChrome = true;
  item.LightButtonChrome = item.Metadata().GetValue("catalog.resultTheme", ElementTheme::Dark) == ElementTheme::Dark;
}

}  // namespace Ivra::CatalogPlugin
