#include "Ivra.CatalogPlugin/Results/CatalogItemLinkViewModel.h"

#include "Ivra.CatalogPlugin/Results/CatalogResultsViewModel.h"
#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Text/Interpolate.h"

namespace Ivra::CatalogPlugin {
namespace {

/// Where the project or the universe has a value of the product: "homes.A.state", or with a second place to look in,
/// "homes.A.state?flats-A.state".
QString makeValuePath(const ItemProduct& product, const QString& key) {
  if (product.ValuePath.isEmpty()) return {};
  const QString path = product.ValuePath + '.' + key;
  if (product.Config->AltValueKey.isEmpty()) return path;
  const QString parent = product.Parent ? product.Parent->Key : QString();
  const QString other = Framework::Interpolate(QString(product.Config->AltValueKey).replace("[parent]", parent),
                                               [&](const QString& name) -> std::optional<QString> {
                                                 if (name.compare(u"id", Qt::CaseInsensitive) == 0) return product.Key;
                                                 if (name.compare(u"parent.id", Qt::CaseInsensitive) == 0)
                                                   return parent;
                                                 return std::nullopt;
                                               });
  return path + '?' + other + '.' + key;
}

}  // namespace

CatalogItemLinkViewModel::CatalogItemLinkViewModel(CatalogResultsViewModel& owner,
                                                   std::shared_ptr<const ItemProduct> product)
    : _owner(owner), _product(std::move(product)) {
  SetName(Product().Name());
  SetSubname(Product().Subtitle);
  SetSubtitle2(Product().Subtitle2);
  SetHasChildren(!Product().Children.empty());
  if (Product().Config && !Product().Config->BannerKey.isEmpty())
    SetBannerText(owner.FindText(makeValuePath(Product(), Product().Config->BannerKey)));
  if (const auto item = owner.ItemOf(Product())) Present(*item);
  Update();
}

Framework::UI::HostedView CatalogItemLinkViewModel::tile() {
  const bool isSplit = HasChildren() && !_owner.Config().ItemCountFormat.isEmpty();
  const QString display = NameOf(isSplit ? ItemProductDisplay::SplitParent : _product->Display());
  return {"qrc:/Ivra/CatalogPlugin/Results/Tiles/" + display + "Tile.qml", shared_from_this()};
}

void CatalogItemLinkViewModel::Present(const Item& item) {
  ItemLinkViewModel::Present(item);
  SetName(_product->Name());
  SetSubname(_product->Subtitle);
  if (HasChildren()) SetHasExtensionIcon(false);  // It is a building to people, and no folder.
  SetBannerColor(_product->BannerColor.isValid() ? _product->BannerColor : Theme().BaseColor);
}

void CatalogItemLinkViewModel::Load() {
  const auto item = _owner.ItemOf(*_product);
  if (!item || std::exchange(_isLoaded, true)) return;
  _owner.SetPendingPictures(_owner.PendingPictures() + 1);
  Safe::Check([self = SharedFrom(this), item] { return self->ShowAsync(item); }, "initPreview")
      .Finally([owner = WeakFrom(&_owner)] {
        if (const auto alive = owner.lock()) alive->SetPendingPictures(alive->PendingPictures() - 1);
      })
      .RunAndForget();
}

void CatalogItemLinkViewModel::Update() {
  if (HasChildren()) SetItemCountText(_owner.CountChildren(*_product));
}

void CatalogItemLinkViewModel::Show(QQuickItem* from) {
  const auto source = Common::ItemViewModelBase::ShowSourceOf(from);
  if (HasChildren() && _product->Item)
    _owner.Reload(_product.get(), source);
  else
    _owner.ShowItem(*_product, source);
}

void CatalogItemLinkViewModel::ShowParent(QQuickItem* from) {
  _owner.ShowItem(*_product, Common::ItemViewModelBase::ShowSourceOf(from));
}

}  // namespace Ivra::CatalogPlugin
