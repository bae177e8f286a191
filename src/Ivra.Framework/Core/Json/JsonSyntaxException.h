#pragma once
#include "Ivra.Framework/Core/Json/Json.h"

namespace Ivra::Framework {

/// A text that is no JSON, with the place at which that shows. Both count from 1.
class JsonSyntaxException final : public JsonException {
 public:
  JsonSyntaxException(const QString& message, int line, int column)
      : JsonException(message), Line(line), Column(column) {}

  int Line;
  int Column;
};

}  // namespace Ivra::Framework
