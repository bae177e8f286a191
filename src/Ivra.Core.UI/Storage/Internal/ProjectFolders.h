#pragma once

#include "Ivra.Core.UI/Storage/Package/ProjectMetaData.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/Storage/IIvraFolder.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.Framework/Storage/Streams/FileStream.h"
#include "Ivra.Framework/Storage/Zip/ZipWriter.h"
#include "Ivra.Sdk/Universes/IProjectFileInfo.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"
#include "Ivra.Sdk/Universes/IUniverseSource.h"

/// What the parts of the storage service share: where things lie, and how a package gets there, on a disk or in a
/// cloud.
namespace Ivra::Core::UI::ProjectFolders {

using File = std::shared_ptr<IIvraFile>;
using Folder = std::shared_ptr<IIvraFolder>;

inline constexpr Logger logger{"AppStorageService"};

/// A package on a disk. What it says of its project is read once, by whoever first asks, so that one look never gives
/// two answers while others save. For the pool.
class StoredPackage {
 public:
  StoredPackage(Disk::Entry file) : File(std::move(file)) {}

  Disk::Entry File;
  const ProjectMetaData& Meta() const;

 private:
  mutable std::optional<ProjectMetaData> _meta;
};

/// What holds that project's universe. It goes with its drive, where universes and projects are deleted by themselves.
FilePath LocationOf(const FilePath& projectFolder);

/// Holds a folder for each source that has local projects.
FilePath LocalProjectsRoot();
/// The one of that source.
FilePath LocalProjectsOf(const IUniverseSource& source);
/// The way from there to the universe's local "_projects".
QString LocalProjectsPath(const IUniverseInfo& universe);
/// The same ways for universes of which the source has only the projects on this computer: somebody has renamed or
/// deleted them outside, or its drive is away.
Task<QStringList> LostProjectsPathsAsync(std::shared_ptr<IUniverseSource> source);
Task<Folder> GetOrCreateProjectsFolderAsync(std::shared_ptr<IUniverseInfo> universe, ProjectStore store);

QString ProjectFolderName(const QString& projectName, int maxLength);
QString PackageName(const QString& projectName, int maxLength);
bool IsPackage(const QString& fileName);
/// The packages of each project in a folder. There may be several projects, where a sync program has brought together
/// what two computers have saved under one name: also two saves of one project, of which neither was made from the
/// other, are two from then on. Of each project's packages the latest save comes first, and a copy that somebody has
/// made by hand never comes before its original, which has the project's name.
Task<std::vector<std::vector<File>>> ProjectsInAsync(Folder folder);
/// The same, for the pool.
std::vector<std::vector<StoredPackage>> ProjectsIn(const FilePath& folder);
/// What the package says of its project. Nothing where it is damaged, or just being replaced. For the pool.
ProjectMetaData MetaDataIn(const FilePath& package);
/// The same, also in a cloud.
Task<ProjectMetaData> MetaDataOfAsync(File package);
/// Fails where it has none.
Task<Folder> FolderOfAsync(std::shared_ptr<IIvraStoreItem> item);
/// The next look into it asks its cloud what is there by now. Where that does not answer, the local copy has to do.
/// Does nothing for a folder on a disk.
void ListAnew(const Folder& folder);
/// None where there is no such subfolder.
Task<std::vector<File>> FilesInAsync(Folder parent, QString subfolder);

/// The imported and captured files that a package without a folder of its own shows all the same: it is a copy that
/// somebody has made in a project's folder. For the pool.
QList<FilePath> FilesBesideCopy(const FilePath& package);

FilePath SessionsFolder();
/// A shared computer's sessions lie in memory, which has no room for films: what is imported lies on the disk, in here.
FilePath SharedImportsFolder();
/// For the pool: leaves only the sessions, what is being sent, the work folders that may still be in use, and what
/// other programs were given. On a shared computer the last two go, too.
void ClearTemporaryFolder(bool isShared);
/// A new temporary folder for one operation. Those that are older than a day go.
Task<Folder> CreateWorkFolderAsync();
/// Clears away what programs that died have left half written among the universe's projects. Fails and waits for
/// nothing.
void SweepLater(const std::shared_ptr<IUniverseInfo>& universe);
/// For what is of no use any more: a failure is only logged. Null is nothing to do.
Task<> DiscardAsync(std::shared_ptr<IIvraStoreItem> item);

/// The file of that name, if there is one, stays until the new is whole.
Task<File> WritePackageAsync(ZipWriter package, Folder folder, QString name, std::stop_token token = {},
                             ZipWriter::BeforePlacing beforePlacing = {});

/// Runs `read(BlockingReader)` on the pool. If the package is damaged, the failure names it to the user.
template <class Read>
auto ReadPackageAsync(File file, Read read) -> Task<std::invoke_result_t<Read&, Framework::BlockingReader>> {
  try {
    if (const std::optional<FilePath> path = file->DiskPath())
      co_return co_await ReadDisk(*path, [path, read] { return read(Framework::OpenBlocking(*path)); });
    const std::shared_ptr<ByteStream> stream = co_await file->OpenStreamForReadAsync();
    co_return co_await RunInBackground([package = stream->Blocking(), read] { return read(package); });
  } catch (const InvalidDataException&) {
    throw InvalidDataException(Res::Format("Storage.DamagedProject", file->Name()));
  }
}

}  // namespace Ivra::Core::UI::ProjectFolders
