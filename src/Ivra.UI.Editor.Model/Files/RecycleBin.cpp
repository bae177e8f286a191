/*
 * Hands out places in a bin folder and removes them again. `NewPlace` makes the bin when it is
 * first needed but only names the place; the caller puts the file there. Deleting goes through
 * `Attempt`, which turns a failure into a warning, so that one stubborn file does not keep `Clear`
 * from the rest.
 */
#include "Ivra.UI.Editor.Model/Files/RecycleBin.h"

#include <QUuid>

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"

namespace Ivra::UI::Editor::RecycleBin {
namespace {

constexpr Logger logger{"RecycleBin"};

void Attempt(const FilePath& path, const auto& remove) noexcept {
  try {
    remove(path);
  } catch (const std::exception&) {
    logger.Warn("could not delete " + path.ToString(), std::current_exception());
  }
}

}  // namespace

FilePath NewPlace(const FilePath& bin, const QString& fileName) {
  // With the folders above it, a universe that is gone for now would come back empty.
  if (!Disk::Exists(bin)) Disk::CreateNewFolder(bin, Disk::IfTaken::Fail);
  return bin.Child(QUuid::createUuid().toString(QUuid::WithoutBraces) + ExtensionOf(fileName));
}

void Clear(const std::vector<FilePath>& places) noexcept {
  for (const FilePath& place : places) Attempt(place, Disk::Delete);
}

void DeleteIfEmpty(const FilePath& bin) noexcept {
  Attempt(bin, [](const FilePath& folder) {
    // A bin that was never made is passed over without a warning, and one that still holds
    // something stays.
    if (Disk::Exists(folder) && Disk::List(folder).empty()) Disk::DeleteEmptyFolder(folder);
  });
}

}  // namespace Ivra::UI::Editor::RecycleBin
