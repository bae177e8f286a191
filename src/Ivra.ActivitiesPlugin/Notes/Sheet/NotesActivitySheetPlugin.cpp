#include "Ivra.ActivitiesPlugin/Notes/Sheet/NotesActivitySheetPlugin.h"

#include "Ivra.ActivitiesPlugin/Notes/Sheet/NotesActivitySheetViewModel.h"
#include "Ivra.Core/Items/Item.h"

namespace Ivra::ActivitiesPlugin {

void NotesActivitySheetPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "NotesActivitySheet";
  kind.Icon = "M2 5H22V19H2Z M4 7V17H20V7Z M6 9H10V13H6Z M12 9H16V13H12Z";
  kind.SetExtension<NotesActivitySheetExtension, NotesActivitySheetViewModel>(
      "qrc:/Ivra/ActivitiesPlugin/Notes/Sheet/NotesActivitySheetView.qml");
}

Task<> NotesActivitySheetPlugin::ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                                                     std::shared_ptr<IExportHelper> helper) {
  co_await helper->DefaultExportAsync(instance, data);
}

void NotesActivitySheetExtension::Setup(Item& item) {
  item.SetName("NotesActivityBlanksheet");
  item.InitialAspectRatio = 1.5;
  item.CanAnnotate = true;
  item.NoButtonChrome = true;
  item.CanExportAsFile = true;
  item.CanHostTapedItems = true;
}

}  // namespace Ivra::ActivitiesPlugin
