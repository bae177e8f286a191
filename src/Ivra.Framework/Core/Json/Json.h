#pragma once
#include <QList>
#include <QMultiHash>
#include <QStringList>
#include <variant>

#include "Ivra.Framework/Core/Exceptions.h"
#include "Ivra.Framework/Core/Json/JsonKey.h"

// JSON as values. Copies share their memory until one of them changes: a copy is a snapshot that costs nothing and
// may go to the pool.
namespace Ivra::Framework {

class Json;
struct JsonMember;
using JsonArray = QList<Json>;

/// A text that is no JSON, or JSON that is not what it should be.
class JsonException : public Exception {
 public:
  using Exception::Exception;
};

/// Named values in the order in which they came. Look-ups stay quick in an object of any size.
class JsonObject {
 public:
  JsonObject() = default;
  JsonObject(std::initializer_list<JsonMember> members);

  bool IsEmpty() const { return _members.isEmpty(); }
  qsizetype Size() const { return _members.size(); }
  QStringList Names() const;
  const JsonMember* begin() const;
  const JsonMember* end() const;

  /// The member of exactly that name, else the first of that name in any letter case. Valid until the next change.
  const Json* Find(const JsonKey& name) const;
  const Json* FindExact(const JsonKey& name) const;
  bool Contains(const JsonKey& name) const { return Find(name); }

  /// What `Find` finds, or null.
  const Json& operator[](const JsonKey& name) const;

  /// What `Find` finds, for changing it; a missing member is added as null. Copy no snapshot while you hold it.
  Json& Edit(const JsonKey& name);

  /// Replaces the member of exactly that name in its place, or appends one.
  void Set(QString name, Json value);

  /// Removes what `Find` finds, and tells whether there was something.
  bool Remove(const JsonKey& name);

  /// Adds the incoming members. Where names are exactly equal, objects merge in turn, arrays are joined,
  /// a null changes nothing and any other value replaces ours.
  void Merge(JsonObject incoming);

  /// The order of members does not count.
  bool operator==(const JsonObject& other) const;

 private:
  static constexpr qsizetype Absent = -1;

  template <auto areSame>
  qsizetype firstIndexOf(QStringView name) const;
  qsizetype indexOf(QStringView name) const;
  qsizetype exactIndexOf(QStringView name) const;
  void append(QString name, Json value);
  void extendIndex();

  QList<JsonMember> _members;
  QMultiHash<size_t, qsizetype> _index;  // Positions by the hash of the case-folded name. Empty in small objects.
};

/// Null, a boolean, an integer, a number, a text, an array or an object.
class Json {
 public:
  Json() = default;
  Json(std::nullptr_t) {}
  template <std::same_as<bool> Bool>  // Or every pointer would be a boolean.
  Json(Bool value) : _value(value) {}
  template <std::integral Integer>
    requires(!std::same_as<Integer, bool>)
  Json(Integer value) : _value(static_cast<qint64>(value)) {}
  template <std::floating_point Number>
  Json(Number value) : _value(static_cast<double>(value)) {}
  Json(QString value) : _value(std::move(value)) {}
  Json(const char* utf8) : _value(QString::fromUtf8(utf8)) {}
  Json(JsonArray value) : _value(std::move(value)) {}
  Json(JsonObject value) : _value(std::move(value)) {}

  bool IsNull() const { return std::holds_alternative<std::monostate>(_value); }

  // The value if it is of exactly that kind. `TryFromJson` converts.
  const bool* AsBool() const { return std::get_if<bool>(&_value); }
  const qint64* AsInteger() const { return std::get_if<qint64>(&_value); }
  const double* AsDouble() const { return std::get_if<double>(&_value); }
  const QString* AsString() const { return std::get_if<QString>(&_value); }
  const JsonArray* AsArray() const { return std::get_if<JsonArray>(&_value); }
  const JsonObject* AsObject() const { return std::get_if<JsonObject>(&_value); }
  JsonArray* AsArray() { return std::get_if<JsonArray>(&_value); }
  JsonObject* AsObject() { return std::get_if<JsonObject>(&_value); }

  /// An object's member. Null where there is none, so that look-ups chain: `json["user"]["name"]`.
  const Json& operator[](const JsonKey& name) const;

  /// A text as it is, "True" or "False", a number's digits, nothing for null, indented JSON for the rest.
  QString ToText() const;

  bool operator==(const Json& other) const;

 private:
  std::variant<std::monostate, bool, qint64, double, QString, JsonArray, JsonObject> _value;
};

struct JsonMember {
  QString Name;
  Json Value;
};

inline const JsonMember* JsonObject::begin() const { return _members.constData(); }
inline const JsonMember* JsonObject::end() const { return begin() + Size(); }

/// Compact JSON, for logs and failed expectations.
std::ostream& operator<<(std::ostream& out, const Json& json);
void PrintTo(const JsonObject& object, std::ostream* out);

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::Json, Framework::JsonArray, Framework::JsonException, Framework::JsonMember, Framework::JsonObject;
}
