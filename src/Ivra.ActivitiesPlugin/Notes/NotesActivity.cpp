#include "Ivra.ActivitiesPlugin/Notes/NotesActivity.h"

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"

namespace Ivra::ActivitiesPlugin {
namespace {

constexpr Logger logger{"NotesActivity"};

QString withoutLastLineFeeds(QString text) {
  while (text.endsWith(u'\n')) text.chop(1);
  return text;
}

}  // namespace

const std::vector<QString>& NotesActivity::NotesOf(const Sdk::IUser& user) const {
  static const std::vector<QString> none;
  const auto notes = _notes.find(user.Id());
  return notes == _notes.end() ? none : *notes;
}

void NotesActivity::MapEvents() {
  Session()->On<HubNote>("addNote", [this](const Sdk::HubMessage<HubNote>& note) {
    logger.Info(
        Format("[{0}]SignalR Note received : {1} letters from {2}", Name(), note.Data.Text.size(), note.UserId));
    if (const auto user = AddOrRetrieveUser(note.UserId)) add(user, withoutLastLineFeeds(note.Data.Text));
  });
}

void NotesActivity::add(const User& user, QString text) {
  _notes[user->Id()].push_back(std::move(text));
  ++_count;
  NotesChanged.Raise(user);
}

void NotesActivity::Remove(const QString& authorId, const QString& shownText) {
  const auto author = std::ranges::find(Users(), authorId, &Sdk::IUser::Id);
  if (author == Users().end()) return;
  std::vector<QString>& notes = _notes[authorId];
  const auto note = std::ranges::find(notes, shownText, ShownTextOf);
  if (note == notes.end()) return;
  notes.erase(note);
  --_count;
  NotesChanged.Raise(*author);
}

void NotesActivity::Initialize(const NotesActivityData& stored) {
  if (_count > 0) return;
  if (stored.Notes.empty()) return SetState(Sdk::ActivityState::Created);
  for (const SerializedNote& record : stored.Notes) {
    LoadUsers({{record.UserId, {}}});  // If the list of users has lost them.
    const auto user = AddOrRetrieveUser(record.UserId);
    if (!user) return;
    for (const QString& text : record.Messages) add(user, text);
  }
}

NotesActivityData NotesActivity::ToData() const {
  NotesActivityData data;
  for (const auto& user : Users()) data.Notes.push_back({user->Id(), NotesOf(*user)});
  return data;
}

}  // namespace Ivra::ActivitiesPlugin
