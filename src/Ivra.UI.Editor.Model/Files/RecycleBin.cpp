#include "Ivra.UI.Editor.Model/Files/RecycleBin.h"

#include <QFileInfo>
#include <QUuid>

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"

namespace Ivra::UI::Editor::RecycleBin {
namespace {

constexpr Logger logger{"RecycleBin"};

FilePath BinOf(const FilePath& universe) { return universe.Child(Name); }

void Attempt(const FilePath& path, const auto& remove) noexcept {
  try {
    remove(path);
  } catch (const std::exception&) {
    logger.Warn("could not delete " + path.ToString(), std::current_exception());
  }
}

}  // namespace

FilePath NewPlace(const FilePath& universe, const QString& fileName) {
  const FilePath bin = BinOf(universe);
  if (QFileInfo(bin.ToString()).isSymLink()) Disk::Delete(bin);
  // With the folders above it, a universe that is gone for now would come back empty.
  if (!Disk::Exists(bin)) Disk::CreateNewFolder(bin, Disk::IfTaken::Fail);
  return bin.Child(QUuid::createUuid().toString(QUuid::WithoutBraces) + ExtensionOf(fileName));
}

void Clear(const std::vector<FilePath>& places) noexcept {
  for (const FilePath& place : places) Attempt(place, Disk::Delete);
}

void DeleteIfEmpty(const FilePath& universe) noexcept {
  Attempt(BinOf(universe), [](const FilePath& bin) {
    if (!QFileInfo(bin.ToString()).isSymLink() && Disk::Exists(bin) && Disk::List(bin).empty())
      Disk::DeleteEmptyFolder(bin);
  });
}

void Delete(const FilePath& universe) { Disk::Delete(BinOf(universe)); }

}  // namespace Ivra::UI::Editor::RecycleBin
