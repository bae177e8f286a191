#pragma once
#include <QImage>

#include "Ivra.Sdk/Project/IProject.h"

namespace Ivra::Sdk {

struct PageRendering {
  /// In pixels, of the longer side.
  std::optional<int> MaxSize;
  /// Without it, the picture grows by the margins that attached items need.
  bool ClipToPage = false;
  bool IncludeAttachedItems = false;
};

/// Turns what the board shows into pictures. One is null where there is nothing to draw.
class IRenderService {
 public:
  virtual ~IRenderService() = default;

  virtual Task<QImage> RenderPageAsync(std::shared_ptr<IItemInstancePage> page, PageRendering how) = 0;
  virtual Task<QImage> RenderCurrentWorkspaceViewAsync(WorkspaceItemInstances instances,
                                                       std::optional<int> maxSize) = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::IRenderService;
}
