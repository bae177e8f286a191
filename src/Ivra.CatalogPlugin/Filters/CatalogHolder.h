#pragma once
#include "Ivra.CatalogPlugin/Filters/FilterBase.h"

// How a catalogue is searched. Only `CreateFilter` has to run at home.
namespace Ivra::CatalogPlugin {

/// The filter that a column's type asks for, still without values. Null for a column that has none, such as a
/// coordinate. Those that can't be made are logged.
std::shared_ptr<FilterBase> CreateFilter(const FilterDescription& description);
FilterList CreateFilters(const std::vector<FilterDescription>& descriptions);

/// The products in the order in which their results stand; without a comparer as they came.
ProductList SortProducts(ProductList products, const std::optional<ItemProductComparer>& comparer);
ProductList PointersTo(const std::vector<ItemProduct>& products);

/// Tells which products pass all of some filters. Where one accepts only what lies below a product, one and the same
/// child has to pass them all.
class ProductSearch {
 public:
  explicit ProductSearch(FilterList filters);

  bool Accepts(const ItemProduct& product) const;
  ProductList FindIn(const ProductList& products) const;

 private:
  FilterList _filters;
  FilterList _members;  // The same, with the members of each group in its place.
};

}  // namespace Ivra::CatalogPlugin
