#pragma once
#include "Ivra.Sdk/Export/IExportableItemPlugin.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::BasePlugin {

inline constexpr char AudioVideoView[] = "qrc:/Ivra/BasePlugin/AudioVideo/AudioVideoView.qml";
inline constexpr char AudioVideoIcon[] =
    "m 33 41 0 2 0 44 63 0 0 -46 -63 0 z m 4 4 55 0 0 38 -55 0 0 -38 z m 18.125 5.306641 0 13.71289 L 55.123 "
    "77.732422 58.123 76 66.998 70.876953 78.873 64.019531 67 57.164062 55.125 50.306641 Z m 4 6.929687 5.873047 "
    "3.392578 5.875 3.390625 -5.875 3.392578 -5.875 3.390625 0.002 -6.783203 0 -6.783203 z";

/// A kind whose items are one file that plays, and leave as that file.
class AudioVideoPluginBase : public Sdk::IItemExtensionPlugin, public Sdk::IExportableItemPlugin {
 public:
  QString GetInstanceExportExtension(const IItemInstance& instance) const override;
  Task<> ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                             std::shared_ptr<IExportHelper> helper) override;
  double GetInstanceAspectRatio(const InstancePage& page) const override;
};

}  // namespace Ivra::BasePlugin
