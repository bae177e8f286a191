#include "Ivra.Core.UI/Storage/Projects/ProjectFileInfo.h"

#include "Ivra.Core.UI/Model/Import/UniqueName.h"
#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.Core.UI/Storage/Internal/ProjectFolders.h"
#include "Ivra.Core.UI/Storage/Package/ProjectMetaData.h"
#include "Ivra.Core.UI/Storage/Package/ProjectPackager.h"
#include "Ivra.Core.UI/Storage/Projects/LookAtPackage.h"
#include "Ivra.Core.UI/Storage/Projects/ProjectListing.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Core/IvraUri.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Framework/Storage/ReadDisk.h"

namespace Ivra::Core::UI {

Task<std::shared_ptr<IProjectFileInfo>> ProjectFileInfo::CreateAsync(std::shared_ptr<IUniverseInfo> universe,
                                                                     ProjectStore store,
                                                                     std::shared_ptr<IIvraFile> file,
                                                                     QString folderName, QStringList saves) {
  const auto refreshable = std::dynamic_pointer_cast<Framework::IRefreshableIvraStoreItem>(file);
  if (refreshable && file->DiskPath()) co_await refreshable->RefreshAsync();
  if (saves.isEmpty()) saves = (co_await ProjectFolders::MetaDataOfAsync(file)).Saves;
  co_return std::make_shared<ProjectFileInfo>(universe, store, file, folderName,
                                              co_await file->GetBasicPropertiesAsync(), saves);
}

ProjectFileInfo::ProjectFileInfo(std::shared_ptr<IUniverseInfo> universe, ProjectStore store,
                                 std::shared_ptr<IIvraFile> file, QString folderName, IvraBasicProperties properties,
                                 QStringList saves)
    : _universe(std::move(universe)),
      _store(store),
      _file(std::move(file)),
      _folderName(std::move(folderName)),
      _properties(std::move(properties)),
      _saves(std::move(saves)) {}

QString ProjectFileInfo::UId() const { return IvraUri::MakeUId(_universe->UId(), _folderName); }

Task<bool> ProjectFileInfo::HasChangedAsync() {
  const auto self = shared_from_this();
  if (!_file->DiskPath()) co_return (co_await LookAtPackageAsync(PackagePlace::Of(*this), self)).Latest != nullptr;
  co_return co_await AskDisk(_file->Path(), [place = PackagePlace::Of(*this)] { return place.HasChanged(); });
}

Task<QStringList> ProjectFileInfo::NeededByOthersAsync(QStringList files) {
  const auto self = shared_from_this();
  if (files.isEmpty() || !co_await HasChangedAsync()) co_return {};
  const auto latest = (co_await LookAtPackageAsync(PackagePlace::Of(*this), self)).Latest;
  if (!latest) co_return files;
  const auto package = co_await ProjectFolders::ReadPackageAsync(latest->StorageFile(), ProjectPackager::ReadState);
  files.removeIf([&](const QString& file) { return !MayBeNamedIn(package.Text, file); });
  co_return files;
}

Task<ProjectInfo> ProjectFileInfo::GetProjectAsync() {
  const auto self = shared_from_this();
  if (!_project) {
    _project = co_await ReadProjectInfoAsync(self);
    _project->ProjectFile.reset();
    if (_saves.isEmpty()) _saves = _project->Saves;
  }
  ProjectInfo project = *_project;
  project.ProjectFile = self;
  co_return project;
}

Task<> ProjectFileInfo::DeleteAsync() {
  const auto self = shared_from_this();
  if (_isDeleted) co_return;
  co_await DeleteProjectAsync(self);
  _project.reset();
  _isDeleted = true;
}

ProjectInfo DescribeProject(const ProjectMetaData& meta, std::shared_ptr<IUniverseInfo> universe,
                            std::shared_ptr<IProjectFileInfo> file) {
  return {.Name = meta.Name,
          .UId = meta.UId,
          .Universe = std::move(universe),
          .ProjectFile = file,
          .IsFutureVersion = meta.FileVersion > ProjectMetaData::Version,
          .CreationTime = meta.CreationTime,
          .LastWriteTime = file ? file->DateModified() : QDateTime(),
          .ThemeColor = meta.ThemeColor,
          .AppVersion = meta.AppVersion,
          .CreatedBy = meta.CreatedBy,
          .LastModifiedBy = meta.LastModifiedBy,
          .Saves = meta.Saves};
}

ProjectInfo DescribeNamedProject(std::shared_ptr<IUniverseInfo> universe, const QString& name) {
  return {.Name = name,
          .UId = IvraUri::MakeUId(universe->UId(), name),
          .Universe = universe,
          .CreationTime = Clock::Current().Now(),
          .AppVersion = Platform::ApplicationPackage::Current().Version};
}

ProjectDescription ToDescription(const ProjectInfo& project) {
  // Where a project lies decides over what it says of itself, unless it lies in no real universe.
  const QString own = IvraUri::GetRootParts(project.UId, 3).value_or(QString());
  const bool isMissing =
      project.Universe->IsEmpty() && !own.isEmpty() && !own.endsWith(StorageNames::EmptyUniverseFolder);
  return {.Universe = project.Universe,
          .ProjectFile = project.ProjectFile,
          .IsNew = project.IsNew,
          .IsCrashed = project.IsCrashed,
          .IsOutdated = project.IsOutdated,
          .IsFutureVersion = project.IsFutureVersion,
          .Name = project.Name,
          .MissingUniverse = isMissing ? own : QString(),
          .CreationTime = project.CreationTime,
          .CreatedBy = project.CreatedBy,
          .LastModifiedBy = project.LastModifiedBy};
}

}  // namespace Ivra::Core::UI
