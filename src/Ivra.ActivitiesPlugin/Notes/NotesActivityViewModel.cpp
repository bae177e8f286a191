#include "Ivra.ActivitiesPlugin/Notes/NotesActivityViewModel.h"

namespace Ivra::ActivitiesPlugin {

void NotesActivityViewModel::OnInitialize() {
  _activity = Attach<NotesActivity>();
  if (!_activity) return;
  if (Instance().Data().HasValue(ActivityDataKeys::Data))
    _activity->Initialize(Instance().Data().GetValue<NotesActivityData>(ActivityDataKeys::Data));
  for (const auto& author : _activity->Users()) count(author);
  Listening += _activity->NotesChanged.Subscribe([this](const NotesActivity::User& author) {
    count(author);
    SaveSoon();
  });
  Follow();
}

void NotesActivityViewModel::count(const NotesActivity::User& author) {
  std::shared_ptr<NoteViewModel>& tile = _authors[author->Id()];
  if (_activity->NotesOf(*author).empty()) {
    _notes.Remove(std::exchange(tile, {}).get());
  } else if (tile) {
    tile->Count();
  } else {
    tile = MakeShared<NoteViewModel>(author, _activity, SharedInstance());
    _notes.Add(tile);
  }
}

Json NotesActivityViewModel::Results() const {
  const NotesActivityData data = _activity->ToData();
  return data.Notes.empty() ? Json() : ToJson(data);
}

}  // namespace Ivra::ActivitiesPlugin
