#include "Ivra.ActivitiesPlugin/Notes/Note/NotesActivityNotePlugin.h"

#include "Ivra.ActivitiesPlugin/Notes/Note/NotesActivityNoteViewModel.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"

namespace Ivra::ActivitiesPlugin {

void NotesActivityNotePlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "NotesActivityNote";
  kind.Icon = "M4 4H20V14L14 20H4Z M6 6V18H12V12H18V6Z";
  kind.SetExtension<NotesActivityNoteExtension, NotesActivityNoteViewModel>(
      "qrc:/Ivra/ActivitiesPlugin/Notes/Note/NotesActivityNoteView.qml");
}

Task<> NotesActivityNotePlugin::ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                                                    std::shared_ptr<IExportHelper> helper) {
  co_await helper->DefaultExportAsync(instance, data, QSize(PictureSize(), PictureSize()));
}

void NotesActivityNoteExtension::Setup(Item& item) {
  item.SetName("NotesActivityNote");
  item.DesiredSize = QSizeF(240, 240);
  item.CanAnnotate = true;
  item.NoButtonChrome = true;
  item.CanExportAsFile = true;
  item.SetCanStick(true);
  item.CanBePinned = false;
  item.CanBeTaped = false;
  item.IgnorableDataKeys = {ItemDataKeys::NoteColor};
}

}  // namespace Ivra::ActivitiesPlugin
