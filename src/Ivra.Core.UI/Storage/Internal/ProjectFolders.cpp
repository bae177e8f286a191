#include "Ivra.Core.UI/Storage/Internal/ProjectFolders.h"

#include <QUuid>

#include "Ivra.Core.UI/Storage/Package/ProjectPackager.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Core.UI/Storage/Transfers/BackgroundSyncService.h"
#include "Ivra.Core/IvraUri.h"
#include "Ivra.Framework/Core/Async/HomeTurns.h"
#include "Ivra.Framework/Core/Async/ResultOr.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/Unfinished.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.Framework/Storage/Tools.h"
#include "Ivra.Framework/Storage/WriteDisk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.Platform/Storage/SharedComputer.h"
#include "Ivra.Sdk/Export/ExportedFiles.h"
#include "Ivra.Sdk/Universes/IUniverseSource.h"

namespace Ivra::Core::UI::ProjectFolders {
namespace {

/// A cloud library has one folder, whichever account (what stands before the "|") reaches it.
QString hashUniverseSource(const IUniverseSource& source) {
  const qsizetype bar = source.Origin() == UniverseOrigin::CloudProvider ? source.RelativeId().indexOf(u'|') : -1;
  if (bar < 0) return Framework::Hash(source.UId());
  const QString provider = QString::fromLatin1(QUrl::toPercentEncoding(source.ProviderId()));
  return Framework::Hash(IvraUri::MakeUId(provider, u'*' + source.RelativeId().mid(bar)));
}

QString safeName(const QString& name, int maxLength, const char* fallback) {
  return name.isEmpty() ? fallback : Tools::GetSafeFilename(name, maxLength);
}

FilePath workFolders() { return ApplicationData::TemporaryFolder() / "packages"; }

void deleteWorkFoldersOlderThan(std::chrono::seconds age) {
  try {
    const QDateTime limit = QDateTime::currentDateTime().addSecs(-age.count());
    for (const Disk::Entry& each : Disk::List(workFolders()))
      if (each.Modified() < limit) Disk::Delete(each.Path);
  } catch (const IOException&) {
    logger.Warn("Failed to delete old temporary packages", std::current_exception());
  }
}

/// Where something cannot go, as it is still being written, all else does.
void clearFolder(const FilePath& folder, const std::vector<FilePath>& spared) {
  std::exception_ptr failure;
  for (const Disk::Entry& entry : Disk::List(folder)) {
    if (std::ranges::count(spared, entry.Path) > 0) continue;
    try {
      if (std::ranges::any_of(spared, [&](const FilePath& path) { return path.IsInside(entry.Path); }))
        clearFolder(entry.Path, spared);
      else
        Disk::Delete(entry.Path);
    } catch (const IOException&) {
      failure = std::current_exception();
    }
  }
  if (failure) std::rethrow_exception(failure);
}

/// One of several packages in a project's folder.
struct Claim {
  QString FileName;
  ProjectMetaData Meta;

  /// The latest save comes first, and of its copies the one that has the project's name.
  bool IsBefore(const Claim& other) const {
    const QString save = Meta.Saves.value(0), others = other.Meta.Saves.value(0);
    if (save == others) return likeness() > other.likeness();
    if (Meta.Saves.contains(others) || other.Meta.Saves.contains(save)) return Meta.Saves.contains(others);
    return Meta.LastWriteTime > other.Meta.LastWriteTime;
  }

  /// Not where the other was made without it: it may be all that there is of somebody's work. All that earlier versions
  /// leave to tell it by is when the project was begun, and a damaged one not even that.
  bool IsOfSameProject(const Claim& other) const {
    const QString &id = Meta.FolderId, &others = other.Meta.FolderId;
    if (!id.isEmpty() && !others.isEmpty()) return id == others && other.Meta.Saves.contains(Meta.Saves.value(0));
    const QDateTime &begin = Meta.CreationTime, &othersBegin = other.Meta.CreationTime;
    return begin == othersBegin || !begin.isValid() || !othersBegin.isValid();
  }

 private:
  std::pair<qsizetype, qsizetype> likeness() const {
    const QString wanted = safeName(Meta.Name, 0, "project");  // Which may have been cut, and a number added.
    return {std::ranges::mismatch(FileName, wanted).in2 - wanted.end(), -FileName.size()};
  }
};

template <class Package>
std::vector<std::vector<Package>> groupByProject(std::vector<std::pair<Claim, Package>> packages) {
  std::vector<std::vector<Package>> projects;
  for (auto next = packages.begin(); next != packages.end();) {
    auto first = next;  // No sorting: dates and ancestors together are no strict order.
    for (auto each = next; each != packages.end(); ++each)
      if (each->first.IsBefore(first->first)) first = each;
    std::iter_swap(next, first);
    const auto isOfIt = [&claim = next->first](const auto& each) { return each.first.IsOfSameProject(claim); };
    const auto end = std::partition(std::next(next), packages.end(), isOfIt);
    auto& project = projects.emplace_back();
    for (; next != end; ++next) project.push_back(next->second);
  }
  return projects;
}

}  // namespace

FilePath LocationOf(const FilePath& projectFolder) { return projectFolder.Parent().Parent().Parent(); }

FilePath LocalProjectsRoot() { return ApplicationData::LocalFolder() / "projects"; }

FilePath LocalProjectsOf(const IUniverseSource& source) { return LocalProjectsRoot() / hashUniverseSource(source); }

QString LocalProjectsPath(const IUniverseInfo& universe) {
  return hashUniverseSource(*universe.Source()) + u'/' + universe.Name() + u'/' + StorageNames::ProjectsFolder;
}

Task<QStringList> LostProjectsPathsAsync(std::shared_ptr<IUniverseSource> source) {
  const QString own = hashUniverseSource(*source);
  const auto listLocal = [own] {
    QStringList names;
    const FilePath folder = LocalProjectsRoot() / own;
    if (!Disk::Exists(folder)) return names;
    for (const Disk::Entry& universe : Disk::List(folder)) {
      const auto projects = Disk::Stat(universe.Path / StorageNames::ProjectsFolder);
      if (projects && projects->IsFolder && !Disk::List(projects->Path).empty()) names.append(universe.Path.Name());
    }
    names.removeAll(StorageNames::EmptyUniverseFolder);
    return names;
  };
  QStringList paths;
  const QStringList names = co_await RunInBackground(listLocal);
  const Folder universes = names.isEmpty() ? nullptr : co_await source->GetFolderAsync();
  if (!universes) co_return paths;
  const bool isAway = !co_await IsThereAsync(universes);
  for (const QString& name : names)
    if (isAway || !co_await universes->TryGetFolderAsync(name))
      paths.append(own + u'/' + name + u'/' + StorageNames::ProjectsFolder);
  co_return paths;
}

Task<Folder> GetOrCreateProjectsFolderAsync(std::shared_ptr<IUniverseInfo> universe, ProjectStore store) {
  switch (store) {
    case ProjectStore::Universe:
      // A drive may have been unmounted: its folder must not be made anew in the place where it was.
      if (!co_await IsThereAsync(universe->StorageFolder()))
        throw FileNotFoundException(Res::Format("AppService.UniverseIsGone", universe->FriendlyName()));
      co_return co_await universe->StorageFolder()->GetOrCreateFolderAsync(StorageNames::ProjectsFolder);
    case ProjectStore::Local:
      co_return FolderAt(co_await RunInBackground([relative = LocalProjectsPath(*universe)] {
        const FilePath folder = Disk::Resolve(LocalProjectsRoot(), relative);
        Disk::CreateFolder(folder);
        return folder;
      }));
    case ProjectStore::Usb:
    case ProjectStore::Cloud:
      throw NotSupportedException(Format("Unsupported project store \"{0}\"", NameOf(store)));
    case ProjectStore::Disabled:
      break;
  }
  const QString name = store == ProjectStore::Disabled ? NameOf(store) : QString::number(static_cast<int>(store));
  throw ArgumentException(Format("Unrecognized project store \"{0}\"", name));
}

QString ProjectFolderName(const QString& projectName, int maxLength) { return safeName(projectName, maxLength, "_"); }

QString PackageName(const QString& projectName, int maxLength) {
  return safeName(projectName, maxLength, "project") + StorageNames::PackageExtension;
}

bool IsPackage(const QString& fileName) {
  return fileName.endsWith(StorageNames::PackageExtension, Qt::CaseInsensitive);
}

Task<std::vector<std::vector<File>>> ProjectsInAsync(Folder folder) {
  std::vector<File> packages = co_await folder->GetFilesAsync();
  std::erase_if(packages, [](const File& file) { return !IsPackage(file->Name()); });
  if (packages.size() == 1) co_return {packages};
  std::vector<std::pair<Claim, File>> claims;
  for (const File& each : packages) {
    const auto reading = ReadPackageAsync(each, ProjectPackager::ReadMetaData);
    claims.push_back({{each->Name(), co_await ResultOr(reading, ProjectMetaData())}, each});
  }
  co_return groupByProject(claims);
}

const ProjectMetaData& StoredPackage::Meta() const {
  if (!_meta) _meta = MetaDataIn(File.Path);
  return *_meta;
}

std::vector<std::vector<StoredPackage>> ProjectsIn(const FilePath& folder) {
  std::vector<StoredPackage> packages;
  for (const Disk::Entry& each : Disk::List(folder))
    if (!each.IsFolder && IsPackage(each.Path.Name())) packages.push_back(each);
  if (packages.size() == 1) return {packages};
  std::vector<std::pair<Claim, StoredPackage>> claims;
  for (const StoredPackage& each : packages) claims.push_back({{each.File.Path.Name(), each.Meta()}, each});
  return groupByProject(claims);
}

ProjectMetaData MetaDataIn(const FilePath& package) {
  try {
    return ProjectPackager::ReadMetaData(Framework::OpenBlocking(package));
  } catch (const Exception&) {
    return {};
  }
}

Task<ProjectMetaData> MetaDataOfAsync(File package) {
  return ResultOr(ReadPackageAsync(package, ProjectPackager::ReadMetaData), ProjectMetaData());
}

Task<Folder> FolderOfAsync(std::shared_ptr<IIvraStoreItem> item) {
  if (Folder folder = co_await item->GetParentFolderAsync()) co_return folder;
  throw FileNotFoundException("Could not find the folder of \"" + item->Path().ToString() + "\".");
}

void ListAnew(const Folder& folder) {
  const auto cloud = std::dynamic_pointer_cast<IIvraCloudFolder>(folder);
  if (!cloud) return;
  cloud->InvalidateChildren();
  cloud->SetCacheStrategy(CloudFolderCacheStrategy::PreferCloud);
}

Task<std::vector<File>> FilesInAsync(Folder parent, QString subfolder) {
  const Folder folder = co_await parent->TryGetFolderAsync(subfolder);
  if (!folder) co_return {};
  co_return co_await folder->GetFilesAsync();
}

QList<FilePath> FilesBesideCopy(const FilePath& package) {
  QList<FilePath> files;
  if (package.Parent().Parent().Name() != StorageNames::ProjectsFolder) return files;
  for (const char* name : {StorageNames::ImportedFolder, StorageNames::CapturesFolder})
    if (const FilePath folder = package.Parent() / name; Disk::Exists(folder))
      for (const Disk::Entry& each : Disk::List(folder)) files.append(each.Path);
  return files;
}

FilePath SessionsFolder() { return SharedComputer::UntilLogout(ApplicationData::TemporaryFolder()) / "sessions"; }
FilePath SharedImportsFolder() { return ApplicationData::TemporaryFolder() / "imported"; }

void ClearTemporaryFolder(bool isShared) {
  std::vector<FilePath> inUse = BackgroundSyncService::FilesBeingUploaded();
  inUse.push_back(SessionsFolder());
  inUse.push_back(isShared ? SharedImportsFolder() : ExportedFiles::Folder());
  if (isShared) return clearFolder(ApplicationData::TemporaryFolder(), inUse);

  if (Disk::Exists(workFolders()))
    for (const Disk::Entry& each : Disk::List(workFolders()))
      if (each.Modified().addSecs(3600) > QDateTime::currentDateTime()) inUse.push_back(each.Path);
  clearFolder(ApplicationData::TemporaryFolder(), inUse);
  ExportedFiles::RemoveOldRuns();
}

Task<Folder> CreateWorkFolderAsync() {
  co_return FolderAt(co_await RunInBackground([] {
    const FilePath folder = workFolders() / QUuid::createUuid().toString(QUuid::Id128);
    Disk::CreateFolder(folder);
    deleteWorkFoldersOlderThan(24h);
    return folder;
  }));
}

void SweepLater(const std::shared_ptr<IUniverseInfo>& universe) {
  const auto own = universe->StorageFolder() ? universe->StorageFolder()->DiskPath() : std::nullopt;
  const auto sweep = [own, local = LocalProjectsPath(*universe)] {
    for (const FilePath& projects :
         {Disk::Resolve(LocalProjectsRoot(), local), own ? *own / StorageNames::ProjectsFolder : FilePath()}) {
      if (!Disk::Exists(projects)) continue;
      Disk::SweepUnfinished(projects);
      for (const Disk::Entry& project : Disk::List(projects)) {
        if (!project.IsFolder) continue;
        Disk::SweepUnfinished(project.Path);
        Disk::SweepUnfinished(project.Path / StorageNames::ImportedFolder);
        Disk::SweepUnfinished(project.Path / StorageNames::CapturesFolder);
      }
    }
  };
  Safe::Forget("SweepLater", Framework::RunUrgently(sweep));  // A share may never answer, and keep the thread.
}

Task<> DiscardAsync(std::shared_ptr<IIvraStoreItem> item) {
  if (!item) co_return;
  if (const auto failure = co_await FailureOf(item->DeleteAsync()))
    logger.Warn("Could not clear away " + item->Path().ToString(), failure);
}

Task<File> WritePackageAsync(ZipWriter package, Folder folder, QString name, std::stop_token token,
                             ZipWriter::BeforePlacing beforePlacing) {
  if (const std::optional<FilePath> path = folder->DiskPath()) {
    const File file = FileAt(path->Child(name));
    co_await EndSoonAsync(package.SaveAsync(file, token, beforePlacing), token);
    co_return file;
  }

  const Folder work = co_await CreateWorkFolderAsync();
  const Task<File> uploading = InvokeAsync([&]() -> Task<File> {
    const File local = co_await WritePackageAsync(package, work, name, token);
    co_return co_await local->CopyAsync(folder, name, NameCollisionOption::ReplaceExisting);
  });
  co_await FailureOf(uploading);
  co_await DiscardAsync(work);
  co_return uploading.Result();
}

}  // namespace Ivra::Core::UI::ProjectFolders
