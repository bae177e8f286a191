#pragma once
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Event.h"

namespace Ivra::Sdk {
class IProject;
}

namespace Ivra::Common {

/// Whether a change that the project's data reports for the key `changed` may concern the value at `key`: the keys are
/// the same in any letter case, or one lies below the other ("crm" and "crm.name"), or anything may have changed.
bool IsConcerned(QStringView key, QStringView changed);

/// One value of the project's data, as somebody answers it in a form or a quiz. Reports show the text that is stored
/// beside it, "valueString", in its place.
///
/// Without a project, or with a key that stands for no single value (none, "$", "*.…", "/…"), it lives in this object
/// only. Every letter case of a key means the same value.
///
/// In a kiosk, the next visitor must not read what the last one has answered: once nothing on the board asks for it any
/// more, the project has again what it had there before.
class ProjectValue {
 public:
  /// How long a kiosk's project keeps an answer: until the last `ProjectValue` for its key ends, or like any other.
  enum class Lasts { WhileAsked, WithProject };

  ProjectValue(const std::shared_ptr<Sdk::IProject>& project, const QString& key, Lasts lasts = Lasts::WhileAsked);
  ProjectValue(const std::shared_ptr<Core::MetadataContainer>& data, const QString& key,
               Lasts lasts = Lasts::WhileAsked);
  /// One that no project has.
  ProjectValue() = default;
  ProjectValue(const ProjectValue&) = delete;

  /// Whether a kiosk just forgets an answer: no change that anybody has made.
  static bool IsForgetting();
  /// Whether somebody just answers here. All else that changes the data may do so for the next person.
  static bool IsAnswering();

  /// Nothing where there is no value, or one that is no `T`.
  template <class T>
  std::optional<T> Get() const {
    const Json stored = value();
    return stored.IsNull() ? std::nullopt : Framework::TryFromJson<T>(stored);
  }

  /// A sum of money, also where a text has it as people write it: "250.000 €".
  std::optional<double> Amount() const;

  /// The text that reports show in its place, if any.
  QString Display() const;

  /// Stores the value with the text that reports show for it; without one they show the value itself. Null and an empty
  /// text remove what is there. Writes only where something differs, so that showing a value changes no project.
  void Set(const Json& value, const QString& display = {});
  /// Stores what the other one has, with its details.
  void CopyFrom(const ProjectValue& other) { store(other.value(), other.Display(), other.HasNoValue()); }
  /// Removes the value, and leaves those whose keys lie below it.
  void Remove() { Set({}); }

  /// Somebody chose to answer nothing, which reports show as "-". The next `Set` ends that.
  void SetNoValue();
  bool HasNoValue() const;

  /// Raised when somebody else has changed the value; not for what is written through this object.
  Event<> Changed;

 private:
  Json stored() const;
  Json value() const;
  void store(const Json& value, const QString& display, bool isNoValue);

  std::weak_ptr<Core::MetadataContainer> _data;
  QString _key;
  Json _known;  // What is stored with all its details, as this object last saw it. The only copy without a project.
  std::shared_ptr<const void> _visit;  // Null unless a kiosk forgets the answer.
  Subscription _listening;
};

}  // namespace Ivra::Common

namespace Ivra {
using Common::IsConcerned, Common::ProjectValue;
}
