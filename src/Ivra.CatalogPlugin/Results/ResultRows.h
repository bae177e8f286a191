#pragma once
#include "Ivra.CatalogPlugin/Data/Catalog.h"
#include "Ivra.CatalogPlugin/Results/CatalogItemLinkViewModel.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"

namespace Ivra::CatalogPlugin {

/// The tiles of the results. Of a few results those that stay keep their tiles, so that nothing flickers; of many, each
/// is made when it comes into view.
class ResultRows final : public Ivra::Framework::UI::ReadOnlyViewModelList<CatalogItemLinkViewModel> {
 public:
  using Make = std::function<Pointer(const ItemProduct&)>;

  explicit ResultRows(Make make) : _make(std::move(make)) {}

  const ProductList& Products() const { return _products; }
  void Show(ProductList products);
  /// The filters have changed, and with them what the rows say.
  void Update();
  void Move(int, int) override {}

 private:
  bool canKeepRows(const ProductList& products) const;
  Pointer make(const ItemProduct& product);

  const Make _make;
  ProductList _products;
  std::vector<std::weak_ptr<CatalogItemLinkViewModel>> _made;
};

}  // namespace Ivra::CatalogPlugin
