#include "Ivra.ActivitiesPlugin/Notes/Note/NotesActivityNotePlugin.h"

#include "Ivra.ActivitiesPlugin/Common/ActivityViewModelBase.h"
#include "Ivra.ActivitiesPlugin/Notes/Note/NotesActivityNoteViewModel.h"
#include "Ivra.ActivitiesPlugin/Notes/NotesActivity.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Ioc.h"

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

/// Its wall forgets it too, also one that nobody sees just now.
void NotesActivityNoteExtension::OnDeleted(const IItemInstance& note) {
  const ItemInstances all = note.Project()->AllInstances();
  const auto wall = std::ranges::find(all, note.Data().GetValue(WallKey, ""), &IItemInstance::Id);
  if (wall == all.end()) return;
  MetadataContainer& data = (*wall)->Data();
  const auto session = Resolve<Sdk::IActivitiesService>()->Session();
  const auto activity = session->GetOrCreateActivity<NotesActivity>((*wall)->Id(), true, true);
  activity->Initialize(data.GetValue<NotesActivityData>(ActivityDataKeys::Data));
  activity->Remove(note.Data().GetValue(AuthorKey, ""), note.Data().GetValue(ItemDataKeys::GivenText, ""));
  data.Remove(ActivityDataKeys::Data);
  data.SetValue(ActivityDataKeys::Data, activity->ToData());
}

}  // namespace Ivra::ActivitiesPlugin
