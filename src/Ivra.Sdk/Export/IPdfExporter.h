#pragma once
#include <QUrl>

#include "Ivra.Framework/Core/Colors/Theme.h"
#include "Ivra.Sdk/Export/IExportHelper.h"

// A plug-in registers both in `Ioc`. Calls may overlap. Each fails where not one page could be written.
namespace Ivra::Sdk {

class IPdfExporter {
 public:
  virtual ~IPdfExporter() = default;

  /// Writes one PDF: first the cover, unless it is null, and then each instance as the PDF that its plug-in exports, or
  /// else as a picture.
  virtual Task<> ConcatInstancesToPdfAsync(ItemInstances instances, QImage cover, ExportData data,
                                           std::shared_ptr<IExportHelper> helper) = 0;
  /// Writes one page with the picture, and on it a button that leads to the address.
  virtual Task<> ExportWebUriAsync(QUrl address, QImage picture, ExportData data, Framework::Theme theme) = 0;
  /// Writes one page with a picture of the instance, and on it a button that leads to the address. `size` is the
  /// picture's longer side in pixels.
  virtual Task<> ExportWebUriAsync(std::shared_ptr<IItemInstance> instance, QUrl address, ExportData data,
                                   std::shared_ptr<IExportHelper> helper, std::optional<int> size) = 0;
  /// Writes a picture of each page that the instance's "web.pages" names, with its ink; without any, of the current
  /// one.
  virtual Task<> ExportLocalWebAsync(std::shared_ptr<IItemInstance> instance, ExportData data,
                                     std::shared_ptr<IExportHelper> helper) = 0;
};

/// For instances whose pages are called "0", "1"…
class ISlideshowFileExporter {
 public:
  virtual ~ISlideshowFileExporter() = default;

  /// Writes the instance's own PDF, turned as the instance is, with its ink and the items that stick to it laid over
  /// the pages.
  virtual Task<> AddAnnotationToPdfAsync(std::shared_ptr<Framework::IIvraFile> pdf, ExportData data,
                                         std::shared_ptr<IItemInstance> instance,
                                         std::shared_ptr<IExportHelper> helper) = 0;
  /// Writes a PDF with a picture of each slide.
  virtual Task<> ExportSlidesToPdfAsync(std::shared_ptr<IItemInstance> instance, int slideCount, ExportData data,
                                        std::shared_ptr<IExportHelper> helper) = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::IPdfExporter, Sdk::ISlideshowFileExporter;
}
