#pragma once
#include "Ivra.Framework/Core/Async/AsyncLock.h"
#include "Ivra.Sdk/Export/IExportHelper.h"
#include "Ivra.Sdk/Services/IRenderService.h"

namespace Ivra::UI {

namespace Render {
class OffscreenStage;
struct Layer;
struct TransformedInstancePage;
}  // namespace Render

/// Each page is drawn alone: by the board where that shows it, else by its plug-in, else by a view of its own in a
/// hidden window. The pool then puts pages and ink together. Rendering never changes the project.
class RenderService final : public IRenderService, public std::enable_shared_from_this<RenderService> {
 public:
  RenderService();
  ~RenderService() override;

  Task<QImage> RenderPageAsync(std::shared_ptr<IItemInstancePage> page, Sdk::PageRendering how) override;
  Task<QImage> RenderPageAsync(InstancePage page, Sdk::PageRendering how);
  /// Null where no board is open, and after a failure, which is logged.
  Task<QImage> RenderCurrentWorkspaceViewAsync(WorkspaceItemInstances instances, std::optional<int> maxSize,
                                               bool forExport = false) override;

  /// For an export: the picture with the page's ink and attached items on it, or itself where there are none. Its
  /// longer side becomes that of `size`, or less where much sticks out. A null picture gives a transparent ground of
  /// that size.
  Task<PageOverlay> RenderAnnotationAndAttachedItemsToImageAsync(QImage image, InstancePage page, QSize size);

  /// Width over height of the open board, or else of most screens.
  static double BoardRatio();
  /// The page's shape in a square of the box's width, or else of its height. One of the two may be no number.
  static QSizeF GetRenderSize(const InstancePage& page, QSizeF box);
  /// As a person reads them.
  static ItemInstances AttachedInReadingOrder(const InstancePage& page);

 private:
  using Entries = std::vector<Render::TransformedInstancePage>;
  using Layers = std::vector<Render::Layer>;

  Task<Render::Layer> renderAloneAsync(InstancePage page, QSize size);
  Task<Layers> renderAttachedItemsAsync(Entries entries);
  Task<QImage> renderBoardAsync(WorkspaceItemInstances instances, std::optional<int> maxSize, bool forExport);
  Task<QImage> renderViewOffScreenAsync(InstancePage page, QSize pixels);
  /// One capture at a time, and none for ever.
  Task<QImage> exclusivelyAsync(std::function<Task<QImage>(std::stop_token)> capture);

  AsyncLock _renderLock;
  std::unique_ptr<Render::OffscreenStage> _stage;  // Made at first use.
};

}  // namespace Ivra::UI
