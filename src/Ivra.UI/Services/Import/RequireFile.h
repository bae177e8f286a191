#pragma once
#include "Ivra.Framework/Storage/IIvraFile.h"

namespace Ivra::UI {

/// A file that the user has named. Fails, in the user's words, where there is none or a folder.
Task<std::shared_ptr<IIvraFile>> RequireFileAsync(FilePath path);

}  // namespace Ivra::UI
