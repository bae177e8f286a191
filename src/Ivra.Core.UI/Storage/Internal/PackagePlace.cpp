#include "Ivra.Core.UI/Storage/Internal/PackagePlace.h"

#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"

namespace Ivra::Core::UI {

PackagePlace PackagePlace::Of(const IProjectFileInfo& package) {
  const std::optional<FilePath> path = package.StorageFile()->DiskPath();
  const QDateTime date = package.DateModified();
  return {.Store = package.Store(),
          .FolderName = package.RelativeId(),
          .FileName = package.StorageFile()->Name(),
          .DiskPath = path.value_or(FilePath()).ToString(),
          .Dates = path && date.isValid() ? std::vector{date.toMSecsSinceEpoch()} : std::vector<qint64>()};
}

bool PackagePlace::HasChanged(const FilePath& package) const {
  if (Dates.empty()) return false;
  if (const auto file = Disk::Stat(package)) return std::ranges::count(Dates, file->ModifiedMs) == 0;
  const auto folder = Disk::Stat(package.Parent());
  return folder && folder->IsFolder;
}

Task<std::shared_ptr<IIvraFolder>> FindFolderAsync(PackagePlace place, std::shared_ptr<IUniverseInfo> universe) {
  if (universe && universe->StorageFolder() && place.Store == ProjectStore::Universe) {
    // By way of the universe: its drive may have come back under another path.
    const QString path = StorageNames::ProjectsFolder + ('/' + place.FolderName);
    if (const auto folder = co_await universe->StorageFolder()->TryGetFolderAsync(path)) co_return folder;
  }
  const auto item = place.DiskPath.isEmpty() ? nullptr : co_await TryGetItemAtAsync(FilePath(place.DiskPath).Parent());
  co_return item ? item->AsFolder() : nullptr;
}

}  // namespace Ivra::Core::UI
