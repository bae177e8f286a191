#pragma once
#include <chrono>

#include "Ivra.Framework/Core/Colors/Theme.h"
#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Platform/ApplicationPackage.h"

// Converters that a record names for a field. Where one finds nothing, the field stays as it is and the rest of the
// record is read. Only colours can be written: writing a record with any other of these does not compile.
namespace Ivra::Framework {

using JsonColorConverter = JsonConverter<QColor>;

/// Only the colour's hue and saturation count.
struct JsonThemeColorConverter {
  static std::optional<Theme> Read(const Json& json);
};

/// Whole days: 30, "30" or "30d". Anything else before a "d" fails the record.
struct JsonTimespanConverter {
  static std::optional<std::chrono::days> Read(const Json& json);
};

struct JsonPackageVersionConverter {
  static std::optional<Platform::PackageVersion> Read(const Json& json);
};

/// Completes a format specifier to a pattern of one argument: "N2" gives "{0:N2}".
struct JsonFormatConverter {
  static std::optional<QString> Read(const Json& json);
};

/// The icon character of a glyph code. A value that is no text fails the record.
struct JsonGlyphConverter {
  static std::optional<QString> Read(const Json& json);
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::JsonColorConverter, Framework::JsonFormatConverter, Framework::JsonGlyphConverter,
    Framework::JsonPackageVersionConverter, Framework::JsonThemeColorConverter, Framework::JsonTimespanConverter;
}
