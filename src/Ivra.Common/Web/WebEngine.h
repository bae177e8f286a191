#pragma once
#include <QString>

namespace Ivra::Common {

struct WebEngineModule;

/// Readies the program for the web engine, which the first view with a `WebPage` loads. Call it before such a view is
/// made.
void PrepareWebEngine();

/// Loads the engine. For the program's own parts: views ask `WebProfile`.
const WebEngineModule& GetWebEngine();

}  // namespace Ivra::Common
