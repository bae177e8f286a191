#pragma once
#include "Ivra.Core/Metadata/PatterMatcher.h"
#include "Ivra.Framework/Core/Json/Json.h"

namespace Ivra::Core {

/// A pattern with the values that it assigns to the items that it matches.
struct ItemValuePathMatcher {
  ItemValuePathMatcher(const QString& pattern, JsonObject value)
      : Pattern(pattern), Matcher(pattern), Value(std::move(value)) {}

  /// What the pattern assigns to that item under that key, with each "{token}" in its texts replaced by what "<token>"
  /// matched. Allocates nothing where the pattern assigns nothing.
  std::optional<Json> ValueFor(const QString& itemId, QStringView key) const;

  QString Pattern;  // As the metadata has it.
  PatterMatcher Matcher;
  JsonObject Value;
};

}  // namespace Ivra::Core
