#include "Ivra.ActivitiesPlugin/Notes/Note/NotesActivityNoteViewModel.h"

#include "Ivra.ActivitiesPlugin/Notes/Note/NotesActivityNotePlugin.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"

namespace Ivra::ActivitiesPlugin {

void NotesActivityNoteViewModel::OnInitialize() {
  StickyNoteViewModel::OnInitialize();
  SetUser(Instance().Data().GetValue(NotesActivityNoteExtension::UserKey, ""));
  const auto shade = [this] { SetWatermarkColor(Shade(StickedColor())); };
  OnDataChanged(ItemDataKeys::NoteColor, shade);
  shade();
}

}  // namespace Ivra::ActivitiesPlugin
