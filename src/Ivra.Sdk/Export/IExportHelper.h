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

/// Names a page that may never have been visited. Creating it would change the project, and exporting must not.
struct InstancePage {
  std::shared_ptr<IItemInstance> Instance;
  QString Id;

  static InstancePage CurrentOf(const std::shared_ptr<IItemInstance>& instance) {
    return {instance, instance->CurrentPageId()};
  }
  /// Null where nobody has created it: then it has no ink, and nothing sticks to it.
  std::shared_ptr<IItemInstancePage> Find() const { return Instance->FindPage(Id); }
};

/// Where an export goes, and who hears of it. An export that cannot be made fails; it never leaves the stream empty.
struct ExportData {
  /// The caller's, written from its position on.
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

  /// With its ink and what sticks to it. Without `clipToPage` the picture grows by what sticks out.
  virtual Task<QImage> RenderPageAsync(InstancePage page, int maxSize, bool clipToPage) = 0;
  /// The current page at its natural size.
  virtual Task<QImage> RenderPageAsync(std::shared_ptr<IItemInstance> instance, bool includeAttachedItems) = 0;
  /// On a transparent ground, as the page lies on the board: after the instance's own turn.
  virtual Task<QImage> GetAnnotationAndStickedItemsAsImageAsync(std::shared_ptr<IItemInstancePage> page,
                                                                QSize size) = 0;
  virtual Task<QImage> AddAnnotationAndStickedItemsToImageAsync(QImage image, InstancePage page) = 0;

  /// Writes a picture of the current page.
  virtual Task<> DefaultExportAsync(std::shared_ptr<IItemInstance> instance, ExportData data, std::optional<QSize> size,
                                    bool png, bool includeAttachedItems) = 0;
  virtual QSize GetDefaultExportSize(const std::shared_ptr<IItemInstance>& instance) const = 0;
  /// In lower case, without a dot.
  virtual QString GetExportExtension(const std::shared_ptr<IItemInstance>& instance) const = 0;
  virtual QString GetExportFilename(const std::shared_ptr<IItemInstance>& instance) const = 0;
  virtual Task<> ExportInstanceToFileAsync(std::shared_ptr<IItemInstance> instance,
                                           std::shared_ptr<Framework::IIvraFile> file) = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::ExportData, Sdk::IExportHelper, Sdk::InstancePage;
}
