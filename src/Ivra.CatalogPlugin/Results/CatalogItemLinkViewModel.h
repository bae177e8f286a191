#pragma once
#include <QQuickItem>

#include "Ivra.CatalogPlugin/Data/ItemProduct.h"
#include "Ivra.Common/UI/ItemLinkViewModel.h"
#include "Ivra.Framework/UI/HostedView.h"
#include "Ivra.Sdk/Project/ItemInstanceShowSource.h"

namespace Ivra::CatalogPlugin {

class CatalogResultsViewModel;

/// A product's tile among the results, or its row in the list that a pin of the map opens.
class CatalogItemLinkViewModel final : public Ivra::Common::ItemLinkViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  /// The tile for its `ItemProductDisplay`.
  Q_PROPERTY(Ivra::Framework::UI::HostedView tile READ tile CONSTANT)
  IVRA_READONLY_PROPERTY(QString, Subtitle2, subtitle2)
  IVRA_READONLY_PROPERTY(QString, BannerText, bannerText)
  IVRA_READONLY_PROPERTY(QColor, BannerColor, bannerColor)
  /// It leads to the products below it.
  IVRA_READONLY_PROPERTY(bool, HasChildren, hasChildren, false)
  /// How many of those are found: "3 flats of 8".
  IVRA_READONLY_PROPERTY(QString, ItemCountText, itemCountText)

 public:
  /// `owner` outlives it, unless a picture is still being made.
  CatalogItemLinkViewModel(CatalogResultsViewModel& owner, std::shared_ptr<const ItemProduct> product);

  const ItemProduct& Product() const { return *_product; }

  /// For a tile that comes into view: fetches its picture.
  Q_INVOKABLE void Load();
  /// Goes down to what lies below the product, or opens its item out of that element of the view.
  Q_INVOKABLE void Show(QQuickItem* from);
  /// Opens the product's own item in any case.
  Q_INVOKABLE void ShowParent(QQuickItem* from);

  /// The filters have changed.
  void Update();

 private:
  void Present(const Core::Item& item) override;

  Ivra::Framework::UI::HostedView tile();

  CatalogResultsViewModel& _owner;
  const std::shared_ptr<const ItemProduct> _product;
  bool _isLoaded = false;
};

}  // namespace Ivra::CatalogPlugin
