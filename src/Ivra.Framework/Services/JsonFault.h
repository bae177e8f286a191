#pragma once
#include "Ivra.Framework/Core/Json/Json.h"

namespace Ivra::Framework {

/// For the author of a JSON text, in the user's language: "“dataSource” has no valid value."
QString Explain(const JsonException& fault);

}  // namespace Ivra::Framework
