/*
 * Tells by the kind of value a Json holds whether it fits a C++ type, trying the matching kind
 * first and looser ones after it. An empty result means no fit, and the templates in JsonConvert.h
 * decide what follows from that. The float reader builds on the double one, as the narrower
 * integers and the enums in the header build on the qint64 one, so a change to either reaches
 * those types too.
 */
#include "Ivra.Framework/Core/Json/JsonConvert.h"

#include <QDateTime>
#include <QUrl>
#include <QUuid>
#include <cmath>

#include "Ivra.Framework/Core/Colors/ColorHelper.h"

namespace Ivra::Framework {
namespace {

// The value is an argument, so it is computed even when the check fails and must be harmless to
// build then.
template <class T>
std::optional<T> If(bool isValid, T value) {
  return isValid ? std::optional(std::move(value)) : std::nullopt;
}

}  // namespace

std::optional<bool> TryParseBool(QStringView text) {
  const auto is = [&](QStringView word) { return text.compare(word, Qt::CaseInsensitive) == 0; };
  if (is(u"1") || is(u"true") || is(u"yes")) return true;
  if (is(u"0") || is(u"false") || is(u"no")) return false;
  return std::nullopt;
}

std::optional<JsonObject> JsonConverter<JsonObject>::Read(const Json& json) {
  if (const JsonObject* object = json.AsObject()) return *object;
  // Null counts as an object without members.
  return If(json.IsNull(), JsonObject());
}

std::optional<bool> JsonConverter<bool>::Read(const Json& json) {
  if (const bool* flag = json.AsBool()) return *flag;
  // Numbers are looser than words here: 2 is true and -1 false, but the text "2" fits nothing.
  if (const qint64* integer = json.AsInteger()) return *integer > 0;
  if (const QString* text = json.AsString()) return TryParseBool(*text);
  return std::nullopt;
}

std::optional<qint64> JsonConverter<qint64>::Read(const Json& json) {
  if (const qint64* integer = json.AsInteger()) return *integer;
  // 2^63 is the first double above the range of qint64, and llrint has no defined result out
  // there. NaN fails the comparison too. Halves go to the even neighbour in the default rounding
  // mode: 2.5 gives 2, 3.5 gives 4.
  if (const double* number = json.AsDouble(); number && std::abs(*number) < 0x1p63) return std::llrint(*number);
  if (!json.AsString()) return std::nullopt;
  bool isNumber = false;
  // Text must be a whole number: "12.5" does not fit, though the number 12.5 does.
  const qint64 parsed = json.AsString()->toLongLong(&isNumber);
  return If(isNumber, parsed);
}

std::optional<double> JsonConverter<double>::Read(const Json& json) {
  if (const double* number = json.AsDouble()) return *number;
  if (const qint64* integer = json.AsInteger()) return static_cast<double>(*integer);
  if (!json.AsString()) return std::nullopt;
  bool isNumber = false;
  const double parsed = json.AsString()->toDouble(&isNumber);
  return If(isNumber && std::isfinite(parsed), parsed);
}

std::optional<float> JsonConverter<float>::Read(const Json& json) {
  const std::optional<double> number = JsonConverter<double>::Read(json);
  // Checked before the cast, which is undefined for a double beyond the range of float, such as
  // 1e39.
  if (!number || std::abs(*number) > std::numeric_limits<float>::max()) return std::nullopt;
  return static_cast<float>(*number);
}

std::optional<QString> JsonConverter<QString>::Read(const Json& json) {
  if (json.AsObject() || json.AsArray()) return std::nullopt;
  return json.ToText();
}

std::optional<QUrl> JsonConverter<QUrl>::Read(const Json& json) {
  return If(json.AsString() || json.IsNull(), QUrl(json.ToText()));
}

Json JsonConverter<QUrl>::Write(const QUrl& url) { return url.isEmpty() ? Json() : url.toString(); }

std::optional<QUuid> JsonConverter<QUuid>::Read(const Json& json) {
  if (!json.AsString()) return std::nullopt;
  const QUuid id = QUuid::fromString(*json.AsString());
  // fromString gives the null id for malformed text as well. A null result therefore counts only
  // if the text is exactly what Write makes of the null id.
  return If(!id.isNull() || json == Write(id), id);
}

Json JsonConverter<QUuid>::Write(const QUuid& id) { return id.toString(QUuid::WithoutBraces); }

std::optional<QDateTime> JsonConverter<QDateTime>::Read(const Json& json) {
  if (!json.AsString()) return std::nullopt;
  const QDateTime time = QDateTime::fromString(*json.AsString(), Qt::ISODateWithMs);
  return If(time.isValid(), time);
}

Json JsonConverter<QDateTime>::Write(const QDateTime& time) {
  // A local time would print without an offset and be read back in the zone of the reading
  // machine. Fixing the offset first adds it, as in "+02:00".
  return time.isValid() ? time.toOffsetFromUtc(time.offsetFromUtc()).toString(Qt::ISODateWithMs) : Json();
}

std::optional<QColor> JsonConverter<QColor>::Read(const Json& json) {
  return json.AsString() ? ColorHelper::Parse(*json.AsString()) : std::nullopt;
}

Json JsonConverter<QColor>::Write(const QColor& color) {
  return color.isValid() ? ColorHelper::ToHexa(color, /*withAlpha=*/false) : Json();
}

}  // namespace Ivra::Framework
