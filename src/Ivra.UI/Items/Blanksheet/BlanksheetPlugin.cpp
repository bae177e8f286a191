/*
 * Registers blank sheets as an item kind and gives their items the flags and the aspect ratio of a
 * sheet. The ratio comes from the style, which is found by the item's id unless a derived
 * extension overrides it. Export later reads the ratio back from the item.
 */
#include "Ivra.UI/Items/Blanksheet/BlanksheetPlugin.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.UI/Items/Blanksheet/BlanksheetViewModel.h"

namespace Ivra::UI::Items {

void BlanksheetExtension::Setup(Item& item) {
  item.SetName("Blanksheet");
  SetUpSheet(item);
}

void BlanksheetExtension::SetUpSheet(Item& item) const {
  // Style is virtual, so a text file's sheet gets 2:3 here whatever its id is.
  item.InitialAspectRatio = Style().AspectRatio;
  item.NoButtonChrome = true;
  item.CanAnnotate = true;
  item.CanExportAsFile = true;
  item.CanHostTapedItems = true;
  item.IsRemotelyControllable = true;
}

const BlanksheetStyle& BlanksheetExtension::Style() const {
  const bool isVertical = GetItem().Id() == QLatin1String(BlanksheetPlugin::Vertical.ExtensionId);
  return isVertical ? BlanksheetPlugin::Vertical : BlanksheetPlugin::Horizontal;
}

void BlanksheetPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "Blanksheet";
  kind.SetExtension<BlanksheetExtension, BlanksheetViewModel>(View);
}

double BlanksheetPlugin::GetInstanceAspectRatio(const InstancePage& page) const {
  // Taken from the item, as the plugin itself has no single style: one kind serves both formats.
  return page.Instance->Item()->InitialAspectRatio;
}

Task<> BlanksheetPlugin::ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                                             std::shared_ptr<IExportHelper> helper) {
  co_await helper->DefaultExportAsync(instance, data);
}

}  // namespace Ivra::UI::Items
