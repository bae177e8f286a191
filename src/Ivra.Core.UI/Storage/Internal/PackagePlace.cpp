#include "Ivra.Core.UI/Storage/Internal/PackagePlace.h"

#include "Ivra.Core.UI/Storage/Internal/ProjectFolders.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Framework/Core/Async/ResultOr.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/ReadDisk.h"

namespace Ivra::Core::UI {
namespace {

using ProjectFolders::ProjectsIn, ProjectFolders::StoredPackage;
using Packages = std::vector<StoredPackage>;

/// The save that the place knows, or one that was made from it. Any other is a copy's, or a colleague's own.
const StoredPackage* findIts(const Packages& packages, const PackagePlace& place) {
  for (const StoredPackage& each : packages) {
    const bool isMadeFromIt = place.Saves.isEmpty() || each.Meta().Saves.contains(place.Saves.first());
    if (each.Meta().FolderId == place.FolderId && isMadeFromIt) return &each;
  }
  return nullptr;
}

/// The package of the place's folder, whatever that is called now. Nothing where several could be it.
std::optional<StoredPackage> findRenamed(const FilePath& projects, const PackagePlace& place) {
  std::optional<StoredPackage> found;
  if (place.FolderId.isEmpty() || !Disk::Exists(projects)) return found;
  for (const Disk::Entry& folder : Disk::List(projects)) {
    if (!folder.IsFolder) continue;
    for (const Packages& packages : ProjectsIn(folder.Path)) {
      const StoredPackage* its = findIts(packages, place);
      if (!its) continue;
      if (found) return std::nullopt;
      found = *its;
      break;
    }
  }
  return found;
}

/// Its project's packages in that folder, or else those of one that an earlier version has saved. Nothing where the
/// folder is gone, or another project's by now.
std::optional<Packages> ownPackagesIn(const FilePath& folder, const PackagePlace& place) {
  const auto likeness = [&place](const Packages& packages) {  // 0 for another project.
    if (findIts(packages, place)) return 3;
    const auto named = std::ranges::find_if(packages, [](const auto& each) { return !each.Meta().FolderId.isEmpty(); });
    const QString id = named == packages.end() ? QString() : named->Meta().FolderId;
    return id == place.FolderId ? 2 : id.isEmpty() || place.FolderId.isEmpty() ? 1 : 0;
  };
  if (!Disk::Exists(folder)) return std::nullopt;
  const auto projects = ProjectsIn(folder);
  if (projects.empty()) return Packages();  // Its package was deleted alone.
  const Packages& its = *std::ranges::max_element(projects, {}, likeness);
  return likeness(its) > 0 ? std::optional(its) : std::nullopt;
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

PackageFate PackagePlace::FateOf(const QStringList& saves) const {
  const QString known = Saves.value(0), save = saves.value(0);
  if (saves.isEmpty() ? Saves.isEmpty() : save == known || NextSaves.contains(save)) return PackageFate::Unchanged;
  return saves.contains(known) ? PackageFate::MadeFromOurs : PackageFate::MadeWithoutOurs;
}

bool PackagePlace::HasChanged() const {
  const FilePath path(DiskPath);
  if (Disk::Exists(path)) return FateOf(ProjectFolders::MetaDataIn(path).Saves) != PackageFate::Unchanged;
  const auto folder = Disk::Stat(path.Parent());
  return !Saves.isEmpty() && folder && folder->IsFolder;
}

PackagePlace::Found PackagePlace::Look() const {
  using enum PackageFate;
  const FilePath path(DiskPath), folder = path.Parent();
  const auto packages = FolderName.isEmpty() ? Packages() : ownPackagesIn(folder, *this);
  if (!packages) {
    const auto renamed = findRenamed(folder.Parent(), *this);
    if (!renamed) return {Deleted};
    const PackageFate fate = FateOf(renamed->Meta().Saves);
    return {fate == Unchanged ? Renamed : fate, renamed};
  }
  if (!Disk::Exists(folder)) return {Deleted};
  const StoredPackage latest =
      packages->empty() ? Disk::Stat(path).value_or(Disk::Entry{.Path = path}) : packages->front();
  const PackageFate fate = FateOf(latest.Meta().Saves);
  if (fate != Unchanged) return {fate, latest};
  return latest.File.Path != path && HasChanged() ? Found{Renamed, latest} : Found();
}

Task<std::shared_ptr<IIvraFolder>> FindFolderAsync(PackagePlace place, std::shared_ptr<IUniverseInfo> universe) {
  const auto its = universe && place.Store == ProjectStore::Universe ? universe->StorageFolder() : nullptr;
  const QString way = StorageNames::ProjectsFolder + ('/' + place.FolderName);
  if (place.DiskPath.isEmpty()) {
    const auto folder = its ? co_await its->TryGetFolderAsync(way) : nullptr;
    if (folder) ProjectFolders::ListAnew(folder);
    co_return folder;
  }

  // By way of the universe, as its drive may have come back under another path, and where it lay: what was recovered
  // and saved without its universe is not in there.
  std::vector<FilePath> places{FilePath(place.DiskPath).Parent()};
  if (const auto own = its ? its->DiskPath() : std::nullopt; own && *own / way != places[0])
    places.insert(places.begin(), *own / way);
  FilePath likely;
  for (const FilePath& former : places) {
    const auto look = AskDisk(former, [place, former] {
      const FilePath folder = Disk::Resolve(former.Parent(), former.Name());
      if (const auto packages = ownPackagesIn(folder, place))
        return std::pair(folder, findIts(*packages, place) != nullptr);
      const auto renamed = findRenamed(folder.Parent(), place);
      return std::pair(renamed ? renamed->File.Path.Parent() : FilePath(), renamed.has_value());
    });
    const auto [found, isSure] = co_await ResultOr(look, {});
    if (isSure) co_return FolderAt(found);
    if (likely.IsEmpty()) likely = found;
  }
  co_return likely.IsEmpty() ? nullptr : FolderAt(likely);
}

Task<std::shared_ptr<IIvraFile>> FindPackageAsync(PackagePlace place, std::shared_ptr<IIvraFolder> projectFolder) {
  if (const auto path = projectFolder->DiskPath()) {
    const auto packages = co_await ReadDisk(*path, [place, path] { return ownPackagesIn(*path, place); });
    co_return packages && !packages->empty() ? FileAt(packages->front().File.Path) : nullptr;
  }
  const auto projects = co_await ProjectFolders::ProjectsInAsync(projectFolder);
  co_return projects.empty() ? nullptr : projects.front().front();
}

}  // namespace Ivra::Core::UI
