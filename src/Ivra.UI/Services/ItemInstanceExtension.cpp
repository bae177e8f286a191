/*
 * Tells whether an instance or any in its AllInstances() has an annotation or text; text of spaces
 * alone counts, as isEmpty() does not trim.
 */
#include "Ivra.UI/Services/ItemInstanceExtension.h"

#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"

namespace Ivra::UI {

bool HasAnnotationsOrText(const IItemInstance& instance) {
  const auto isWrittenOn = [](const IItemInstance& each) {
    return each.HasAnnotation() || !each.Data().GetValue<QString>(ItemDataKeys::Text).isEmpty();
  };
  return isWrittenOn(instance) ||
         std::ranges::any_of(instance.AllInstances(), [&](const auto& attached) { return isWrittenOn(*attached); });
}

}  // namespace Ivra::UI
