#include "Ivra.Core.UI/Model/HoldsWork.h"

#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"

namespace Ivra::Core::UI {

bool HoldsWork(const IItemInstance& instance) {
  const auto holdsWork = [](const IItemInstance& each) {
    const MetadataContainer& data = each.Data();
    return each.HasAnnotation() || data.HasValue(ItemDataKeys::Answers) ||
           data.GetValue<QString>(ItemDataKeys::Text) != data.GetValue<QString>(ItemDataKeys::GivenText);
  };
  return holdsWork(instance) ||
         std::ranges::any_of(instance.AllInstances(), [&](const auto& attached) { return holdsWork(*attached); });
}

}  // namespace Ivra::Core::UI
