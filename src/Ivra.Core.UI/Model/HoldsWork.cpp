#include "Ivra.Core.UI/Model/HoldsWork.h"

#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"

namespace Ivra::Core::UI {

bool HoldsWork(const IItemInstance& instance) {
  const auto holdsWork = [](const IItemInstance& each) {
    return each.HasAnnotation() || !each.Data().GetValue<QString>(ItemDataKeys::Text).isEmpty() ||
           each.Data().HasValue(ItemDataKeys::Answers);
  };
  return holdsWork(instance) ||
         std::ranges::any_of(instance.AllInstances(), [&](const auto& attached) { return holdsWork(*attached); });
}

}  // namespace Ivra::Core::UI
