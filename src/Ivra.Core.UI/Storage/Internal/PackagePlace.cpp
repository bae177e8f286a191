#include "Ivra.Core.UI/Storage/Internal/PackagePlace.h"

#include "Ivra.Core.UI/Storage/Internal/ProjectFolders.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/ReadDisk.h"

namespace Ivra::Core::UI {
namespace {

using ProjectFolders::MetaDataIn, ProjectFolders::ProjectsIn;

/// The save that the place knows, or one that was made from it. Any other is a copy's, or a colleague's own.
std::optional<Disk::Entry> findIts(const std::vector<Disk::Entry>& packages, const PackagePlace& place) {
  for (const Disk::Entry& each : packages) {
    const ProjectMetaData meta = MetaDataIn(each.Path);
    const bool isMadeFromIt = place.Saves.isEmpty() || meta.Saves.contains(place.Saves.first());
    if (meta.FolderId == place.FolderId && isMadeFromIt) return each;
  }
  return std::nullopt;
}

/// The package of the place's folder, whatever that is called now. Nothing where several could be it.
std::optional<Disk::Entry> findRenamed(const FilePath& projects, const PackagePlace& place) {
  std::optional<Disk::Entry> found;
  if (place.FolderId.isEmpty() || !Disk::Exists(projects)) return found;
  for (const Disk::Entry& folder : Disk::List(projects)) {
    if (!folder.IsFolder) continue;
    for (const std::vector<Disk::Entry>& packages : ProjectsIn(folder.Path)) {
      const auto its = findIts(packages, place);
      if (!its) continue;
      if (found) return std::nullopt;
      found = its;
      break;
    }
  }
  return found;
}

/// Its project's packages in that folder, or else those of one that an earlier version has saved.
std::vector<Disk::Entry> ownPackagesIn(const FilePath& folder, const PackagePlace& place) {
  const auto projects = ProjectsIn(folder);
  for (const std::vector<Disk::Entry>& packages : projects)
    if (findIts(packages, place)) return packages;
  const auto idOf = [](const std::vector<Disk::Entry>& packages) {
    QString id;
    for (const Disk::Entry& each : packages)
      if (id.isEmpty()) id = MetaDataIn(each.Path).FolderId;
    return id;
  };
  for (const QString& id : {place.FolderId, QString()})
    if (const auto its = std::ranges::find(projects, id, idOf); its != projects.end()) return *its;
  return place.FolderId.isEmpty() && !projects.empty() ? projects.front() : std::vector<Disk::Entry>();
}

}  // namespace

PackagePlace PackagePlace::Of(const IProjectFileInfo& package, const QString& folderId) {
  const std::optional<FilePath> path = package.StorageFile()->DiskPath();
  return {.Store = package.Store(),
          .FolderName = package.RelativeId(),
          .FolderId = package.IsExternal() ? QString() : folderId,
          .FileName = package.StorageFile()->Name(),
          .DiskPath = path.value_or(FilePath()).ToString(),
          .Saves = package.Saves()};
}

bool PackagePlace::HasChanged(const FilePath& package) const {
  if (Saves.empty()) return false;
  if (Disk::Exists(package)) {
    const QString save = MetaDataIn(package).Saves.value(0);
    return save.isEmpty() || (save != Saves.first() && save != NextSave);
  }
  const auto folder = Disk::Stat(package.Parent());
  return folder && folder->IsFolder;
}

bool PackagePlace::IsIn(const FilePath& projectFolder) const {
  if (!Disk::Exists(projectFolder)) return false;
  return FolderId.isEmpty() || !ownPackagesIn(projectFolder, *this).empty() || ProjectsIn(projectFolder).empty();
}

std::optional<Disk::Entry> PackagePlace::FindChanged() const {
  const FilePath path(DiskPath), folder = path.Parent();
  if (!FolderName.isEmpty() && !IsIn(folder)) return findRenamed(folder.Parent(), *this);
  const auto packages = FolderName.isEmpty() ? std::vector<Disk::Entry>() : ownPackagesIn(folder, *this);
  const Disk::Entry latest = packages.empty() ? Disk::Stat(path).value_or(Disk::Entry{.Path = path}) : packages[0];
  const bool hasChanged = HasChanged() || (latest.Path != path && HasChanged(latest.Path));
  return hasChanged ? std::optional(latest) : std::nullopt;
}

Task<std::shared_ptr<IIvraFolder>> FindFolderAsync(PackagePlace place, std::shared_ptr<IUniverseInfo> universe) {
  const auto its = universe && place.Store == ProjectStore::Universe ? universe->StorageFolder() : nullptr;
  const QString way = StorageNames::ProjectsFolder + ('/' + place.FolderName);
  if (place.DiskPath.isEmpty()) co_return its ? co_await its->TryGetFolderAsync(way) : nullptr;

  // By way of the universe: its drive may have come back under another path.
  const auto own = its ? its->DiskPath() : std::nullopt;
  const FilePath former = own ? *own / way : FilePath(place.DiskPath).Parent();
  const FilePath found = co_await AskDisk(former, [place, former] {
    const FilePath folder = Disk::Resolve(former.Parent(), former.Name());
    if (place.IsIn(folder)) return folder;
    const auto renamed = findRenamed(folder.Parent(), place);
    return renamed ? renamed->Path.Parent() : FilePath();
  });
  co_return found.IsEmpty() ? nullptr : FolderAt(found);
}

Task<std::shared_ptr<IIvraFile>> FindPackageAsync(PackagePlace place, std::shared_ptr<IIvraFolder> projectFolder) {
  if (const auto path = projectFolder->DiskPath()) {
    const auto packages = co_await ReadDisk(*path, [place, path] { return ownPackagesIn(*path, place); });
    co_return packages.empty() ? nullptr : FileAt(packages.front().Path);
  }
  const auto projects = co_await ProjectFolders::ProjectsInAsync(projectFolder);
  co_return projects.empty() ? nullptr : projects.front().front();
}

}  // namespace Ivra::Core::UI
