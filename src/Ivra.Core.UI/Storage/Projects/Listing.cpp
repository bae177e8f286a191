// Finding stored projects, and reading what they say of themselves.
#include "Ivra.Core.UI/Storage/AppStorageService.h"
#include "Ivra.Core.UI/Storage/Internal/ProjectFolders.h"
#include "Ivra.Core.UI/Storage/Package/ProjectPackager.h"
#include "Ivra.Core.UI/Storage/Projects/ProjectFileInfo.h"
#include "Ivra.Core.UI/Storage/Projects/ProjectListing.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Core.UI/Storage/Universes/UniverseInfo.h"
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/Tools.h"

namespace Ivra::Core::UI {
namespace {

using namespace ProjectFolders;
using ProjectFile = std::shared_ptr<IProjectFileInfo>;

/// One "_projects" of a universe.
struct Shelf {
  std::shared_ptr<IUniverseInfo> Universe;
  ProjectStore Store;
  Folder Projects;
};

/// The local ones first.
Task<std::vector<Shelf>> shelvesOfAsync(std::shared_ptr<IUniverseInfo> universe, bool anySource) {
  std::vector<Shelf> shelves;
  const auto add = [&](ProjectStore store, Folder projects) {
    if (projects) shelves.push_back({universe, store, std::move(projects)});
  };

  if (const auto item = co_await AskForItemAsync(LocalProjectsRoot()); item && item->AsFolder()) {
    const Folder root = item->AsFolder();
    const QString path = LocalProjectsPath(*universe);
    if (anySource) {
      for (const Folder& source : co_await root->GetFoldersAsync())
        add(ProjectStore::Local, co_await source->TryGetFolderAsync(path.section(u'/', 1)));
    } else {
      add(ProjectStore::Local, co_await root->TryGetFolderAsync(path));
    }
    if (universe->IsEmpty())
      for (const QString& lost : co_await LostProjectsPathsAsync(universe->Source()))
        add(ProjectStore::Local, co_await root->TryGetFolderAsync(lost));
  }
  if (const Folder own = universe->StorageFolder())
    add(ProjectStore::Universe, co_await own->TryGetFolderAsync(StorageNames::ProjectsFolder));
  co_return shelves;
}

/// The latest first. A folder that cannot be read costs only itself.
Task<std::vector<ProjectFile>> projectsInAsync(Shelf shelf, Folder folder) {
  std::vector<ProjectFile> files;
  try {
    for (const auto& packages : co_await ProjectsInAsync(folder))
      files.push_back(std::make_shared<ProjectFileInfo>(shelf.Universe, shelf.Store, packages.front(), folder->Name(),
                                                        co_await packages.front()->GetBasicPropertiesAsync()));
  } catch (const Exception&) {
    logger.Warn("Could not read project folder " + folder->Path().ToString(), std::current_exception());
  }
  co_return files;
}

/// For the pool: the latest package of each project in those of these that are folders.
std::vector<Disk::Entry> packagesOf(const std::vector<Disk::Entry>& folders, const std::stop_token& token) {
  std::vector<Disk::Entry> packages;
  for (const Disk::Entry& folder : folders) {
    if (!folder.IsFolder || token.stop_requested()) continue;
    try {
      for (const auto& project : ProjectsIn(folder.Path)) packages.push_back(project.front().File);
    } catch (const Exception&) {
      logger.Warn("Could not read project folder " + folder.Path.ToString(), std::current_exception());
    }
  }
  return packages;
}

/// One trip for a hundred projects, instead of two for each.
Task<std::vector<ProjectFile>> projectsOnDiskAsync(Shelf shelf, FilePath path, std::stop_token token) {
  constexpr qsizetype batchSize = 100;
  const std::vector<Disk::Entry> folders = co_await ReadDisk(path, [path] { return Disk::List(path); });
  std::vector<Task<std::vector<Disk::Entry>>> batches;
  for (auto next = folders.begin(); next != folders.end();) {
    const auto first = std::exchange(next, std::ranges::next(next, batchSize, folders.end()));
    batches.push_back(ReadDisk(path, [batch = std::vector(first, next), token] { return packagesOf(batch, token); }));
  }

  const auto rules = CanBeUnbrokered(path) ? IvraItemImplementation::Unbrokered : IvraItemImplementation::Brokered;
  std::vector<ProjectFile> files;
  TimeSlice slice;
  for (const auto& batch : batches) {
    for (const Disk::Entry& package : co_await batch) {
      const QDateTime date = package.Modified();
      files.push_back(std::make_shared<ProjectFileInfo>(shelf.Universe, shelf.Store, FileAt(package.Path, rules),
                                                        package.Path.Parent().Name(),
                                                        IvraBasicProperties{date, date, package.Size}));
    }
    co_await slice.GiveWayAsync();
  }
  co_return files;
}

Task<std::vector<ProjectFile>> projectsOnAsync(Shelf shelf, std::stop_token token) {
  if (const auto path = shelf.Projects->DiskPath()) co_return co_await projectsOnDiskAsync(shelf, *path, token);

  std::vector<Task<std::vector<ProjectFile>>> looks;
  for (const Folder& folder : co_await shelf.Projects->GetFoldersAsync()) {
    if (token.stop_requested()) break;
    looks.push_back(projectsInAsync(shelf, folder));
  }
  std::vector<ProjectFile> files;
  for (const auto& look : looks) std::ranges::move(co_await look, std::back_inserter(files));
  co_return files;
}

Task<ProjectFile> searchAsync(Shelf shelf, QString relativeId, int maxLength, std::stop_token token) {
  const Task<Folder> exact = shelf.Projects->TryGetFolderAsync(Tools::GetSafeFilename(relativeId));
  if (co_await FailureOf(exact))
    logger.Warn("project folder path too long: " + shelf.Projects->Path().ToString() + u'/' + relativeId + u'/');
  else if (const Folder folder = exact.Result()) {
    const std::vector<ProjectFile> found = co_await projectsInAsync(shelf, folder);
    const auto namesake = std::ranges::find(found, folder->Name(), &IProjectFileInfo::Name);
    co_return namesake != found.end() ? *namesake : found.empty() ? nullptr : found.front();
  }

  // Its folder's name may have been cut or numbered, or have stayed when the project was renamed while it was open.
  const QString prefix = Tools::GetSafeFilename(relativeId, maxLength);
  for (const ProjectFile& file : co_await projectsOnAsync(shelf, token)) {
    if (token.stop_requested() || !(file->RelativeId().startsWith(prefix) || file->Name() == prefix)) continue;
    const Task<ProjectInfo> project = file->GetProjectAsync();
    if (!co_await FailureOf(project) && project.Result().Name == relativeId) co_return file;
  }
  co_return nullptr;
}

ProjectInfo describe(const ProjectPackager::PackageInfo& package, const ProjectFile& file) {
  ProjectInfo project = DescribeProject(package.Meta, file->Universe(), file);
  if (!package.Thumbnail.isEmpty()) project.Thumbnail = std::make_shared<ImageInfo>(package.Thumbnail);
  return project;
}

}  // namespace

Task<std::vector<ProjectFile>> GetProjectFilesInfoAsync(std::shared_ptr<IUniverseInfo> universe, bool anySource,
                                                        std::stop_token token) {
  std::vector<ProjectFile> files;
  for (const Shelf& shelf : co_await shelvesOfAsync(universe, anySource))
    std::ranges::move(co_await projectsOnAsync(shelf, token), std::back_inserter(files));
  if (token.stop_requested()) files.clear();
  co_return files;
}

Task<ProjectFile> FindProjectFileInfoAsync(std::shared_ptr<IUniverseInfo> universe, QString relativeId,
                                           int maxNameLength, std::stop_token token) {
  if (!universe->StorageFolder()) co_return nullptr;
  for (const Shelf& shelf : co_await shelvesOfAsync(universe, /*anySource=*/false)) {
    const ProjectFile found = co_await searchAsync(shelf, relativeId, maxNameLength, token);
    if (token.stop_requested()) break;
    if (found) co_return found;
  }
  co_return nullptr;
}

Task<ProjectInfo> ReadProjectInfoAsync(ProjectFile file) {
  co_return describe(co_await ReadPackageAsync(file->StorageFile(), ProjectPackager::ReadProjectPackageInfo), file);
}

Task<std::vector<ProjectFile>> AppStorageService::GetProjectsOfDrivesAwayAsync(
    std::shared_ptr<IUniverseInfo> universe, std::vector<std::shared_ptr<IUniverseSource>> sources) {
  using enum UniverseOrigin;  // Saved again without its drive, a package names the documents, or no place at all.
  const QStringList origins{NameOf(RemovableDevice), NameOf(Local), NameOf(None)};
  std::vector<ProjectFile> files;
  const auto item = co_await AskForItemAsync(LocalProjectsRoot());
  if (!item || !item->AsFolder()) co_return files;
  for (const Folder& away : co_await item->AsFolder()->GetFoldersAsync()) {
    if (std::ranges::any_of(sources, [&](const auto& each) { return LocalProjectsOf(*each) == away->Path(); }))
      continue;
    for (const Folder& lost : co_await away->GetFoldersAsync())
      if (const Folder projects = co_await lost->TryGetFolderAsync(StorageNames::ProjectsFolder))
        for (const ProjectFile& file : co_await projectsOnAsync({universe, ProjectStore::Local, projects}, {}))
          if (origins.contains((co_await MetaDataOfAsync(file->StorageFile())).UId.section(u'/', 0, 0)))
            files.push_back(file);
  }
  co_return files;
}

Task<ProjectInfo> AppStorageService::ReadExternalPackageAsync(File file, FindUniverse findUniverse) {
  if (!IsPackage(file->Name())) throw ArgumentException("Only .kova file extension is supported");
  const auto package = co_await ReadPackageAsync(file, ProjectPackager::ReadProjectPackageInfo);

  std::shared_ptr<IUniverseInfo> universe;
  if (findUniverse) universe = co_await findUniverse(package.Meta.UniverseUId());
  if (!universe) universe = UniverseInfo::DefaultEmptyUniverse();
  co_return describe(package, co_await ProjectFileInfo::CreateFromExternalAsync(file, universe));
}

}  // namespace Ivra::Core::UI
