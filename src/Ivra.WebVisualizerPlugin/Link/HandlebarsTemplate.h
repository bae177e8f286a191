#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Json/Json.h"

namespace Ivra::WebVisualizerPlugin {

/// Fills in a Handlebars template on the pool. "{{Link}}" escapes the value for HTML. Fails for a template that is
/// malformed.
Task<QString> RenderHandlebarsAsync(QString source, JsonObject values);

}  // namespace Ivra::WebVisualizerPlugin
