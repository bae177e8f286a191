#include "Ivra.Common/Data/ItemLabel.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Common {

QString LabelOf(const IItemInstance& instance) {
  return instance.Item()->Resource() ? instance.Name() : Res::Get("ItemName." + instance.Name(), instance.Name());
}

}  // namespace Ivra::Common
