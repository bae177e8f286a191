#include "Ivra.CatalogPlugin/Filters/FilterBase.h"

namespace Ivra::CatalogPlugin {

FilterList CloneAll(const FilterList& filters) {
  FilterList clones;
  for (const auto& filter : filters) clones.push_back(filter->Clone());
  return clones;
}

ColumnFilter::ColumnFilter(FilterDescription description)
    : FilterBase(std::move(description)),
      _valueKey(Description().ValueKey()),
      _isOfProduct(!_valueKey.isEmpty() && _valueKey == Description().RelativeKey) {}

void ColumnFilter::Populate(const ProductList& products) {
  Reset();
  _isEmpty = true;
  const auto add = [this](const ItemProduct& product) {
    if (const PropertyValue* value = product.GetProperty(_valueKey); value && OnValueAdded(*value)) _isEmpty = false;
  };
  for (const ItemProduct* product : products)
    if (_isOfProduct)
      add(*product);
    else
      for (const ItemProduct& child : product->Children) add(child);
  Sort();
}

FilterMatch ColumnFilter::Match(const ItemProduct& product) const {
  if (!HasSelection()) return FilterMatch::Yes;
  const auto is = [](bool isMatch) { return isMatch ? FilterMatch::Yes : FilterMatch::No; };
  if (const PropertyValue* value = product.GetProperty(_valueKey)) return is(AcceptsValue(value->Value));

  const auto has = [this](const ItemProduct& each) { return each.GetProperty(_valueKey) != nullptr; };
  if (std::ranges::any_of(product.Children, has)) {
    const auto accepts = [this](const ItemProduct& child) { return Accepts(child); };
    return std::ranges::any_of(product.Children, accepts) ? FilterMatch::InChildren : FilterMatch::No;
  }
  return is(product.Parent && has(*product.Parent));  // The parent's own match decides.
}

}  // namespace Ivra::CatalogPlugin
