#include "Ivra.CatalogPlugin/FilterPane/CompositeFilterViewModels.h"

#include "Ivra.Framework/Services/Res.h"

namespace Ivra::CatalogPlugin {

CompositeFilterViewModel::CompositeFilterViewModel(std::shared_ptr<CompositeFilter> filter, Applied apply,
                                                   const List& members)
    : FilterViewModelBase(std::move(filter), std::move(apply)) {
  _filters.Reset(members);
  for (const auto& member : members)
    _summaries += member->RegisterPropertyChanged(&FilterViewModelBase::selectionSummaryChanged,
                                                  [this] { FilterViewModelBase::Refresh(); });
}

void CompositeFilterViewModel::Reset() {
  for (const auto& member : Members()) member->Reset();
}

void CompositeFilterViewModel::Refresh() {
  for (const auto& member : Members()) member->Refresh();
}

void CompositeFilterViewModel::Cleanup() {
  for (const auto& member : Members()) member->Cleanup();
}

QStringList CompositeFilterViewModel::Details() const {
  QStringList summaries;
  for (const auto& member : Members())
    if (const QString summary = member->SelectionSummary(); !summary.trimmed().isEmpty()) summaries.append(summary);
  return summaries;
}

QStringList GroupedFiltersViewModel::Details() const {
  constexpr int most = 3;
  const QStringList summaries = CompositeFilterViewModel::Details();
  return summaries.size() > most ? QStringList(Res::Get("Catalog.CustomFilters")) : summaries;
}

}  // namespace Ivra::CatalogPlugin
