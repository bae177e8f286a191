#pragma once
#include "Ivra.Sdk/Export/IExportableItemPlugin.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::HelixPlugin3D {

/// Folders "….panorama".
class PanoramaPlugin final : public Sdk::IItemExtensionPlugin,
                             public Sdk::IExportableItemPlugin,
                             public Sdk::ICustomRenderItemPlugin {
 public:
  static constexpr auto Id = "Ivra.HelixPlugin3D.PanoramaPlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;

  /// A picture of the scene; for a panorama with an online copy, a PDF that leads there.
  QString GetInstanceExportExtension(const IItemInstance& instance) const override;
  Task<> ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                             std::shared_ptr<IExportHelper> helper) override;
  double GetInstanceAspectRatio(const InstancePage& page) const override;

  /// Only a film gives its picture without its view: the whole frame, unrolled.
  bool CanRender(const InstancePage& page) const override;
  Task<std::shared_ptr<Core::ImageInfo>> RenderAsync(InstancePage page, std::stop_token token) override;
};

}  // namespace Ivra::HelixPlugin3D
