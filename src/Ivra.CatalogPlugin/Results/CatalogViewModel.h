#pragma once
#include "Ivra.CatalogPlugin/FilterPane/CompositeFilterViewModels.h"
#include "Ivra.CatalogPlugin/Results/CatalogResultsViewModel.h"
#include "Ivra.Common/UI/ItemViewModelBase.h"

namespace Ivra::CatalogPlugin {

/// A catalogue on the board: its filters, whose choices are kept in the instance's data, and what they find.
class CatalogViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  IVRA_READONLY_PROPERTY(bool, IsLoading, isLoading, true)
  Q_PROPERTY(QString name READ name CONSTANT)
  Q_PROPERTY(bool hasFilters READ hasFilters CONSTANT)
  /// Those that people see. The members of a combined filter stand for it.
  IVRA_LIST(filtersFlatten)
  IVRA_READONLY_PROPERTY(bool, HasSelection, hasSelection, false)
  IVRA_COMMAND(ResetAllFiltersCommand, resetAllFiltersCommand)
  IVRA_READONLY_PROPERTY(Ivra::CatalogPlugin::CatalogResultsViewModel*, Results, results)

 public:
  /// Tells the board that somebody types or moves something here.
  Q_INVOKABLE void KeepAlive();

 private:
  using ViewModels = CompositeFilterViewModel::List;

  void OnInitialize() override;
  void OnCleanup() override;
  Task<> initializeAsync(std::stop_token run);

  QString name() const { return Instance().Item()->Name(); }
  bool hasFilters() const;

  ViewModels createFilters(const FilterList& filters);
  std::shared_ptr<FilterViewModelBase> createFilter(const std::shared_ptr<FilterBase>& filter);
  void onFilterChanged(FilterBase& filter);
  void resetAllFilters();
  void updateHasSelection();

  /// What to do with the choice of a member whose values have changed.
  using Choose = std::function<void(FilterBase&)>;
  /// Offers the members after `changed` what is left for them; all but the first without it.
  void refreshCombined(const FilterBase* changed, const Choose& choose);
  FilterList hiddenFilters() const;

  std::shared_ptr<const Catalog> _catalog;
  FilterList _filters;
  std::vector<std::shared_ptr<CombinedFilters>> _combined;
  ViewModels _viewModels;  // Of `_filters`.
  ViewModelList<FilterViewModelBase> _filtersFlatten;
  LatestRun _initializing;
};

}  // namespace Ivra::CatalogPlugin
