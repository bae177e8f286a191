#pragma once
#include <QImage>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Sdk/Items/ItemProgressInfo.h"
#include "Ivra.Sdk/Project/IItemInstance.h"

namespace Ivra::Framework {
class ByteStream;
class IIvraFile;
}  // namespace Ivra::Framework

namespace Ivra::Sdk {

/// A page of an instance, named by its id because nobody may have visited it yet. Creating such a page would change the
/// project, and exporting must not.
struct InstancePage {
  std::shared_ptr<IItemInstance> Instance;
  QString Id;

  static InstancePage CurrentOf(const std::shared_ptr<IItemInstance>& instance) {
    return {instance, instance->CurrentPageId()};
  }
  /// The page itself. Null where nobody has created it: then it has no ink, and nothing sticks to it.
  std::shared_ptr<IItemInstancePage> Find() const { return Instance->FindPage(Id); }
};

/// A page's ink and the items that stick to it, on a transparent ground.
struct PageOverlay {
  QImage Picture;
  /// How much of the picture lies around the page: what sticks out needs it.
  QMargins Margins;
};

/// Where an export goes, and who hears of it. An export that cannot be made fails; it never leaves the stream empty.
struct ExportData {
  /// The caller's stream, which is written from its current position on.
  std::shared_ptr<Framework::ByteStream> Stream;
  ItemProgressInfo Progress;
  /// Gets a sentence for the user about each page or item that had to be left out.
  std::function<void(const QString& message)> OnSkipped;

  void Skip(const QString& message) const {
    if (OnSkipped) OnSkipped(message);
  }
};

/// What the host does for those who export. Sizes are in pixels; a picture is null where there is nothing to draw.
class IExportHelper {
 public:
  virtual ~IExportHelper() = default;

  /// A picture of the page with its ink and the items that stick to it, also where they stick out. `maxSize` is its
  /// longer side.
  virtual Task<QImage> RenderPageAsync(InstancePage page, int maxSize) = 0;
  /// The same of the instance's current page, at its natural size.
  virtual Task<QImage> RenderPageAsync(std::shared_ptr<IItemInstance> instance) = 0;
  /// Turned as the instance is by its orientation. The page alone gets `size`, or less where much sticks out.
  virtual Task<PageOverlay> GetAnnotationAndStickedItemsAsImageAsync(std::shared_ptr<IItemInstancePage> page,
                                                                     QSize size) = 0;
  /// The picture grows by a transparent margin where items stick out.
  virtual Task<QImage> AddAnnotationAndStickedItemsToImageAsync(QImage image, InstancePage page) = 0;

  /// Writes such a picture of the instance's current page into the stream of `data`.
  virtual Task<> DefaultExportAsync(std::shared_ptr<IItemInstance> instance, ExportData data,
                                    std::optional<QSize> size = {}, bool png = false) = 0;
  virtual QSize GetDefaultExportSize(const std::shared_ptr<IItemInstance>& instance) const = 0;
  /// The extension of the file as which the instance is exported: in lower case, without a dot.
  virtual QString GetExportExtension(const std::shared_ptr<IItemInstance>& instance) const = 0;
  virtual QString GetExportFilename(const std::shared_ptr<IItemInstance>& instance) const = 0;
  /// `onSkipped` as in `ExportData`.
  virtual Task<> ExportInstanceToFileAsync(std::shared_ptr<IItemInstance> instance,
                                           std::shared_ptr<Framework::IIvraFile> file,
                                           std::function<void(const QString& message)> onSkipped = {}) = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::ExportData, Sdk::IExportHelper, Sdk::InstancePage, Sdk::PageOverlay;
}
