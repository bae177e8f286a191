#include "Ivra.BasePlugin/ProductSheet/ProductSheetPlugin.h"

#include "Ivra.BasePlugin/Common/Additions.h"
#include "Ivra.BasePlugin/ProductSheet/ProductSheetExtension.h"
#include "Ivra.BasePlugin/ProductSheet/ProductSheetViewModel.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"

namespace Ivra::BasePlugin {

void ProductSheetPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "ProductSheet";
  kind.Icon = Glyphs::ProductSheet;
  kind.SetExtension<ProductSheetExtension, ProductSheetViewModel>(
      "qrc:/Ivra/BasePlugin/ProductSheet/ProductSheetView.qml");
  kind.AddIdentifier(ResourceStoreType::Directory, {"productsheet"});
  kind.NumbersChildren = true;
}

Item::List ProductSheetPlugin::GetExportableItems(const IItemInstance& instance) const {
  const Item& item = *instance.Item();
  if (!item.Extension<ProductSheetExtension>()) return {};
  Item::List items = item.Content().Snapshot();
  std::erase_if(items, [](const auto& each) { return !each->CanExport(); });
  return items;
}

Task<> ProductSheetPlugin::ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                                               std::shared_ptr<IExportHelper>) {
  const auto item = instance->Item();
  co_await item->EnsurePreparedAsync({.CancellationToken = data.Progress.CancellationToken});
  const auto extension = item->Extension<ProductSheetExtension>();
  if (!extension) throw InvalidOperationException(item->ErrorDescription());
  TellWhatStays(data, *instance, InkLeaves::Yes);
  const ProductSheet sheet = extension->SheetOf(*instance);
  co_await Resolve<IProductSheetExporter>()->ExportProductsheetAsync(sheet.TitleFor(*item), sheet.SubtitleFor(*item),
                                                                     sheet.Infos, data);
}

}  // namespace Ivra::BasePlugin
