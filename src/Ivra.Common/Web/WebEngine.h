#pragma once

namespace Ivra::Common {

/// Readies the program for the web engine, which the first view with a `WebPage` loads. Call it before such a view is
/// made.
void PrepareWebEngine();

}  // namespace Ivra::Common
