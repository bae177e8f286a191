#pragma once
#include <optional>
#include <ranges>

#include "Ivra.Framework/Core/Json/EnumNames.h"
#include "Ivra.Framework/Core/Json/Json.h"

class QColor;
class QDateTime;
class QUrl;
class QUuid;

// Between JSON and C++ values. Reading is tolerant: "12" is a number, 12 a text and "yes" true.
namespace Ivra::Framework {

/// Which fields of a record are left out. `Defaults` are false, 0 and whatever is empty.
enum class JsonOmit { Nothing, Nulls, Defaults };

struct JsonOptions {
  JsonOmit Omit = JsonOmit::Nothing;
  bool EnumsAsNumbers = false;
};

/// Specialised for each type that has a JSON form:
///
///   static std::optional<T> Read(const Json&);  // Empty where the value does not fit.
///   static Json Write(const T&);                // May take the `JsonOptions` too.
template <class T>
struct JsonConverter;

template <class T>
Json ToJson(const T& value, const JsonOptions& options = {}) {
  if constexpr (std::is_convertible_v<const T&, Json>)
    return value;
  else if constexpr (requires { JsonConverter<T>::Write(value, options); })
    return JsonConverter<T>::Write(value, options);
  else
    return JsonConverter<T>::Write(value);
}

/// Throws a `JsonException` where the value does not fit.
template <class T>
T FromJson(const Json& json) {
  if (std::optional<T> value = JsonConverter<T>::Read(json)) return *std::move(value);
  throw JsonException("The JSON value is not of the kind expected.");
}

template <class T>
std::optional<T> TryFromJson(const Json& json) {
  try {
    return JsonConverter<T>::Read(json);
  } catch (const JsonException&) {
    return std::nullopt;
  }
}

/// "1", "true" and "yes", or "0", "false" and "no", in any letter case.
std::optional<bool> TryParseBool(QStringView text);

template <>
struct JsonConverter<Json> {
  static std::optional<Json> Read(const Json& json) { return json; }
};

template <>
struct JsonConverter<JsonObject> {
  static std::optional<JsonObject> Read(const Json& json);
};

/// From booleans, their words, and integers (true above 0).
template <>
struct JsonConverter<bool> {
  static std::optional<bool> Read(const Json& json);
};

/// A fraction is rounded.
template <>
struct JsonConverter<qint64> {
  static std::optional<qint64> Read(const Json& json);
};

template <>
struct JsonConverter<double> {
  static std::optional<double> Read(const Json& json);
};

/// From anything but objects and arrays.
template <>
struct JsonConverter<QString> {
  static std::optional<QString> Read(const Json& json);
};

template <>
struct JsonConverter<QUrl> {
  static std::optional<QUrl> Read(const Json& json);
  static Json Write(const QUrl& url);
};

template <>
struct JsonConverter<QUuid> {
  static std::optional<QUuid> Read(const Json& json);
  static Json Write(const QUuid& id);
};

/// ISO 8601, written with its offset.
template <>
struct JsonConverter<QDateTime> {
  static std::optional<QDateTime> Read(const Json& json);
  static Json Write(const QDateTime& time);
};

/// Reads what `ColorHelper::Parse` does. Writes "#RRGGBB": the alpha is not stored.
template <>
struct JsonConverter<QColor> {
  static std::optional<QColor> Read(const Json& json);
  static Json Write(const QColor& color);
};

template <std::integral T>
struct JsonConverter<T> {
  static std::optional<T> Read(const Json& json) {
    const std::optional<qint64> value = JsonConverter<qint64>::Read(json);
    return value && std::in_range<T>(*value) ? std::optional(static_cast<T>(*value)) : std::nullopt;
  }
};

template <>
struct JsonConverter<float> {
  static std::optional<float> Read(const Json& json);
};

/// Written by name where it has one (EnumNames.h). Read from a name or from any number.
template <class E>
  requires std::is_enum_v<E>
struct JsonConverter<E> {
  static std::optional<E> Read(const Json& json) {
    if (const QString* text = json.AsString())
      if (const std::optional<E> named = ParseEnum<E>(*text)) return named;
    const auto number = JsonConverter<std::underlying_type_t<E>>::Read(json);
    return number ? std::optional(static_cast<E>(*number)) : std::nullopt;
  }

  static Json Write(E value, const JsonOptions& options) {
    const QString name = options.EnumsAsNumbers ? QString() : NameOf(value);
    return name.isEmpty() ? Json(static_cast<qint64>(value)) : Json(name);
  }
};

template <class T>
struct JsonConverter<std::optional<T>> {
  static std::optional<std::optional<T>> Read(const Json& json) {
    std::optional<T> value = json.IsNull() ? std::nullopt : JsonConverter<T>::Read(json);
    if (!value && !json.IsNull()) return std::nullopt;
    return std::optional<std::optional<T>>(std::in_place, std::move(value));
  }

  static Json Write(const std::optional<T>& value, const JsonOptions& options) {
    return value ? ToJson(*value, options) : Json();
  }
};

template <class T>
concept JsonList = !std::same_as<T, QString> && !std::same_as<T, QByteArray> &&
                   requires(T list, typename T::value_type element) { list.push_back(std::move(element)); };

template <JsonList List>
struct JsonConverter<List> {
  static std::optional<List> Read(const Json& json) {
    if (!json.AsArray()) return json.IsNull() ? std::optional(List()) : std::nullopt;
    List list;
    for (const Json& element : *json.AsArray()) {
      auto value = JsonConverter<typename List::value_type>::Read(element);
      if (!value) return std::nullopt;
      list.push_back(*std::move(value));
    }
    return list;
  }

  static Json Write(const List& list, const JsonOptions& options) {
    JsonArray array;
    for (const typename List::value_type& element : list) array.append(ToJson(element, options));
    return array;
  }
};

/// A map of Qt or of the standard library whose keys are texts.
template <class T>
concept JsonMap = std::same_as<typename T::key_type, QString> && requires { typename T::mapped_type; };

template <JsonMap Map>
struct JsonConverter<Map> {
  static std::optional<Map> Read(const Json& json) {
    if (!json.AsObject()) return json.IsNull() ? std::optional(Map()) : std::nullopt;
    Map map;
    for (const auto& [name, element] : *json.AsObject()) {
      auto value = JsonConverter<typename Map::mapped_type>::Read(element);
      if (!value) return std::nullopt;
      map[name] = *std::move(value);
    }
    return map;
  }

  static Json Write(const Map& map, const JsonOptions& options) {
    JsonObject object;
    if constexpr (requires { map.asKeyValueRange(); })
      for (const auto& [name, value] : map.asKeyValueRange()) object.Set(name, ToJson(value, options));
    else
      for (const auto& [name, value] : map) object.Set(name, ToJson(value, options));
    return object;
  }
};

/// A record states its fields once, for reading and writing:
///
///   static void Fields(auto& field, auto& self) {
///     field("Id", self.Id);
///     field("Glyph", self.Glyph, JsonGlyphConverter{});
///   }
///
/// A field keeps its initial value where its member is missing or null, or where the converter named for it finds
/// nothing. Any other value that does not fit fails the whole record. Unknown members are ignored.
template <class T>
concept JsonRecord = requires(T& record, int& field) { T::Fields(field, record); };

template <JsonRecord Record>
struct JsonConverter<Record> {
  static std::optional<Record> Read(const Json& json) {
    if (!json.AsObject() && !json.IsNull()) return std::nullopt;
    const auto read = [&]<class T, class... Named>(const char* name, T& field, Named...) {
      const Json& member = json[name];
      if (member.IsNull()) return;
      if constexpr (sizeof...(Named) > 0) {
        if (auto value = (Named::Read(member), ...)) field = *std::move(value);
      } else if (auto value = JsonConverter<T>::Read(member)) {
        field = *std::move(value);
      } else {
        throw JsonException(QString("The JSON member \"%1\" is not of the kind expected.").arg(name));
      }
    };
    Record record{};
    Record::Fields(read, record);
    return record;
  }

  static Json Write(const Record& record, const JsonOptions& options) {
    JsonObject object;
    const auto write = [&]<class T, class... Named>(const char* name, const T& field, Named...) {
      if (options.Omit == JsonOmit::Defaults && isDefault(field) && startsAsDefault(name)) return;
      Json value;
      if constexpr (sizeof...(Named) == 0)
        value = ToJson(field, options);
      else if constexpr (requires { field.has_value(); })
        value = field ? (Named::Write(*field), ...) : Json();
      else
        value = (Named::Write(field), ...);
      if (options.Omit == JsonOmit::Nothing || !value.IsNull()) object.Set(name, std::move(value));
    };
    Record::Fields(write, record);
    return object;
  }

 private:
  template <class T>
  static bool isDefault(const T& field) {
    if constexpr (requires { field.has_value(); })
      return !field.has_value();
    else if constexpr (std::ranges::range<T>)
      return field.begin() == field.end();
    else if constexpr (std::regular<T> && !JsonRecord<T>)
      return field == T{};
    else
      return false;
  }

  /// A field that starts as true must be written when it is false, or it would come back as true.
  static bool startsAsDefault(std::string_view wanted) {
    static const Record initial{};
    bool result = true;
    const auto check = [&](const char* name, const auto& field, auto...) {
      if (name == wanted) result = isDefault(field);
    };
    Record::Fields(check, initial);
    return result;
  }
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::FromJson, Framework::JsonOmit, Framework::JsonOptions, Framework::ToJson, Framework::TryFromJson,
    Framework::TryParseBool;
}
