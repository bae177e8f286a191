/*
 * Reads single fields of records whose text needs more than a plain conversion. An empty result
 * and an exception differ in reach: the timespan and glyph readers throw for some values, and that
 * passes through the record's Read and ends it.
 */
#include "Ivra.Framework/Core/Json/JsonConverters.h"

#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"

namespace Ivra::Framework {

std::optional<Theme> JsonThemeColorConverter::Read(const Json& json) {
  const std::optional<QColor> color = JsonColorConverter::Read(json);
  if (!color) return std::nullopt;
  return Theme(*color, /*keepLightness=*/false);
}

std::optional<std::chrono::days> JsonTimespanConverter::Read(const Json& json) {
  const QString text = json.ToText();
  const bool hasUnit = text.endsWith('d');
  // Without the "d", text that is no int gives an empty result; with it, the same text throws. So
  // "99999999999" is skipped, but "99999999999d" fails.
  if (const auto days = TryFromJson<int>(hasUnit ? text.chopped(1) : text)) return std::chrono::days(*days);
  if (hasUnit) throw JsonException(Format(qtTrId("Setting.InvalidValue"), text));
  return std::nullopt;
}

std::optional<Platform::PackageVersion> JsonPackageVersionConverter::Read(const Json& json) {
  return json.AsString() ? Platform::ToPackageVersion(*json.AsString()) : std::nullopt;
}

std::optional<QString> JsonFormatConverter::Read(const Json& json) {
  const QString* text = json.AsString();
  if (!text) return std::nullopt;
  // Empty text stays empty instead of becoming "{0:}", and "{0} kg" is kept because it already is
  // a pattern.
  return text->isEmpty() || text->startsWith("{0") ? *text : "{0:" + *text + '}';
}

std::optional<QString> JsonGlyphConverter::Read(const Json& json) {
  if (!json.AsString() && !json.IsNull()) throw JsonException(Format(qtTrId("Setting.InvalidValue"), json.ToText()));
  return TryGetGlyph(json.ToText());
}

}  // namespace Ivra::Framework
