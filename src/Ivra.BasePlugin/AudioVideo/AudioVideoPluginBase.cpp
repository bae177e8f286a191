#include "Ivra.BasePlugin/AudioVideo/AudioVideoPluginBase.h"

#include "Ivra.BasePlugin/Common/Additions.h"
#include "Ivra.BasePlugin/Common/SourceFile.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/Resource.h"

namespace Ivra::BasePlugin {

QString AudioVideoPluginBase::GetInstanceExportExtension(const IItemInstance& instance) const {
  const auto& resource = instance.Item()->Resource();
  return resource ? resource->StoreExtension : QString();
}

Task<> AudioVideoPluginBase::ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                                                 std::shared_ptr<IExportHelper>) {
  TellWhatStays(data, *instance, InkLeaves::No);
  return ExportSourceCopyAsync(std::move(data), std::move(instance));
}

double AudioVideoPluginBase::GetInstanceAspectRatio(const InstancePage& page) const {
  const double ratio = page.Instance->Item()->InitialAspectRatio;
  return page.Instance->Orientation() % 180 == 0 ? ratio : 1 / ratio;
}

}  // namespace Ivra::BasePlugin
