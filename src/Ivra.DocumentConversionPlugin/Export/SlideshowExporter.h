#pragma once
#include "Ivra.Sdk/Export/IPdfExporter.h"

namespace Ivra::DocumentConversionPlugin {

/// Keeps nothing between or across its calls.
class SlideshowExporter final : public IPdfExporter, public ISlideshowFileExporter {
 public:
  using Instance = std::shared_ptr<IItemInstance>;
  using Helper = std::shared_ptr<IExportHelper>;

  Task<> AddAnnotationToPdfAsync(std::shared_ptr<Framework::IIvraFile> pdf, ExportData data, Instance instance,
                                 Helper helper) override;
  Task<> ExportSlidesToPdfAsync(Instance instance, int slideCount, ExportData data, Helper helper) override;

  Task<> ConcatInstancesToPdfAsync(ItemInstances instances, QImage cover, ExportData data, Helper helper) override;
  Task<> ExportWebUriAsync(QUrl address, QImage picture, ExportData data, Theme theme) override;
  Task<> ExportWebUriAsync(Instance instance, QUrl address, ExportData data, Helper helper,
                           std::optional<int> size) override;
  Task<> ExportLocalWebAsync(Instance instance, ExportData data, Helper helper) override;
};

}  // namespace Ivra::DocumentConversionPlugin
