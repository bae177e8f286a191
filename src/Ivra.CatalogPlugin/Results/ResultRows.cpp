/*
 * Turns a new list of products into changes of the rows. Short lists whose common products keep
 * their order are edited in place, and others are replaced as a whole. `_products` mirrors the
 * rows index by index, so both must change together.
 */
#include "Ivra.CatalogPlugin/Results/ResultRows.h"

#include "Ivra.Framework/Core/Collections/Sequences.h"

namespace Ivra::CatalogPlugin {
namespace {

constexpr size_t few = 100;

}  // namespace

/// Only where those that stay are in the same order.
bool ResultRows::canKeepRows(const ProductList& products) const {
  if (_products.size() > few || products.size() > few) return false;
  auto next = products.begin();
  for (const ItemProduct* old : _products) {
    const auto found = std::ranges::find(products, old);
    if (found == products.end()) continue;
    // From A, B, C to C, A: A is found at 1, B is gone, and C at 0 lies before 1, so the rows are
    // replaced.
    if (found < next) return false;
    next = found;
  }
  return true;
}

ResultRows::Pointer ResultRows::make(const ItemProduct& product) {
  const Pointer row = _make(product);
  // Held weakly, so that this list does not keep a discarded tile alive.
  _made.push_back(row);
  return row;
}

void ResultRows::Update() {
  // Expired entries go first, so that the lock below yields a row.
  std::erase_if(_made, [](const auto& row) { return row.expired(); });
  for (const auto& row : _made) row.lock()->Update();
}

void ResultRows::Show(ProductList products) {
  if (products == _products) return;
  if (!canKeepRows(products)) {
    _products = products;
    const int count = static_cast<int>(products.size());
    if (products.size() > few)
      return replaceAll(count, [this, products = std::move(products)](int index) { return make(*products[index]); });
    std::vector<Row> rows;
    for (const ItemProduct* product : products) rows.push_back(make(*product));
    return replaceAll(std::move(rows));
  }
  // Backwards, so that a removal does not shift the indices still to be visited.
  for (int i = Count() - 1; i >= 0; --i)
    if (!Contains(products, _products[i])) {
      removeAt(i);
      _products.erase(_products.begin() + i);
    }
  // The rows left are in the new order, so inserting at each mismatch completes the list: A, C
  // becomes A, B, C by one insertion at 1.
  for (size_t i = 0; i < products.size(); ++i)
    if (i >= _products.size() || _products[i] != products[i]) {
      insertAt(static_cast<int>(i), make(*products[i]));
      _products.insert(_products.begin() + i, products[i]);
    }
}

}  // namespace Ivra::CatalogPlugin
