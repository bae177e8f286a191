#pragma once
#include "Ivra.CatalogPlugin/Data/ItemProduct.h"

namespace Ivra::CatalogPlugin {

/// Some products of a catalogue, which has to outlive them.
using ProductList = std::vector<const ItemProduct*>;

/// All products, and the columns by which they can be searched. Any thread may read it.
class Catalog {
 public:
  Catalog(std::vector<ItemProduct> products, std::vector<FilterDescription> descriptions);
  Catalog(const Catalog&) = delete;

  const std::vector<ItemProduct>& Products() const { return _products; }
  const std::vector<FilterDescription>& FilterDescriptions() const { return _descriptions; }
  /// Null where no product has that item.
  const ItemProduct* TryFindItemProduct(const QString& itemId) const;

 private:
  std::vector<ItemProduct> _products;
  std::vector<FilterDescription> _descriptions;
};

/// The order of the results: by a value, and behind those that have it by name.
class ItemProductComparer {
 public:
  explicit ItemProductComparer(const SortingDescription& description);

  const QString& Key() const { return _key; }
  ComparisonMode Mode;

  /// Below, at or above zero.
  int operator()(const ItemProduct* a, const ItemProduct* b) const;

 private:
  QString _key;
};

}  // namespace Ivra::CatalogPlugin
