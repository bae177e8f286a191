#include "Ivra.CatalogPlugin/Data/ItemProduct.h"

#include <algorithm>

namespace Ivra::CatalogPlugin {

bool ChildrenExist(const ItemProduct& product) {
  return std::ranges::all_of(product.Children, [](const ItemProduct& child) { return static_cast<bool>(child.Item); });
}

const ItemProduct* TryFindItemProduct(const ItemProduct& product, const QString& itemId) {
  if (product.Item && product.Item.Id == itemId) return &product;
  if (!ChildrenExist(product)) return nullptr;
  for (const ItemProduct& child : product.Children)
    if (const ItemProduct* found = TryFindItemProduct(child, itemId)) return found;
  return nullptr;
}

}  // namespace Ivra::CatalogPlugin
