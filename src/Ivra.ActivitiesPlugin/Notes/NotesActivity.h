#pragma once
#include <QHash>

#include "Ivra.ActivitiesPlugin/Common/Readable.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Sdk/Activities/IActivitySession.h"

namespace Ivra::ActivitiesPlugin {

/// From a phone.
struct HubNote {
  QString Text;

  static void Fields(auto& field, auto& self) { field("text", self.Text); }
};

/// All notes of one person.
struct SerializedNote {
  QString UserId;
  std::vector<QString> Messages;

  static void Fields(auto& field, auto& self) {
    field("UserId", self.UserId);
    field("Messages", self.Messages, ReadableOf<QString>());
  }
};

struct NotesActivityData {
  std::vector<SerializedNote> Notes;

  static void Fields(auto& field, auto& self) { field("Notes", self.Notes, ReadableOf<SerializedNote>()); }
};

/// The audience posts short texts.
class NotesActivity final : public Sdk::ActivityBase {
 public:
  using User = std::shared_ptr<Sdk::IUser>;

  using ActivityBase::ActivityBase;

  QString Name() const override { return "Note"; }

  /// How many there are of all.
  qsizetype Count() const { return _count; }
  /// In the order of their coming.
  const std::vector<QString>& NotesOf(const Sdk::IUser& user) const;
  /// Forgets one note of that author, of which a sheet shows that text.
  void Remove(const QString& authorId, const QString& shownText);
  /// Raised for the author of a note that has come or gone.
  Event<User> NotesChanged;

  /// What a sheet shows of a note. More would take seconds to lay out.
  static QString ShownTextOf(const QString& note) { return Framework::Truncate(note, 2000, u'…'); }

  /// Takes up stored notes, unless there are some.
  void Initialize(const NotesActivityData& stored);
  NotesActivityData ToData() const;

  void MapEvents() override;

 private:
  void add(const User& user, QString text);

  QHash<QString, std::vector<QString>> _notes;  // By their authors' ids.
  qsizetype _count = 0;
};

}  // namespace Ivra::ActivitiesPlugin
