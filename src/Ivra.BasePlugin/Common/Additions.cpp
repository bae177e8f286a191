#include "Ivra.BasePlugin/Common/Additions.h"

#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::BasePlugin {

void TellWhatStays(const ExportData& data, const IItemInstance& instance, InkLeaves ink) {
  const bool hasNotes = std::ranges::any_of(
      instance.AllInstances(), [](const auto& attached) { return !Core::IsExportDisabled(*attached->Item()); });
  if (hasNotes || (ink == InkLeaves::No && instance.HasAnnotation()))
    data.Skip(Res::Format("Export.AdditionsStay", instance.Name()));
}

}  // namespace Ivra::BasePlugin
