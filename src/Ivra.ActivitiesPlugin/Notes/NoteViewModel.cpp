#include "Ivra.ActivitiesPlugin/Notes/NoteViewModel.h"

#include "Ivra.ActivitiesPlugin/Common/ShownName.h"
#include "Ivra.ActivitiesPlugin/Notes/Note/NotesActivityNotePlugin.h"
#include "Ivra.ActivitiesPlugin/Notes/NotesLayout.h"
#include "Ivra.ActivitiesPlugin/Notes/Sheet/NotesActivitySheetPlugin.h"
#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"
#include "Ivra.Framework/Core/Ioc.h"

namespace Ivra::ActivitiesPlugin {

NoteViewModel::NoteViewModel(NotesActivity::User user, std::shared_ptr<NotesActivity> activity,
                             std::weak_ptr<IWorkspaceItemInstance> wall)
    : _user(std::move(user)), _activity(std::move(activity)), _wall(std::move(wall)) {
  SetUserName(ShownNameOf(*_user));
  SetShortName(_user->ShortName());
  SetColor(_user->Theme().BaseColor);
  Count();
}

RelayCommand* NoteViewModel::CreateNotesActivitySheetCommand() {
  const auto layOut = [this](QQuickItem* button) -> Task<> {
    const auto self = SharedFrom(this);
    const auto wall = _wall.lock();
    const auto project = wall ? wall->Project() : nullptr;
    if (!project) co_return;
    const auto from = Common::ItemViewModelBase::ShowSourceOf(button);
    const auto sheet =
        project->CreateItemInstance(wall->GetOrCreatePluginItem<NotesActivitySheetExtension>("NotesActivitySheet"), {},
                                    {{ItemDataKeys::Text, UserName()}, {ItemDataKeys::GivenText, UserName()}});
    co_await createNotesAsync(project, sheet);
    const auto session = Resolve<ISessionService>();
    if (session->Project() == project) session->ShowItemInstance(sheet, from);
  };
  return GetCheckCommand<QQuickItem*>("Sheet.Show", layOut);
}

Task<> NoteViewModel::createNotesAsync(std::shared_ptr<IProject> project, std::shared_ptr<IItemInstance> sheet) {
  const std::vector<QString> notes = _activity->NotesOf(*_user);
  const auto wall = _wall.lock();
  if (notes.empty() || !wall) co_return;
  const auto item = wall->GetOrCreatePluginItem<NotesActivityNoteExtension>("NotesActivityNote");
  co_await item->EnsurePreparedAsync();

  const NotesLayout layout(notes.size(), _activity->Count());
  TimeSlice slice;
  for (size_t index = 0; index < notes.size(); ++index) {
    const QString text = NotesActivity::ShownTextOf(notes[index]);
    const JsonObject place{{"position", layout.PlaceOf(index).Serialize()}, {"zindex", 1}};
    project->CreateItemInstance(item, sheet->CurrentPage(),
                                {{ItemDataKeys::Text, text},
                                 {ItemDataKeys::GivenText, text},
                                 {ItemDataKeys::NoteColor, ColorHelper::ToHexa(Color(), /*withAlpha=*/false)},
                                 {"board", place},
                                 {NotesActivityNoteExtension::UserKey, UserName()},
                                 {NotesActivityNoteExtension::AuthorKey, _user->Id()},
                                 {NotesActivityNoteExtension::WallKey, wall->Id()}});
    co_await slice.GiveWayAsync();
  }
}

}  // namespace Ivra::ActivitiesPlugin
