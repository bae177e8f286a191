#pragma once
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Sdk/Export/IExportHelper.h"

namespace Ivra::UI {

class RenderService;

/// Turns one instance into one file: by its plug-in, or else as a picture.
class ExportHelper final : public IExportHelper, public std::enable_shared_from_this<ExportHelper> {
 public:
  using Dependencies = Needs<RenderService>;
  explicit ExportHelper(std::shared_ptr<RenderService> renderer) : _renderer(std::move(renderer)) {}

  Task<QImage> RenderPageAsync(InstancePage page, int maxSize) override;
  Task<QImage> RenderPageAsync(std::shared_ptr<IItemInstance> instance) override;
  Task<PageOverlay> GetAnnotationAndStickedItemsAsImageAsync(std::shared_ptr<IItemInstancePage> page,
                                                             QSize size) override;
  Task<QImage> AddAnnotationAndStickedItemsToImageAsync(QImage image, InstancePage page) override;
  Task<> DefaultExportAsync(std::shared_ptr<IItemInstance> instance, ExportData data, std::optional<QSize> size,
                            bool png) override;
  QSize GetDefaultExportSize(const std::shared_ptr<IItemInstance>& instance) const override;
  QString GetExportExtension(const std::shared_ptr<IItemInstance>& instance) const override;
  QString GetExportFilename(const std::shared_ptr<IItemInstance>& instance) const override;
  Task<> ExportInstanceToFileAsync(std::shared_ptr<IItemInstance> instance, std::shared_ptr<Framework::IIvraFile> file,
                                   std::function<void(const QString&)> onSkipped = {}) override;

  /// A name without an extension that every system takes.
  static QString GetSafeName(const QString& name, int maxLength);
  /// In the format that `GetExportExtension` names. The item is prepared.
  Task<> ExportInstanceAsync(std::shared_ptr<IItemInstance> instance, ExportData data);
  /// Whether it can become pages of a PDF that it shares with others.
  bool CanBeMerged(const std::shared_ptr<IItemInstance>& instance) const;

 private:
  std::shared_ptr<RenderService> _renderer;
};

}  // namespace Ivra::UI
