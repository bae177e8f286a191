#include "Ivra.CatalogPlugin/FilterPane/RegionFilterViewModel.h"

#include "Ivra.Framework/Services/Analytics/UIAction.h"

namespace Ivra::CatalogPlugin {

QVariantList RegionFilterViewModel::regions() const {
  QVariantList areas;
  for (const Region& each : region().Regions())
    areas.append(QVariant::fromValue(RegionArea{.Name = each.Name, .Outline = {.Path = each.Outline}}));
  return areas;
}

QString RegionFilterViewModel::SelectedRegion() const {
  return region().Selection().isEmpty() ? QString() : std::get<QString>(region().Selection().first());
}

QStringList RegionFilterViewModel::Details() const {
  return SelectedRegion().isEmpty() ? QStringList() : QStringList(SelectedRegion());
}

void RegionFilterViewModel::ToggleRegion(const QString& name) {
  const bool isAdded = region().Select(name);
  if (!isAdded) region().Deselect(name);
  ClassLogger().UIAction(isAdded ? "Catalog.RegionFilter.Add" : "Catalog.RegionFilter.Remove");
  ApplyFilter();
}

void RegionFilterViewModel::Refresh() {
  RaisePropertyChanged(&RegionFilterViewModel::selectedRegionChanged);
  FilterViewModelBase::Refresh();
}

}  // namespace Ivra::CatalogPlugin
