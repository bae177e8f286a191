#pragma once
#include "Ivra.Sdk/Project/ItemInstanceShowSource.h"
#include "Ivra.Slides/Model/Slide.h"

namespace Ivra::Core {
class Resource;
}

namespace Ivra::Slides {

/// What a layer of hotspots asks of its owner, whom it knows weakly.
class ISlideshowViewModel {
 public:
  virtual ~ISlideshowViewModel() = default;

  virtual void PoiAction(const PoiBase& poi, ItemInstanceShowSource from) = 0;
  /// The side file with a hotspot's picture, or null.
  virtual std::shared_ptr<Core::Resource> GetFileResource(const QString& /*name*/) const { return nullptr; }
};

}  // namespace Ivra::Slides
