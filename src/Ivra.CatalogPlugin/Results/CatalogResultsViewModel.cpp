#include "Ivra.CatalogPlugin/Results/CatalogResultsViewModel.h"

#include "Ivra.CatalogPlugin/Map/TileService.h"
#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::CatalogPlugin {
namespace {

// In the instance's data. Projects store them.
constexpr char SelectedItemKey[] = "catalog.selectedItem";
constexpr char SortModeKey[] = "catalog.sortMode";
constexpr char DisplayTypeKey[] = "catalog.displayType";
constexpr char LastDisplayTypeKey[] = "catalog.lastSelectedDisplayType";
constexpr char ManipulationKey[] = "catalog.customManipulationEnabled";

QString formatCount(const QString& one, const QString& many, int count, const auto&... more) {
  const bool isOne = count < 2;
  const QString text = Framework::FormatList(isOne || many.isEmpty() ? one : many,
                                             Framework::FormatArguments(count, more...), Res::GetCurrentCulture());
  return isOne || !many.isEmpty() ? text : text + 's';
}

ProductList childrenOf(const ItemProduct& product) {
  ProductList children = PointersTo(product.Children);
  std::erase_if(children, [](const ItemProduct* child) { return !child->Item; });
  return children;
}

/// Of a building, each filter may accept another flat. In the list of all products one flat has to pass them all.
bool passesEach(const FilterList& filters, const ItemProduct& product) {
  return std::ranges::all_of(filters, [&](const auto& filter) { return filter->Accepts(product); });
}

}  // namespace

struct CatalogResultsViewModel::Found {
  /// The one whose children are searched still passes the filters.
  bool IsParentFound = true;
  ProductList Products;
  /// Where the map shows them.
  std::vector<GeoPointItem> Places;
};

CatalogResultsViewModel::CatalogResultsViewModel(std::shared_ptr<IWorkspaceItemInstance> instance,
                                                 std::shared_ptr<CatalogExtension> extension)
    : _instance(std::move(instance)),
      _extension(std::move(extension)),
      _catalog(_extension->Catalog()),
      _look(MakeShared<ResultsLook>(_instance->Item())),
      _rows([this](const ItemProduct& product) { return makeRow(product); }) {
  if (Config().Sort) _comparer.emplace(*Config().Sort);
}

void CatalogResultsViewModel::Cleanup() {
  _listening.Clear();
  _searching.Stop();
  _sorting.Stop();
  _discovering.Stop();
  _actions.clear();
  _look->Cleanup();
  if (_mapOwner) _mapOwner->Cleanup();
  if (_instance->RenderOnly()) return;
  for (const char* key : {DisplayTypeKey, LastDisplayTypeKey, ManipulationKey})
    if (_instance->Data().HasValue(QString(key))) _instance->Data().Remove(QString(key));
}

// Searching

Task<> CatalogResultsViewModel::StartAsync(ProductList sorted, FilterList filters) {
  const auto self = SharedFrom(this);
  _all = std::move(sorted);
  _filters = std::move(filters);
  if (_comparer) _comparer->Mode = _instance->Data().GetValue(SortModeKey, _comparer->Mode);
  createMap();
  _listening += _instance->Data().ValueChanged.Subscribe([this](const QString& key) { onDataChanged(key); });
  const QString selected = _instance->Data().GetValue(SelectedItemKey, "");
  _parent = selected.isEmpty() ? nullptr : _catalog->TryFindItemProduct(selected);
  if (_parent && _parent->Children.empty()) _parent = nullptr;
  describe();
  ensureActions();
  co_await searchAsync(_searching.Restart());
}

void CatalogResultsViewModel::Search(const FilterList& filters) {
  _filters = filters;
  Safe::Forget("onCatalogHolderCollectionChanged", searchAsync(_searching.Restart()));
}

Task<> CatalogResultsViewModel::searchAsync(std::stop_token run) {
  const auto self = SharedFrom(this);
  Found found = co_await RunInBackground([catalog = _catalog, all = _all, filters = CloneAll(_filters),
                                          parent = _parent, comparer = _comparer,
                                          display = Map() ? std::optional(_extension->DisplayConfig()) : std::nullopt] {
    if (!parent) {
      Found found{.Products = ProductSearch(filters).FindIn(all)};
      if (display) found.Places = LocateProducts(found.Products, *display);
      return found;
    }
    ProductList products;
    for (const ItemProduct* child : SortProducts(childrenOf(*parent), comparer))
      if (passesEach(filters, *child)) products.push_back(child);
    return Found{.IsParentFound = passesEach(filters, *parent), .Products = std::move(products)};
  });
  if (run.stop_requested()) co_return;
  if (!found.IsParentFound) co_return Reload(_parent->Parent);
  show(found);
}

void CatalogResultsViewModel::show(const Found& found) {
  const int count = static_cast<int>(found.Products.size());
  SetResultsCount(count);
  const bool canDisplay = count > 0 && count < Config().ResultsMaxCount;
  _rows.Show(canDisplay ? found.Products : ProductList());
  _rows.Update();
  SetCanDisplayResults(canDisplay);
  SetInformationText(whyNothing());
  SetName(title());
  if (Map() && !_parent) {
    Map()->ShowResults(_catalog, found.Places, /*hasResults=*/count > 0);
    _hasUnseenMapItems = found.Places.size() < found.Products.size();
  }
  updateActions();
}

// Going down and back

void CatalogResultsViewModel::Reload(const ItemProduct* product, std::optional<ItemInstanceShowSource> from) {
  _discovering.Stop();
  _parent = product;
  store(SelectedItemKey, product ? product->Item.Id : QString());
  describe();
  Safe::Forget("Reload", searchAsync(_searching.Restart()));
  if (product && from && Config().AutoShowResult)
    _discovering.Start(500ms, [this, from = *from] { ShowItem(*_parent, from); });
}

RelayCommand* CatalogResultsViewModel::BackCommand() {
  return GetCheckCommand("Back", [this] {
    if (_parent) Reload(_parent->Parent);
  });
}

RelayCommand* CatalogResultsViewModel::DiscoverCommand() {
  return GetCheckCommand<QQuickItem*>("Discover.Show", [this](QQuickItem* button) {
    if (_parent) ShowItem(*_parent, Common::ItemViewModelBase::ShowSourceOf(button));
  });
}

/// The product's data goes with its item: "{id}" in it stands for the product.
void CatalogResultsViewModel::ShowItem(const ItemProduct& product, const ItemInstanceShowSource& from) {
  const auto item = ItemOf(product);
  if (!item) return ClassLogger().Warn("No item found!");
  const auto shown = Resolve<ISessionService>()->ShowItem(item, from);
  if (!shown || !product.Config || product.Config->InstanceData.IsEmpty()) return;
  const auto resolve = [&](const QString& placeholder) -> std::optional<QString> {
    const QString name = placeholder.toLower();
    if (name == "id" || name == "name") return product.Key;
    if (name == "valuekey" || name == "valuepath") return product.ValuePath;
    if (!product.Parent) return std::nullopt;
    if (name == "parent.id" || name == "parent.name") return product.Parent->Key;
    if (name == "parent.valuekey" || name == "parent.valuepath") return product.Parent->ValuePath;
    return std::nullopt;
  };
  shown->Data().Merge(*MetadataContainer(product.Config->InstanceData).GetTransformed(resolve), /*override=*/true);
  shown->Data().Invalidate();
}

// What stands around the results

void CatalogResultsViewModel::describe() {
  _look->Show(_parent ? ItemOf(*_parent) : nullptr);
  SetHasParent(_parent != nullptr);
  SetHasContent(_parent && _parent->Item && !_parent->HideItem);
  SetSubtitle(_parent ? _parent->Subtitle : QString());
  const QString own = _parent ? _parent->Description : QString();
  SetDescription(own.isEmpty() ? _look->Find<QString>("catalog.description").value_or(QString()) : own);
  SetDiscoverCommandLabel(
      _look->Find<QString>("catalog.resultsDiscoverText").value_or(Res::Get("Catalog.Results.Discover")));
  chooseDisplay();
}

QString CatalogResultsViewModel::title() const {
  if (_parent && !_parent->Name().isEmpty()) return _parent->Name();
  if (!Config().ResultHeaderFormat.isEmpty())
    return formatCount(Config().ResultHeaderFormat, Config().ResultHeaderFormatMany, ResultsCount());
  return Res::FormatWithCount(ResultsCount(), "Catalog.Results.Title", "Catalog.Result.Title",
                              "Catalog.Results.TitleOfNone");
}

QString CatalogResultsViewModel::whyNothing() const {
  const auto given = [](const QString& text, const char* otherwise) {
    return text.isEmpty() ? Res::Get(otherwise) : text;
  };
  if (CanDisplayResults()) return {};
  if (ResultsCount() > 0) return given(Config().TooManyResultsText, "Catalog.Results.TooMany");
  if (_parent && !_parent->DisplayMessage.isEmpty()) return _parent->DisplayMessage;
  return given(Config().NoResultText, "Catalog.Results.None");
}

std::shared_ptr<CatalogItemLinkViewModel> CatalogResultsViewModel::makeRow(const ItemProduct& product) {
  return MakeShared<CatalogItemLinkViewModel>(*this, std::shared_ptr<const ItemProduct>(_catalog, &product));
}

QString CatalogResultsViewModel::FindText(const QString& path) const {
  const auto project = _instance->Project();
  return project ? project->FindData<QString>(path).value_or(QString()) : QString();
}

QString CatalogResultsViewModel::CountChildren(const ItemProduct& product) const {
  if (Config().ItemCountFormat.isEmpty()) return {};
  const auto isFound = [this](const ItemProduct& child) { return passesEach(_filters, child); };
  const auto found = std::ranges::count_if(product.Children, isFound);
  return formatCount(Config().ItemCountFormat, Config().ItemCountFormatMany, static_cast<int>(found),
                     static_cast<int>(product.Children.size()));
}

// The map

void CatalogResultsViewModel::createMap() {
  const auto tiles = TryResolve<TileService>();
  if (_extension->CatalogDisplayType() != DisplayType::Geo || !tiles || !tiles->IsAvailable()) return;
  _mapOwner = MakeShared<MapViewModel>(_extension->DisplayConfig(), _instance->Theme(), _instance->RenderOnly());
  SetMap(_mapOwner.get());
  Map()->SetInteraction(_instance->Data().GetValue(ManipulationKey, true));
  _listening += Map()->Touched.Subscribe([this] {
    if (const auto board = _instance->Interaction()) board->KeepAlive();
  });
  _listening += Map()->Opened.Subscribe([this](const ProductList& products) {
    std::vector<std::shared_ptr<CatalogItemLinkViewModel>> rows;
    for (const ItemProduct* product : products) rows.push_back(makeRow(*product));
    _flyoutRows.Reset(rows);
    Q_EMIT flyoutRequested();
  });
}

/// Below a product there is always the list.
void CatalogResultsViewModel::chooseDisplay() {
  const bool isUsual = !_extension->DisplayConfig().Optional;
  const DisplayType usual = isUsual ? DisplayType::Geo : DisplayType::Standard;
  SetIsMap(isMapOffered() && _instance->Data().GetValue(LastDisplayTypeKey, usual) == DisplayType::Geo);
  updateActions();
}

// Its actions, and what others write into the data

void CatalogResultsViewModel::ensureActions() {
  const auto ensure = [this](const char* key, const char* label, const char* icon, auto onAction) {
    _actions.push_back(_instance->EnsureAction(key, [&](MenuAction& action) {
      action.SetLabel(Res::Get(label));
      action.SetIcon(icon);
      action.DefaultLocation = ActionLocation::Shortcut;
      action.FollowsMetadata = false;
      action.OnAction(onAction);
    }));
  };
  if (Map()) {
    ensure("mapManipulation", "Catalog.Action.MoveMap", Glyphs::StopInteracting,
           [this] { store(ManipulationKey, !Map()->EnableInteraction()); });
    _actions.back()->SetIsToggle(true);
    ensure("map", "Catalog.Action.ShowMap", Glyphs::ShowMap, [this] {
      const DisplayType next = IsMap() ? DisplayType::Standard : DisplayType::Geo;
      if (next == DisplayType::Geo) store(ManipulationKey, true);
      store(LastDisplayTypeKey, next);
      store(DisplayTypeKey, next);
    });
  }
  if (_comparer && !_instance->Metadata().GetValue("actions.sort.disabled", true))
    ensure("sort", "Catalog.Action.Sort", "swap_vert", [this] {
      const bool isAscending = _comparer->Mode == ComparisonMode::Ascending;
      store(SortModeKey, isAscending ? ComparisonMode::Descending : ComparisonMode::Ascending);
    });
  updateActions();
}

bool CatalogResultsViewModel::canSort() const {
  return _parent && std::ranges::any_of(_parent->Children, [this](const ItemProduct& child) {
           return child.GetProperty(_comparer->Key()) != nullptr;
         });
}

void CatalogResultsViewModel::updateActions() {
  const bool isHidden = _instance->Data().HasValue("catalog.fullpageFilter");
  for (const auto& action : _actions) {
    if (action->Key() == "sort") {
      action->SetIsVisible(canSort());
    } else if (action->Key() == "mapManipulation") {
      action->SetIsVisible(IsMap() && !isHidden);
      action->SetIsChecked(Map()->EnableInteraction());
    } else {
      const bool isIncomplete = IsMap() && _hasUnseenMapItems;
      action->SetIsVisible(isMapOffered() && !isHidden);
      action->SetLabel(Res::Get(IsMap() ? "Catalog.Action.ShowList" : "Catalog.Action.ShowMap"));
      action->SetIcon(IsMap() ? Glyphs::LeaveMap : Glyphs::ShowMap);
      action->SetStatusIcon(isIncomplete ? Glyphs::NotAllOnMap : "");
      action->SetStatusIconBackground(isIncomplete ? Glyphs::BadgeDisc : "");
      action->SetStatusIconBackgroundColor(isIncomplete ? _instance->Theme().LightAccentColor : Qt::transparent);
    }
  }
}

void CatalogResultsViewModel::onDataChanged(const QString& key) {
  const auto is = [&](const char* name) {
    return key.isEmpty() || key.compare(QLatin1String(name), Qt::CaseInsensitive) == 0;
  };
  const MetadataContainer& data = _instance->Data();
  if (is(DisplayTypeKey) && isMapOffered())
    if (const auto type = data.TryGetValue<DisplayType>(DisplayTypeKey)) SetIsMap(type == DisplayType::Geo);
  if (is(ManipulationKey) && Map()) Map()->SetInteraction(data.GetValue(ManipulationKey, true));
  if (is(SortModeKey) && _comparer)
    if (const auto mode = data.TryGetValue<ComparisonMode>(SortModeKey); mode && mode != _comparer->Mode) {
      _comparer->Mode = *mode;
      if (_parent)
        Search(_filters);
      else
        sortAnew();
    }
  updateActions();
}

void CatalogResultsViewModel::sortAnew() { Safe::Forget("SortResults", sortAsync(_sorting.Restart())); }

Task<> CatalogResultsViewModel::sortAsync(std::stop_token run) {
  const auto self = SharedFrom(this);
  ProductList sorted = co_await RunInBackground(
      [catalog = _catalog, all = _all, comparer = _comparer] { return SortProducts(all, comparer); });
  if (run.stop_requested()) co_return;
  _all = std::move(sorted);
  co_await searchAsync(_searching.Restart());
}

}  // namespace Ivra::CatalogPlugin
