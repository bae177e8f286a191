#include "Ivra.CatalogPlugin/Data/Catalog.h"

#include "Ivra.Framework/Core/Text/Culture.h"

namespace Ivra::CatalogPlugin {
namespace {

void linkParents(std::vector<ItemProduct>& products, const ItemProduct* parent) {
  for (ItemProduct& product : products) {
    product.Parent = parent;
    linkParents(product.Children, &product);
  }
}

}  // namespace

Catalog::Catalog(std::vector<ItemProduct> products, std::vector<FilterDescription> descriptions)
    : _products(std::move(products)), _descriptions(std::move(descriptions)) {
  linkParents(_products, nullptr);
}

const ItemProduct* Catalog::TryFindItemProduct(const QString& itemId) const {
  for (const ItemProduct& product : _products)
    if (const ItemProduct* found = CatalogPlugin::TryFindItemProduct(product, itemId)) return found;
  return nullptr;
}

ItemProductComparer::ItemProductComparer(const SortingDescription& description)
    : Mode(TryFromJson<ComparisonMode>(description.Mode).value_or(ComparisonMode::Ascending)),
      _key(description.SortKey) {}

int ItemProductComparer::operator()(const ItemProduct* a, const ItemProduct* b) const {
  const PropertyValue* first = a->GetProperty(_key);
  const PropertyValue* second = b->GetProperty(_key);
  if (!first && !second) return Framework::CompareForUser(a->Name(), b->Name());
  if (!first || !second) return first ? -1 : 1;
  const int order = Compare(first->Value, second->Value);
  const bool isAlike = first->Value.index() == second->Value.index();  // Else "on request" came first among prices.
  return isAlike && Mode == ComparisonMode::Descending ? -order : order;
}

}  // namespace Ivra::CatalogPlugin
