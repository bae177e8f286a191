/*
 * Joins a catalogue's filters to its results. Initialization populates the filters and sorts the
 * products in the background, then restores the saved choices, builds the view models and starts
 * the results. After that, a change in a filter returns through the callback given to its view
 * model: the choice is saved, later members of combined filters are narrowed and the results
 * search anew. `_filters`, `_combined` and `_viewModels` share the same filter objects, so what is
 * changed through one of them is seen through the others.
 */
#include "Ivra.CatalogPlugin/Results/CatalogViewModel.h"

#include "Ivra.CatalogPlugin/FilterPane/ChoicesFilterViewModel.h"
#include "Ivra.CatalogPlugin/FilterPane/RangeFilterViewModel.h"
#include "Ivra.CatalogPlugin/FilterPane/RegionFilterViewModel.h"
#include "Ivra.CatalogPlugin/FilterPane/TextFilterViewModel.h"
#include "Ivra.Framework/Core/Async/Safe.h"

namespace Ivra::CatalogPlugin {
namespace {

// Goes down into groups at any depth, so a combined filter inside a group within a group is found
// too.
std::vector<std::shared_ptr<CombinedFilters>> combinedAmong(const FilterList& filters) {
  std::vector<std::shared_ptr<CombinedFilters>> found;
  for (const auto& filter : filters) {
    if (auto combined = std::dynamic_pointer_cast<CombinedFilters>(filter)) found.push_back(std::move(combined));
    if (const auto group = std::dynamic_pointer_cast<GroupedFilters>(filter))
      std::ranges::copy(combinedAmong(group->Filters()), std::back_inserter(found));
  }
  return found;
}

}  // namespace

void CatalogViewModel::OnInitialize() {
  const auto extension = Instance().Item()->Extension<CatalogExtension>();
  _catalog = extension->Catalog();
  // The results must exist before the initialization starts, because it asks them for the
  // comparer.
  SetResults(Own(MakeShared<CatalogResultsViewModel>(SharedInstance(), extension)));
  Safe::Check([this] { return initializeAsync(_initializing.Restart()); }, "Initialization error")
      .Finally([this, self = SharedFrom(this)] { SetIsLoading(false); })
      .RunAndForget();
}

void CatalogViewModel::OnCleanup() {
  // A run that is still waiting for the background work then returns before it touches any member.
  _initializing.Stop();
  for (const auto& filter : _viewModels) filter->Cleanup();
}

void CatalogViewModel::KeepAlive() {
  if (const auto board = Instance().Interaction()) board->KeepAlive();
}

bool CatalogViewModel::hasFilters() const {
  return !Instance().Item()->Extension<CatalogExtension>()->Config().HideFilters;
}

Task<> CatalogViewModel::initializeAsync(std::stop_token run) {
  const auto self = SharedFrom(this);
  const FilterList filters = CreateFilters(_catalog->FilterDescriptions());
  // The background work holds its own pointers and a copy of the comparer, not `this`. The filters
  // become members only after it has ended, so the view model does not see them half populated.
  ProductList products = co_await RunInBackground([catalog = _catalog, filters, comparer = Results()->Comparer()] {
    ProductList all = PointersTo(catalog->Products());
    for (const auto& filter : filters) filter->Populate(all);
    return SortProducts(std::move(all), comparer);
  });
  if (run.stop_requested()) co_return;
  _filters = filters;
  _combined = combinedAmong(_filters);
  // Saved choices are loaded only after the filters have been populated.
  for (const auto& filter : _filters) filter->Load(Instance().Data());
  _viewModels = createFilters(_filters);  // For all that the whole catalogue offers, whatever is chosen now.
  // Must follow createFilters, which leaves out empty filters: a member that the present choice
  // empties would otherwise get no view model, even when another choice fills it again. Narrowing
  // populates the member anew, so its saved choice is loaded once more.
  refreshCombined(nullptr, [this](FilterBase& member) { member.Load(Instance().Data()); });
  for (const auto& shown : _viewModels) shown->Refresh();

  ViewModels flattened;
  // Members take the place of their combined filter here, while a group stays a single entry.
  for (const auto& filter : _viewModels)
    if (const auto combined = std::dynamic_pointer_cast<CombinedFiltersViewModel>(filter))
      std::ranges::copy(combined->Members(), std::back_inserter(flattened));
    else
      flattened.push_back(filter);
  _filtersFlatten.Reset(flattened);
  updateHasSelection();
  co_await Results()->StartAsync(std::move(products), _filters);
}

CatalogViewModel::ViewModels CatalogViewModel::createFilters(const FilterList& filters) {
  ViewModels viewModels;
  // Filters skipped here stay in `_filters` and so still go to the search.
  for (const auto& filter : filters)
    if (!filter->IsEmpty() && !filter->Description().Hidden) viewModels.push_back(createFilter(filter));
  return viewModels;
}

// Groups and combined filters come back to createFilters for their members, so nesting may go to
// any depth.
std::shared_ptr<FilterViewModelBase> CatalogViewModel::createFilter(const std::shared_ptr<FilterBase>& filter) {
  const auto apply = [this](FilterBase& changed) { onFilterChanged(changed); };
  if (auto range = std::dynamic_pointer_cast<RangeFilterBase>(filter))
    return MakeShared<RangeFilterViewModel>(range, apply);
  if (auto region = std::dynamic_pointer_cast<RegionFilter>(filter))
    return MakeShared<RegionFilterViewModel>(region, apply);
  if (auto choices = std::dynamic_pointer_cast<SetFilter>(filter)) {
    if (choices->IsCombo()) return MakeShared<ComboFilterViewModel>(choices, apply);
    return MakeShared<ChoicesFilterViewModel>(choices, apply);
  }
  if (auto text = std::dynamic_pointer_cast<TextFilter>(filter)) return MakeShared<TextFilterViewModel>(text, apply);
  if (auto group = std::dynamic_pointer_cast<GroupedFilters>(filter))
    return MakeShared<GroupedFiltersViewModel>(group, apply, createFilters(group->Filters()));
  // Whatever is left is taken to be a combined filter. A new kind of filter needs a branch above,
  // since this cast would give null for it.
  const auto combined = std::dynamic_pointer_cast<CombinedFilters>(filter);
  return MakeShared<CombinedFiltersViewModel>(combined, apply, createFilters(combined->Filters()));
}

FilterList CatalogViewModel::hiddenFilters() const {
  FilterList hidden;
  std::ranges::copy_if(_filters, std::back_inserter(hidden),
                       [](const auto& filter) { return filter->Description().Hidden; });
  return hidden;
}

// Walks the members in order, and `choose` settles one before the next is populated. With members
// A, B and C, a change in B repopulates only C; null starts at A and repopulates B and C.
void CatalogViewModel::refreshCombined(const FilterBase* changed, const Choose& choose) {
  for (const auto& combined : _combined) {
    const FilterList& members = combined->Filters();
    auto member =
        changed ? std::ranges::find(members, changed, [](const auto& each) { return each.get(); }) : members.begin();
    // Skips combined filters that the changed one does not belong to. With null it catches an
    // empty member list, which the increment below would overrun.
    if (member == members.end()) continue;
    while (++member != members.end())
      if (auto* const choices = dynamic_cast<SetFilter*>(member->get())) {
        choices->Populate(combined->ProductsFor(*choices, *_catalog, hiddenFilters()));
        choose(*choices);
      }
  }
}

void CatalogViewModel::onFilterChanged(FilterBase& filter) {
  KeepAlive();
  filter.Save(Instance().Data());
  refreshCombined(&filter, [this](FilterBase& member) {
    // The cast holds because refreshCombined passes on nothing but a SetFilter.
    auto& choices = static_cast<SetFilter&>(member);
    choices.Clear();
    // A single remaining value leaves nothing to decide, so it is selected at once, before the
    // next member is populated.
    if (choices.AvailableValues().size() == 1) choices.Select(choices.AvailableValues().first().Value);
    choices.Save(Instance().Data());
  });
  // Narrowing alters members only, and these are shown inside composite view models; the others
  // need no refresh.
  for (const auto& shown : _viewModels)
    if (dynamic_cast<CompositeFilterViewModel*>(shown.get())) shown->Refresh();
  updateHasSelection();
  Results()->Search(_filters);
}

RelayCommand* CatalogViewModel::ResetAllFiltersCommand() {
  return GetCheckCommand("Catalog.ResetFilters", [this] { resetAllFilters(); });
}

void CatalogViewModel::resetAllFilters() {
  for (const auto& shown : _viewModels) shown->Reset();
  // The first member of a combined filter is not passed to this callback; it relies on the Reset
  // above.
  refreshCombined(nullptr, [](FilterBase& member) {
    member.Clear();
    member.RestoreDefaultValues();
  });
  // Saved only now, when narrowing has settled the members' values.
  for (const auto& shown : _viewModels) {
    shown->Refresh();
    shown->Filter().Save(Instance().Data());
  }
  updateHasSelection();
  Results()->Search(_filters);
}

void CatalogViewModel::updateHasSelection() {
  // A summary of nothing but spaces counts as no selection.
  SetHasSelection(std::ranges::any_of(
      _viewModels, [](const auto& shown) { return !shown->SelectionSummary().trimmed().isEmpty(); }));
}

}  // namespace Ivra::CatalogPlugin
