#pragma once
#include "Ivra.CatalogPlugin/FilterPane/FilterViewModelBase.h"
#include "Ivra.CatalogPlugin/Filters/CompositeFilters.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"

namespace Ivra::CatalogPlugin {

/// Several filters in one entry.
class CompositeFilterViewModel : public Ivra::CatalogPlugin::FilterViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  IVRA_LIST(filters)

 public:
  using List = std::vector<std::shared_ptr<FilterViewModelBase>>;

  /// `members` show the filter's own. Hidden ones have none.
  CompositeFilterViewModel(std::shared_ptr<CompositeFilter> filter, Applied apply, const List& members);

  List Members() const { return _filters.Snapshot(); }
  void Reset() override;
  void Refresh() override;
  void Cleanup() override;

 protected:
  QStringList Details() const override;

 private:
  ViewModelList<FilterViewModelBase> _filters;
  Subscriptions _summaries;
};

class GroupedFiltersViewModel final : public Ivra::CatalogPlugin::CompositeFilterViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")

 public:
  using CompositeFilterViewModel::CompositeFilterViewModel;

 private:
  QStringList Details() const override;
  QString Separator() const override { return " | "; }
};

class CombinedFiltersViewModel final : public Ivra::CatalogPlugin::CompositeFilterViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")

 public:
  using CompositeFilterViewModel::CompositeFilterViewModel;

 private:
  QString Separator() const override { return " > "; }
};

}  // namespace Ivra::CatalogPlugin
