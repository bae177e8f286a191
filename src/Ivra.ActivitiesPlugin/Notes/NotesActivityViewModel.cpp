#include "Ivra.ActivitiesPlugin/Notes/NotesActivityViewModel.h"

namespace Ivra::ActivitiesPlugin {

void NotesActivityViewModel::OnInitialize() {
  _activity = Attach<NotesActivity>();
  if (!_activity) return;
  if (Instance().Data().HasValue(ActivityDataKeys::Data))
    _activity->Initialize(Instance().Data().GetValue<NotesActivityData>(ActivityDataKeys::Data));
  for (const auto& user : _activity->Users())
    if (!_activity->NotesOf(*user).empty()) count(user);
  Listening += _activity->NoteAdded.Subscribe([this](const NotesActivity::User& author) {
    count(author);
    SaveSoon();
  });
  Follow();
}

void NotesActivityViewModel::count(const NotesActivity::User& author) {
  std::shared_ptr<NoteViewModel>& tile = _authors[author->Id()];
  if (tile) return tile->Count();
  tile = MakeShared<NoteViewModel>(author, _activity, SharedInstance());
  _notes.Add(tile);
}

Json NotesActivityViewModel::Results() const {
  const NotesActivityData data = _activity->ToData();
  return data.Notes.empty() ? Json() : ToJson(data);
}

}  // namespace Ivra::ActivitiesPlugin
