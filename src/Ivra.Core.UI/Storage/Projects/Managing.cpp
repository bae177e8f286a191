// Renaming, deleting and exporting stored projects.
#include "Ivra.Core.UI/Model/Import/UniqueName.h"
#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.Core.UI/Storage/AppStorageService.h"
#include "Ivra.Core.UI/Storage/Internal/MissingFiles.h"
#include "Ivra.Core.UI/Storage/Internal/ProjectFolders.h"
#include "Ivra.Core.UI/Storage/Internal/Session.h"
#include "Ivra.Core.UI/Storage/Package/ProjectPackager.h"
#include "Ivra.Core.UI/Storage/Projects/ProjectFileInfo.h"
#include "Ivra.Core.UI/Storage/Projects/ProjectListing.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Framework/Core/Async/ResultOr.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Async/UserAction.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"
#include "Ivra.Framework/Storage/ReadDisk.h"
#include "Ivra.Framework/Storage/WriteDisk.h"

namespace Ivra::Core::UI {
namespace {

using namespace ProjectFolders;

/// The file itself if it lies on a disk, else a copy of it in the work folder.
Task<FilePath> onDiskAsync(File file, Folder work) {
  if (const std::optional<FilePath> path = file->DiskPath()) co_return *path;
  co_return (co_await file->CopyAsync(work, file->Name(), NameCollisionOption::ReplaceExisting))->Path();
}

/// Into what is there now, unless another project has the place of the one that was listed. Where a colleague saves
/// while that is written anew, it is read once more.
Task<File> writeNameAsync(Folder folder, PackagePlace listed, QString name) {
  const auto cloud = std::dynamic_pointer_cast<IIvraCloudFolder>(folder);
  const AlreadyExistsException changed(Res::Get("Storage.PackageChanged"));
  for (int tries = 1;; ++tries) {
    const bool isLast = tries == 3;
    if (cloud && !isLast)
      co_await cloud->UpdateChildrenAsync();  // The upload replaces only the version that this lists.
    else
      ListAnew(folder);  // The cloud may not know its own versions.
    const File package = co_await folder->GetFileAsync(listed.FileName);
    const Folder work = package->DiskPath() ? nullptr : co_await CreateWorkFolderAsync();
    const std::exception_ptr failure = co_await FailureOf(InvokeAsync([&]() -> Task<> {
      const FilePath path = co_await onDiskAsync(package, work);
      if (work && package->Attributes().testFlag(Framework::FileAttribute::LocallyIncomplete))
        throw changed;  // What somebody has saved can't be had, and the copy is older.
      const auto savesIn = [path] { return MetaDataIn(path).Saves; };
      const QStringList saves = co_await ReadDisk(path, savesIn);
      if (listed.FateOf(saves) == PackageFate::MadeWithoutOurs) throw PackageChangedException();
      const ZipWriter renamed = co_await ReadDisk(path, [=] { return ProjectPackager::RenameProject(path, name); });
      co_await WritePackageAsync(renamed, folder, listed.FileName, {}, [=] {
        if (savesIn() != saves) throw changed;
      });
    }));
    co_await DiscardAsync(work);
    if (!failure) co_return package;
    if (isLast || !Framework::Is<AlreadyExistsException>(failure)) std::rethrow_exception(failure);
  }
}

Task<> renameAsync(std::shared_ptr<IIvraStoreItem> item, QString name, NameCollisionOption option) {
  return item->Name() == name ? CompletedTask() : item->RenameAsync(name, option);
}

/// Nothing is copied, so nothing is left behind. After each of the three steps the project is whole, and there once.
/// A folder that holds another project, too, keeps its name.
Task<std::shared_ptr<IProjectFileInfo>> renameStoredAsync(std::shared_ptr<IProjectFileInfo> old, QString name,
                                                          int maxLength, bool withFolder) {
  const Subscription waiting = UserAction::Begin();  // Else a cloud that is merely slow counts as away.
  // Handles of our own, since renaming changes them.
  Folder folder = co_await FolderOfAsync(old->StorageFile());
  if (!old->IsExternal()) folder = co_await (co_await FolderOfAsync(folder))->GetFolderAsync(folder->Name());
  const QString oldFileName = old->StorageFile()->Name();
  const FilePath oldFolder = folder->Path();

  const File package = co_await writeNameAsync(folder, PackagePlace::Of(*old), name);
  // A package of that name is a stranger's, or what a colleague has saved there with an earlier version.
  co_await renameAsync(package, PackageName(name, maxLength), NameCollisionOption::GenerateUniqueName);
  if (withFolder && !old->IsExternal() && (co_await ProjectsInAsync(folder)).size() == 1) {
    const auto failure = co_await FailureOf(
        renameAsync(folder, ProjectFolderName(name, maxLength), NameCollisionOption::GenerateUniqueName));
    if (failure) {
      co_await FailureOf(
          renameAsync(package, oldFileName, NameCollisionOption::FailIfExists));  // For those who hold it.
      std::rethrow_exception(failure);
    }
    co_await RunInBackground([old = oldFolder, now = folder->Path()] { MissingFiles::Follow(old, now); });
  }
  co_return co_await ProjectFileInfo::CreateAsync(old->Universe(), old->Store(),
                                                  co_await folder->GetFileAsync(package->Name()),
                                                  old->IsExternal() ? QString() : folder->Name(), old->Saves());
}

/// Also from where earlier versions kept them: loose beside the package, and in "_captures".
/// Nobody could reach a capture that the state does not name, and its user may have closed it for good reason.
Task<> addFilesOfAsync(ZipWriter& package, Folder projectFolder, QByteArray state) {
  using namespace StorageNames;
  std::vector<File> loose = co_await projectFolder->GetFilesAsync();
  std::erase_if(loose, [](const File& file) { return IsPackage(file->Name()); });

  // Of two files with one name the later stays.
  co_await ProjectPackager::AddFilesAsync(package, ImportedFolder, loose);
  co_await ProjectPackager::AddFilesAsync(package, ImportedFolder,
                                          co_await FilesInAsync(projectFolder, ImportedFolder));
  co_await ProjectPackager::AddFilesAsync(package, CapturesFolder, co_await FilesInAsync(projectFolder, "_captures"));
  std::vector<File> captures = co_await FilesInAsync(projectFolder, CapturesFolder);
  std::erase_if(captures, [&](const File& file) { return !MayBeNamedIn(state, file->Name()); });
  co_await ProjectPackager::AddFilesAsync(package, CapturesFolder, captures);
}

}  // namespace

Task<ProjectInfo> AppStorageService::RenameProjectAsync(ProjectInfo project, QString newName) {
  if (!project.ProjectFile) throw InvalidOperationException("A project that was never saved cannot be renamed.");
  const Subscription turn = co_await _packageLock.LockAsync(), hold = co_await _sessionLock.LockAsync();
  const auto open = _session && _session->IsInUse() ? _session->Owner.lock() : nullptr;
  const auto its = open ? open->LastSavedFileInfo() : nullptr;
  if (its && its->StorageFile()->Path() == project.ProjectFile->StorageFile()->Path())
    co_return co_await RenameProjectAsync(open, newName);

  co_return co_await ReadProjectInfoAsync(
      co_await renameStoredAsync(project.ProjectFile, newName, _settings().MaxProjectNameLength, /*withFolder=*/true));
}

Task<ProjectInfo> AppStorageService::RenameProjectAsync(std::shared_ptr<Project> project, QString newName) {
  const Subscription turn = co_await _packageLock.LockAsync(), hold = co_await _sessionLock.LockAsync();
  const auto old = project->LastSavedFileInfo();
  if (!old) throw InvalidOperationException("A project that was never saved cannot be renamed.");

  const auto session = sessionOf(*project);
  const auto file = co_await renameStoredAsync(old, newName, _settings().MaxProjectNameLength, /*withFolder=*/false);
  project->SetName(newName);
  project->SetFile(file);
  if (session) {
    session->Place = PackagePlace::Of(*file, session->Place->FolderId);
    SessionRecord record = SessionRecord::Of(*project);
    record.Unsafe = !session->IsSafe();
    co_await session->WriteRecordAsync(*project, record);
  }
  co_return co_await ReadProjectInfoAsync(file);
}

Task<> AppStorageService::FollowUniverseAsync(std::shared_ptr<IUniverseInfo> before,
                                              std::shared_ptr<IUniverseInfo> now) {
  const FilePath own = now->StorageFolder()->Path();
  co_await WriteDisk({own}, [former = before->StorageFolder()->Path(), own, from = LocalProjectsPath(*before),
                             to = LocalProjectsPath(*now)] {
    if (const FilePath projects = Disk::Resolve(own, StorageNames::ProjectsFolder); Disk::Exists(projects))
      for (const Disk::Entry& project : Disk::List(projects))
        MissingFiles::Follow(former / *project.Path.RelativeTo(own), project.Path);

    const FilePath old = Disk::Resolve(LocalProjectsRoot(), from), renamed = Disk::Resolve(LocalProjectsRoot(), to);
    if (old == renamed || !Disk::Exists(old)) return;
    Disk::CreateFolder(renamed);  // An earlier universe of that name may have left some there.
    for (const Disk::Entry& project : Disk::List(old)) {
      const FilePath place = Disk::UniquePath(renamed / project.Path.Name(), project.IsFolder);
      Disk::Move(project.Path, place, Disk::IfTaken::Fail);
      MissingFiles::Follow(project.Path, place);
    }
    Disk::Delete(old);
  });
}

Task<bool> AppStorageService::HasLocalProjectsAsync(std::shared_ptr<IUniverseSource> source) {
  co_return co_await RunInBackground([folder = LocalProjectsOf(*source)] {
    const auto isPackage = [](const Disk::Entry& each) { return IsPackage(each.Path.Name()); };
    return Disk::Exists(folder) && std::ranges::any_of(Disk::ListDeep(folder), isPackage);
  });
}

Task<> DeleteProjectAsync(std::shared_ptr<IProjectFileInfo> file) {
  if (file->IsExternal()) {
    logger.Info(Format("Delete project file {0}", file->StorageFile()->Path().ToString()));
    co_return co_await file->StorageFile()->DeleteAsync();
  }
  const Folder folder = co_await FolderOfAsync(file->StorageFile());
  const auto projects = co_await ProjectsInAsync(folder);
  if (projects.size() > 1) {  // The others may need any of the files beside it.
    const QString name = file->StorageFile()->Name();
    for (const std::vector<File>& packages : projects)
      if (std::ranges::count(packages, name, &IIvraFile::Name) > 0)
        for (const File& each : packages) {
          logger.Info(Format("Delete project file {0}", each->Path().ToString()));
          co_await each->DeleteAsync();
        }
    co_return;
  }
  logger.Info(Format("Delete project folder {0}", folder->Path().ToString()));
  co_await folder->DeleteAsync();
}

Task<std::shared_ptr<IProjectFileInfo>> AppStorageService::CreateTempExportProjectFileAsync(
    std::shared_ptr<IProjectFileInfo> file) {
  const File original = file->StorageFile();
  logger.Info(Format("Create temp export project file from project file {0}", original->Path().ToString()));
  logger.Debug("Copy project file to temporary folder & add pack related files to be exportable");

  const Folder work = co_await CreateWorkFolderAsync();
  const Task<File> packing = InvokeAsync([&]() -> Task<File> {
    ZipWriter package(co_await onDiskAsync(original, work));
    // An external package has its files inside, and what lies around it is none of ours.
    if (!file->IsExternal()) {
      const auto reading = ReadPackageAsync(original, ProjectPackager::ReadState);
      const QByteArray state = (co_await ResultOr(reading, {})).Text;  // With a damaged one, all leave.
      co_await addFilesOfAsync(package, co_await FolderOfAsync(original), state);
    }
    co_return co_await WritePackageAsync(package, work, original->Name());
  });
  if (co_await FailureOf(packing)) co_await DiscardAsync(work);
  co_return co_await ProjectFileInfo::CreateFromExternalAsync(packing.Result(), file->Universe());
}

Task<> AppStorageService::ClearTemporaryFolderAsync() {
  return RunInBackground([isShared = _settings().IsSharedMode] { ClearTemporaryFolder(isShared); });
}

}  // namespace Ivra::Core::UI
