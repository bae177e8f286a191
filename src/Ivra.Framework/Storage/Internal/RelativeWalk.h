#pragma once
#include "Ivra.Framework/Storage/IIvraFolder.h"

namespace Ivra::Framework {

/// The folder that these names lead to, following "." and "..". Null where one of them is missing.
inline Task<std::shared_ptr<IIvraFolder>> WalkAsync(std::shared_ptr<IIvraFolder> folder, QStringList names) {
  for (const QString& name : names) {
    if (!folder) break;
    if (name == "..")
      folder = co_await folder->GetParentFolderAsync();
    else if (name != ".")
      folder = co_await folder->TryGetFolderAsync(name);
  }
  co_return folder;
}

}  // namespace Ivra::Framework
