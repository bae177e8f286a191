#pragma once
#include "Ivra.CatalogPlugin/Filters/FilterBase.h"

namespace Ivra::CatalogPlugin {

/// Several filters in one: a product has to pass all of them.
class CompositeFilter : public FilterBase {
 public:
  CompositeFilter(FilterDescription description, FilterList filters)
      : FilterBase(std::move(description)), _filters(std::move(filters)) {}

  const FilterList& Filters() const { return _filters; }

  void Populate(const ProductList& products) override;
  bool IsEmpty() const override;
  FilterMatch Match(const ItemProduct& product) const override;
  void Clear() override;
  void RestoreDefaultValues() override;
  void Load(const MetadataContainer& data) override;
  void Save(MetadataContainer& data) const override;

 private:
  FilterList _filters;
};

/// Filters that people open together.
class GroupedFilters final : public CompositeFilter {
 public:
  using CompositeFilter::CompositeFilter;
  std::shared_ptr<FilterBase> Clone() const override {
    return std::make_shared<GroupedFilters>(Description(), CloneAll(Filters()));
  }
};

/// Filters of which each offers only what the choices before it leave.
class CombinedFilters final : public CompositeFilter {
 public:
  using CompositeFilter::CompositeFilter;
  std::shared_ptr<FilterBase> Clone() const override {
    return std::make_shared<CombinedFilters>(Description(), CloneAll(Filters()));
  }

  /// What a member may choose from: the products that all members before it let pass, and all of `always`.
  ProductList ProductsFor(const FilterBase& member, const Catalog& catalog, const FilterList& always) const;
};

}  // namespace Ivra::CatalogPlugin
