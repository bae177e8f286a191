#include "Ivra.Common/Data/ItemLabel.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Common {
namespace {

constexpr int LongestLabel = 50;

}  // namespace

QString LabelOf(const IItemInstance& instance) {
  const QString name = instance.Name();
  const auto resource = instance.Item()->Resource();
  const bool isFile = resource && !resource->InToolbox;
  if (isFile || name != instance.Item()->Name()) return name;
  const QString text = instance.Data().GetValue(ItemDataKeys::Text, "").simplified();
  const QString firstWords = Framework::Truncate(text.section(' ', 0, 5), LongestLabel, u'…');
  return firstWords.isEmpty() ? Res::Get("ItemName." + name, name) : firstWords;
}

}  // namespace Ivra::Common
