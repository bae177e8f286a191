#include "Ivra.CatalogPlugin/Filters/CompositeFilters.h"

namespace Ivra::CatalogPlugin {

void CompositeFilter::Populate(const ProductList& products) {
  for (const auto& filter : _filters) filter->Populate(products);
}

bool CompositeFilter::IsEmpty() const { return std::ranges::all_of(_filters, &FilterBase::IsEmpty); }

FilterMatch CompositeFilter::Match(const ItemProduct& product) const {
  const auto accepts = [&](const auto& filter) { return filter->Accepts(product); };
  return std::ranges::all_of(_filters, accepts) ? FilterMatch::Yes : FilterMatch::No;
}

void CompositeFilter::Clear() {
  for (const auto& filter : _filters) filter->Clear();
}

void CompositeFilter::RestoreDefaultValues() {
  for (const auto& filter : _filters) filter->RestoreDefaultValues();
}

void CompositeFilter::Load(const MetadataContainer& data) {
  for (const auto& filter : _filters) filter->Load(data);
}

void CompositeFilter::Save(MetadataContainer& data) const {
  for (const auto& filter : _filters) filter->Save(data);
}

ProductList CombinedFilters::ProductsFor(const FilterBase& member, const Catalog& catalog,
                                         const FilterList& always) const {
  ProductList found;
  const auto end = std::ranges::find(Filters(), &member, [](const auto& filter) { return filter.get(); });
  for (const ItemProduct& product : catalog.Products()) {
    const auto accepts = [&](const auto& filter) { return filter->Accepts(product); };
    if (std::all_of(Filters().begin(), end, accepts) && std::ranges::all_of(always, accepts)) found.push_back(&product);
  }
  return found;
}

}  // namespace Ivra::CatalogPlugin
