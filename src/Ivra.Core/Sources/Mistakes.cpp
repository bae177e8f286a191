#include "Ivra.Core/Sources/Mistakes.h"

#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Core/Resources/UnknownFormats.h"
#include "Ivra.Framework/Core/Async/ResultOr.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/ReadDisk.h"

namespace Ivra::Core {

Task<QString> MistakesInAsync(std::shared_ptr<Item> universe, std::vector<DamagedFile> damagedFiles) {
  constexpr int atOnce = 3;
  QStringList messages, pictures, models;
  for (const DamagedFile& file : damagedFiles | std::views::take(atOnce)) messages << file.Message();

  const std::shared_ptr<Resource> root = universe->Resource();
  Resource::List folders = root->AllChildren();
  folders.insert(folders.begin(), root);
  for (const auto& folder : folders)
    for (const auto& file : folder->Children) {
      if (file->Type != ResourceType::Unknown) continue;
      const QString format = file->StoreExtension.toLower();
      const bool isTiff = format == u".tif" || format == u".tiff";  // Good for a question, or the side of a model.
      const bool isPicture = format == u".heic" || (isTiff && !folder->Identifier);
      if (isPicture || UnknownModels.contains(format))
        (isPicture ? pictures : models)
            << file->StoreItem->Path().RelativeTo(root->StoreItem->Path()).value_or(file->StoreItem->Name());
    }
  if (!pictures.isEmpty()) messages << Res::FormatWithEnumeration(pictures, "Mistakes.Photos", "Mistakes.Photo");
  if (!models.isEmpty()) messages << Res::FormatWithEnumeration(models, "Mistakes.Models", "Mistakes.Model");
  if (const auto path = root->StoreItem->DiskPath()) {
    const auto look = ReadDisk(*path, [path] { return Disk::CountUnreadableNames(*path); });
    if (const qsizetype count = co_await ResultOr(look, 0)) messages << Res::Format("Mistakes.Names", count);
  }
  co_return messages.join('\n');
}

}  // namespace Ivra::Core
