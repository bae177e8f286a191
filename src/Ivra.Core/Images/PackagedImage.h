#pragma once
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"

namespace Ivra::Core {

/// A picture that comes with the program: "qrc:/Ivra/BasePlugin/Assets/img/WebPreview.svg".
inline std::shared_ptr<ImageInfo> PackagedImage(const QString& address) {
  return ImageInfo::Of(FileAt(FilePath(address.mid(3))));
}

}  // namespace Ivra::Core
