#pragma once

namespace Ivra::Common {

/// Call it before a view with a `WebPage` is made. The engine is linked to nothing: that view loads it.
void PrepareWebEngine();

}  // namespace Ivra::Common
