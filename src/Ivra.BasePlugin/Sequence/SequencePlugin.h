#pragma once
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Sdk/Export/IExportableItemPlugin.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::BasePlugin {

/// A folder "Lighthouse.sequence": pictures of an object from all around, which a slider turns.
class SequencePlugin final : public Sdk::IItemExtensionPlugin,
                             public Sdk::ICustomRenderItemPlugin,
                             public Sdk::IExportableItemPlugin {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.Sequence.SequencePlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;

  /// Not where the view adds to the picture.
  bool CanRender(const InstancePage& page) const override;
  Task<std::shared_ptr<ImageInfo>> RenderAsync(InstancePage page, std::stop_token token) override;

  /// A PDF where the item has a public address, to which it leads; else a picture.
  QString GetInstanceExportExtension(const IItemInstance& instance) const override;
  Task<> ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                             std::shared_ptr<IExportHelper> helper) override;
  double GetInstanceAspectRatio(const InstancePage& page) const override;
};

}  // namespace Ivra::BasePlugin
