#include "Ivra.BasePlugin/ProductSheet/ProductSheetViewModel.h"

#include <cmath>

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"

namespace Ivra::BasePlugin {

void ProductSheetItemLink::Present(const Item& item) {
  DocumentTileViewModel::Present(item);
  SetTheme(_theme);
  const auto sheet = item.Extension<ProductSheetExtension>();
  if (!sheet) return;
  SetName(sheet->Sheet().TitleFor(item));
  SetSubname(sheet->Sheet().SubtitleFor(item));
}

QColor ProductSheetInfoViewModel::Color() const { return ColorHelper::Parse(_info.Color).value_or(Qt::white); }

void ProductSheetViewModel::OnInitialize() {
  const Item& item = *Instance().Item();
  _extension = item.Extension<ProductSheetExtension>();
  OnDataChanged("productsheet", [this] { showSheet(); });
  showSheet();

  Item::List links = item.VisibleContent();
  for (const ProductSheetItemLinkConfig& link : _extension->Config().ItemLinks)
    if (const auto found = item.TryFindRelativeItem(link.RelativePath, true)) links.push_back(found);
  for (const auto& link : links) _items.Add(MakeShared<ProductSheetItemLink>(link, Theme()));
  Safe::Forget("Initialize", loadTilesAsync(links));
}

void ProductSheetViewModel::showSheet() {
  const ProductSheet sheet = _extension->SheetOf(*Instance().Instance());
  SetName(sheet.TitleFor(*Instance().Item()));
  SetSubname(sheet.SubtitleFor(*Instance().Item()));
  std::vector<std::shared_ptr<ProductSheetInfoViewModel>> rows;
  for (const ProductSheetInfo& info : sheet.Infos) rows.push_back(MakeShared<ProductSheetInfoViewModel>(info));
  _infos.Reset(rows);

  if (Instance().RenderOnly()) return;
  IItemInstance& instance = *Instance().Instance();
  if (!sheet.Name.isEmpty() && instance.Name() != sheet.Name) instance.SetName(sheet.Name);
  if (!sheet.Subname.isEmpty() && instance.Subname() != sheet.Subname) instance.SetSubname(sheet.Subname);
}

Task<> ProductSheetViewModel::loadTilesAsync(Item::List links) {
  const auto self = SharedFrom(this);
  std::vector<Task<>> loading;
  for (int index = 0; index < std::ssize(links); ++index) loading.push_back(_items[index]->ShowAsync(links[index]));
  const std::exception_ptr failure = co_await FailureOf(WhenAll(std::move(loading)));  // It leaves a tile bare.
  SetIsInitialized(true);
  if (failure) std::rethrow_exception(failure);
}

int ProductSheetViewModel::MaxElementsPerColumn() const {
  if (Instance().Item()->VisibleContent().empty()) return 1;
  return static_cast<int>(std::ceil(std::sqrt(_items.Count()) * 1.15));
}

double ProductSheetViewModel::MaxWidth() const { return std::max(400, MaxElementsPerColumn() * 150) + 10; }

void ProductSheetViewModel::KeepOutOfPictures(QQuickItem* row, QQuickItem* details) {
  for (QQuickItem* part : {row, details}) Instance().SetVisualBehavior(part, VisualBehavior::HideOnRender);
}

}  // namespace Ivra::BasePlugin
