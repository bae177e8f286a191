#include "Ivra.Platform/Live/ILiveMedia.h"

#include "Ivra.Platform/Engines.h"

namespace Ivra::Platform {

std::shared_ptr<ILiveMedia> CreateLiveMedia() {
  return static_cast<const LiveMediaEngine*>(LoadEngine("QtLiveMedia"))->Create();
}

}  // namespace Ivra::Platform
