#pragma once
#include "Ivra.Sdk/Export/IExportableItemPlugin.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::BasePlugin {

inline constexpr char AudioVideoView[] = "qrc:/Ivra/BasePlugin/AudioVideo/AudioVideoView.qml";

/// A kind whose items are one file that plays, and leave as that file.
class AudioVideoPluginBase : public Sdk::IItemExtensionPlugin, public Sdk::IExportableItemPlugin {
 public:
  QString GetInstanceExportExtension(const IItemInstance& instance) const override;
  Task<> ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                             std::shared_ptr<IExportHelper> helper) override;
  double GetInstanceAspectRatio(const InstancePage& page) const override;
};

}  // namespace Ivra::BasePlugin
