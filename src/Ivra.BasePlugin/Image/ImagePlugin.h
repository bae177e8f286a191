/*
 * Declares how the host reaches picture items: one class registers the kind, exports instances and
 * renders them. The host can ask CanRender before RenderAsync, because a mask or a text exists
 * only in the view.
 */
#pragma once
#include "Ivra.Sdk/Export/IExportableItemPlugin.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::BasePlugin {

/// Photos, drawings and stickers.
class ImagePlugin final : public Sdk::IItemExtensionPlugin,
                          public Sdk::IExportableItemPlugin,
                          public Sdk::ICustomRenderItemPlugin {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.Image.ImagePlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;

  QString GetInstanceExportExtension(const IItemInstance& instance) const override;
  Task<> ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                             std::shared_ptr<IExportHelper> helper) override;
  double GetInstanceAspectRatio(const InstancePage& page) const override;

  /// Not where the view adds to the picture: a mask, or a text.
  bool CanRender(const InstancePage& page) const override;
  // Null until the item is prepared. An unturned instance gets the ImageInfo that the item shares,
  // a turned one a new one.
  Task<std::shared_ptr<Core::ImageInfo>> RenderAsync(InstancePage page, std::stop_token token) override;
};

}  // namespace Ivra::BasePlugin
