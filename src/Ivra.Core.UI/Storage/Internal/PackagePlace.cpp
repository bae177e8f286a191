#include "Ivra.Core.UI/Storage/Internal/PackagePlace.h"

#include "Ivra.Core.UI/Storage/Internal/ProjectFolders.h"
#include "Ivra.Core.UI/Storage/Package/ProjectPackager.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"

namespace Ivra::Core::UI {
namespace {

std::vector<Disk::Entry> packagesIn(const FilePath& projectFolder) {
  std::vector<Disk::Entry> packages = Disk::List(projectFolder);
  std::erase_if(packages,
                [](const auto& each) { return each.IsFolder || !ProjectFolders::IsPackage(each.Path.Name()); });
  return packages;
}

QString folderIdIn(const FilePath& package) {
  try {
    return ProjectPackager::ReadProjectPackageInfo(Framework::OpenBlocking(package)).Meta.FolderId;
  } catch (const Exception&) {  // It is damaged, or just being replaced.
    return {};
  }
}

/// The package of the project folder that has that identifier. Nothing where several have it: some are copies.
std::optional<Disk::Entry> findRenamed(const FilePath& projects, const QString& folderId) {
  std::optional<Disk::Entry> found;
  if (folderId.isEmpty() || !Disk::Exists(projects)) return found;
  for (const Disk::Entry& folder : Disk::List(projects)) {
    if (!folder.IsFolder) continue;
    for (const Disk::Entry& package : packagesIn(folder.Path)) {
      if (folderIdIn(package.Path) != folderId) continue;
      if (found) return std::nullopt;
      found = package;
    }
  }
  return found;
}

}  // namespace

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

std::optional<Disk::Entry> PackagePlace::FindChanged() const {
  const FilePath path(DiskPath), folder = path.Parent();
  if (!FolderName.isEmpty() && !Disk::Exists(folder)) return findRenamed(folder.Parent(), FolderId);
  if (!HasChanged() && !IsFoundAgain) return std::nullopt;
  if (const auto file = Disk::Stat(path)) return file;
  const std::vector<Disk::Entry> packages = FolderName.isEmpty() ? std::vector<Disk::Entry>() : packagesIn(folder);
  return packages.size() == 1 ? packages.front() : Disk::Entry{.Path = path};
}

Task<std::shared_ptr<IIvraFolder>> FindFolderAsync(PackagePlace place, std::shared_ptr<IUniverseInfo> universe) {
  const FilePath former = FilePath(place.DiskPath).Parent();
  FilePath projects = former.Parent();
  if (universe && universe->StorageFolder() && place.Store == ProjectStore::Universe) {
    // By way of the universe: its drive may have come back under another path.
    const QString path = StorageNames::ProjectsFolder + ('/' + place.FolderName);
    if (const auto folder = co_await universe->StorageFolder()->TryGetFolderAsync(path)) co_return folder;
    if (const auto own = universe->StorageFolder()->DiskPath()) projects = *own / StorageNames::ProjectsFolder;
  }
  if (place.DiskPath.isEmpty()) co_return nullptr;
  if (const auto item = co_await TryGetItemAtAsync(former)) co_return item->AsFolder();
  if (place.FolderId.isEmpty()) co_return nullptr;
  const auto renamed =
      co_await AskDisk(projects, [projects, id = place.FolderId] { return findRenamed(projects, id); });
  co_return renamed ? FolderAt(renamed->Path.Parent()) : nullptr;
}

}  // namespace Ivra::Core::UI
