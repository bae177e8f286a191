#include "Ivra.Core/Sources/Mistakes.h"

#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Core {

QString MistakesIn(const Item& universe, std::span<const DamagedFile> damagedFiles) {
  constexpr int atOnce = 3;
  QStringList messages, photos;
  for (const DamagedFile& file : damagedFiles | std::views::take(atOnce)) messages << file.Message();

  const FilePath folder = universe.Resource()->StoreItem->Path();
  for (const auto& resource : universe.Resource()->AllChildren())
    if (resource->Type == ResourceType::Unknown && resource->StoreExtension.toLower() == u".heic")
      photos << resource->StoreItem->Path().RelativeTo(folder).value_or(resource->StoreItem->Name());
  if (!photos.isEmpty()) messages << Res::FormatWithEnumeration(photos, "Mistakes.Photos", "Mistakes.Photo");
  return messages.join('\n');
}

}  // namespace Ivra::Core
