/*
 * Gathers messages for a universe's author in a fixed order: damaged files, files of unknown
 * format, then the number of unreadable names. The first two come from data already in memory, so
 * the universe must have been built; the count reads the disk.
 */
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
  QStringList messages, unknown;
  // Of five damaged files, the first three are named.
  for (const DamagedFile& file : damagedFiles | std::views::take(atOnce)) messages << file.Message();

  const std::shared_ptr<Resource> root = universe->Resource();
  Resource::List folders = root->AllChildren();
  const bool hasWebPages = Contains(folders | std::views::transform(&Resource::StoreExtension), QString(".html"));
  // AllChildren leaves out the root, whose own files need checking too.
  folders.insert(folders.begin(), root);
  for (const auto& folder : folders) {
    // Filled before the second loop, so the order of files does not matter: an item "letter.pdf"
    // keeps "letter.docx" from being reported.
    QSet<QString> shown;  // A letter may lie beside its PDF.
    for (const auto& file : folder->Children)
      if (file->Type == ResourceType::Item) shown << file->StoreName;
    for (const auto& file : folder->Children) {
      const QString format = file->StoreExtension.toLower();
      // Tools and web pages may need what gets no tile.
      const bool isHelper = folder->Identifier ? SaveAs(format) != u"OBJ" && format != u".heic" && format != u".mkv"
                                               : hasWebPages && format == u".svg";
      if (file->Type == ResourceType::Unknown && !isHelper && !shown.contains(file->StoreName))
        unknown << file->StoreItem->Path().RelativeTo(root->StoreItem->Path()).value_or(file->StoreItem->Name());
    }
  }
  messages << ExplainUnknownFiles(unknown);
  if (const auto path = root->StoreItem->DiskPath()) {
    const auto look = ReadDisk(*path, [path] { return Disk::CountUnreadableNames(*path); });
    // A failed reading counts as 0 and adds no message.
    if (const qsizetype count = co_await ResultOr(look, 0)) messages << Res::Format("Mistakes.Names", count);
  }
  co_return messages.join('\n');
}

}  // namespace Ivra::Core
