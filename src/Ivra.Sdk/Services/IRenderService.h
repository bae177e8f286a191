#pragma once
#include <QImage>

#include "Ivra.Sdk/Project/IProject.h"

namespace Ivra::Sdk {

struct PageRendering {
  /// The picture's longer side in pixels. Without a value, the page's size on the board counts.
  std::optional<int> MaxSize;
  /// Cuts off what sticks out over the page. Otherwise the picture grows by the margins that attached items need.
  bool ClipToPage = false;
  bool IncludeAttachedItems = false;
  /// Leaves out attached items that are marked as "disableExport", with all that sticks to them.
  bool ForExport = false;
};

/// Turns what the board shows into pictures. Where there is nothing to draw, the picture is null.
class IRenderService {
 public:
  virtual ~IRenderService() = default;

  virtual Task<QImage> RenderPageAsync(std::shared_ptr<IItemInstancePage> page, PageRendering how) = 0;
  /// `forExport` as in `PageRendering`.
  virtual Task<QImage> RenderCurrentWorkspaceViewAsync(WorkspaceItemInstances instances, std::optional<int> maxSize,
                                                       bool forExport = false) = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::IRenderService;
}
