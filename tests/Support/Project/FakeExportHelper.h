#pragma once
#include <QPainter>

#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Sdk/Export/IExportHelper.h"

namespace Ivra::Testing {

/// Draws without a board: each page is one colour and twice as wide as high, and ink is a blot at the bottom right.
struct FakeExportHelper final : IExportHelper {
  static constexpr Qt::GlobalColor PageColor = Qt::magenta;
  static constexpr Qt::GlobalColor InkColor = Qt::green;

  /// Asked for each page that is drawn.
  std::function<bool(const InstancePage&)> Fails = [](const InstancePage&) { return false; };
  QSize LastOverlaySize;
  /// How far something of the ink's colour sticks out of each page's upper half, in pixels.
  QMargins StickingOut;
  bool UsedView = false;
  /// Something of each instance has no place in its file.
  bool LeavesOut = false;
  /// Ends halfway.
  std::shared_ptr<IItemInstance> Broken;
  /// What each instance's file holds.
  QByteArray File = "file";

  Task<QImage> RenderPageAsync(InstancePage page, int maxSize) override {
    if (Fails(page)) co_return {};
    QImage image(maxSize, maxSize / 2, QImage::Format_RGB32);
    image.fill(PageColor);
    co_return image;
  }
  Task<QImage> RenderPageAsync(std::shared_ptr<IItemInstance> instance) override {
    return RenderPageAsync(InstancePage::CurrentOf(instance), 200);
  }
  Task<PageOverlay> GetAnnotationAndStickedItemsAsImageAsync(std::shared_ptr<IItemInstancePage>, QSize size) override {
    LastOverlaySize = size;
    QImage image(size.grownBy(StickingOut), QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.fillRect(0, 0, StickingOut.left(), size.height() / 2, InkColor);
    painter.translate(StickingOut.left(), StickingOut.top());
    painter.fillRect(size.width(), 0, StickingOut.right(), size.height() / 2, InkColor);
    const QPoint corner(size.width(), size.height());
    painter.fillRect(QRect(corner * 0.85, corner), InkColor);
    painter.end();
    co_return PageOverlay{image, StickingOut};
  }
  /// Here the ink covers all.
  Task<QImage> AddAnnotationAndStickedItemsToImageAsync(QImage image, InstancePage) override {
    image.fill(InkColor);
    co_return image;
  }
  Task<> DefaultExportAsync(std::shared_ptr<IItemInstance>, ExportData, std::optional<QSize>, bool) override {
    UsedView = true;
    co_return;
  }
  QSize GetDefaultExportSize(const std::shared_ptr<IItemInstance>&) const override { return {}; }
  QString GetExportExtension(const std::shared_ptr<IItemInstance>&) const override { return {}; }
  QString GetExportFilename(const std::shared_ptr<IItemInstance>& instance) const override { return instance->Name(); }
  Task<> ExportInstanceToFileAsync(std::shared_ptr<IItemInstance> instance, std::shared_ptr<Framework::IIvraFile> file,
                                   std::function<void(const QString&)> onSkipped) override {
    if (LeavesOut && onSkipped) onSkipped("Less of " + instance->Name());
    co_await file->WriteBytesAsync(File);
    if (instance == Broken) throw Exception("It has a password.");
  }
};

}  // namespace Ivra::Testing
