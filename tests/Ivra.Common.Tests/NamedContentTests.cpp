/*
 * Looks up items and files by a name that a person may have written loosely. Each case writes
 * files to a fresh folder, mirrors it as a tree of items and runs three searches with the same
 * text: for a file, for an item, and for an item in exact letter case.
 */
#include <gtest/gtest.h>

#include "Ivra.Common/Data/NamedContent.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

// Calls itself for each child, so the item tree has the same shape as the folders on the disk.
std::shared_ptr<Item> itemOf(const std::shared_ptr<IIvraStoreItem>& stored) {
  const auto item = std::make_shared<Item>();
  item->Setup({.Resource = std::make_shared<Resource>(ResourceType::Item, stored)});
  if (const auto folder = stored->AsFolder())
    for (const auto& child : WaitFor(folder->GetItemsAsync())) item->Content().Add(itemOf(child));
  return item;
}

TEST(NamedContent, IsFoundWithItsExtensionOrWithoutAndBehindItsNumber) {
  // The file search goes down into folders, the item search sees direct children only, so
  // "Pictures/Sea.png" gives a file but no item. A leading number such as "2 - " is skipped in the
  // comparison but stays in the name returned. With "g", the small letter occurs only in the
  // extension of G.png, which must not count as a match in exact case. Empty text finds nothing.
  const struct {
    const char* Why;
    QStringList Files;
    QString Wanted, File, Item, ItemInThatCase;
  } cases[] = {
      {"as it is", {"Sea.jpg", "Sea.png"}, "sea.PNG", "Sea.png", "Sea.png", ""},
      {"without its extension", {"Sea.png"}, " Sea ", "Sea.png", "Sea.png", "Sea.png"},
      {"in a folder", {"Pictures/Sea.png"}, "Sea.png", "Sea.png", "", ""},
      {"in one that was numbered", {"1 - Pictures/2 - Sea.png"}, "Sea.png", "2 - Sea.png", "", ""},
      {"in two that were", {"Big/1 - Sea.png", "Small/2 - Sea.png"}, "Sea.png", "1 - Sea.png", "", ""},
      {"numbered", {"1 - Sea.png", "2 - Sky.png"}, "Sea.png", "1 - Sea.png", "1 - Sea.png", "1 - Sea.png"},
      {"numbered, in another case", {"1 - Sea.png"}, "sea", "1 - Sea.png", "1 - Sea.png", ""},
      {"in another case, which its extension has", {"G.png"}, "g", "G.png", "G.png", ""},
      {"not hidden by a folder", {"1 - Sea/a.txt", "Sea.png"}, "Sea.png", "Sea.png", "Sea.png", "Sea.png"},
      {"with accents stored otherwise",
       {"E\u0301te\u0301.png"},
       "\u00C9t\u00E9",
       "E\u0301te\u0301.png",
       "E\u0301te\u0301.png",
       "E\u0301te\u0301.png"},
      {"nothing", {"Sea.png"}, "", "", "", ""},
  };
  for (const auto& c : cases) {
    const TempFolder disk;
    for (const QString& name : c.Files) disk.Write(name);
    const auto item = itemOf(disk.Folder());
    const auto nameOf = [](const auto& found) { return found ? found->Resource()->StoreItem->Name() : QString(); };
    const auto file = Common::FindNamedFile(*item, c.Wanted);
    EXPECT_EQ(file ? file->Name() : QString(), c.File) << c.Why;
    EXPECT_EQ(nameOf(Common::FindNamedItem(*item, c.Wanted)), c.Item) << c.Why;
    EXPECT_EQ(nameOf(Common::FindNamedItem(*item, c.Wanted, Qt::CaseSensitive)), c.ItemInThatCase) << c.Why;
  }
}

}  // namespace
}  // namespace Ivra::Testing
