#pragma once
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Framework/Imaging/PackagedFiles.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"

namespace Ivra::Core {

/// A picture that comes with the program, such as a kind's preview: "ms-appx:///…". Null where there is none.
inline std::shared_ptr<ImageInfo> PackagedImage(const QString& address) {
  const std::optional<QString> resource = Framework::ResolvePackagedFile(address);
  return resource ? ImageInfo::Of(FileAt(FilePath(*resource))) : nullptr;
}

}  // namespace Ivra::Core
