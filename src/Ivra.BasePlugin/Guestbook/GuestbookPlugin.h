#pragma once
#include "Ivra.BasePlugin/Guestbook/GuestbookService.h"
#include "Ivra.Sdk/Export/IExportableItemPlugin.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::BasePlugin {

/// A folder "Our guests.guestbook": a book in which visitors write, page after page, and that leaves as a PDF. Its side
/// file "_background.jpg" replaces the open book that they see.
class GuestbookPlugin final : public Sdk::IItemExtensionPlugin,
                              public Sdk::IExportableItemPlugin,
                              public Sdk::IInkSitePlugin {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.Guestbook.GuestbookPlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;

  QString GetInstanceExportExtension(const IItemInstance&) const override { return ".pdf"; }
  double GetInstanceAspectRatio(const InstancePage& page) const override;
  /// Only what was saved leaves: not the page that somebody is still writing.
  Task<> ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                             std::shared_ptr<IExportHelper> helper) override;

  QRectF InkSite() const override { return GuestbookService::RightPage; }
};

}  // namespace Ivra::BasePlugin
