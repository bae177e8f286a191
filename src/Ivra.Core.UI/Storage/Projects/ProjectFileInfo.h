#pragma once

#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Sdk/Universes/IProjectFileInfo.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"

namespace Ivra::Core::UI {

struct ProjectDescription;
struct ProjectMetaData;

/// A package on a disk or in a cloud. The open project gets a new one whenever the program has read or written it.
class ProjectFileInfo final : public IProjectFileInfo, public std::enable_shared_from_this<ProjectFileInfo> {
 public:
  /// `saves` is what this program has written there. Without, they are read.
  static Task<std::shared_ptr<IProjectFileInfo>> CreateAsync(std::shared_ptr<IUniverseInfo> universe,
                                                             ProjectStore store, std::shared_ptr<IIvraFile> file,
                                                             QString folderName, QStringList saves = {});
  static Task<std::shared_ptr<IProjectFileInfo>> CreateFromExternalAsync(std::shared_ptr<IIvraFile> file,
                                                                         std::shared_ptr<IUniverseInfo> universe) {
    return CreateAsync(std::move(universe), ProjectStore::Local, std::move(file), {});
  }

  /// Without a folder's name it is external.
  ProjectFileInfo(std::shared_ptr<IUniverseInfo> universe, ProjectStore store, std::shared_ptr<IIvraFile> file,
                  QString folderName, IvraBasicProperties properties, QStringList saves = {});

  QString Name() const override { return StemOf(_file->Name()); }
  QString RelativeId() const override { return _folderName; }
  QString UId() const override;
  std::shared_ptr<IUniverseInfo> Universe() const override { return _universe; }
  ProjectStore Store() const override { return _store; }
  std::shared_ptr<IIvraFile> StorageFile() const override { return _file; }
  bool IsExternal() const override { return _folderName.isEmpty(); }
  QDateTime ItemDate() const override { return _properties.ItemDate; }
  QDateTime DateModified() const override { return _properties.DateModified; }
  const QStringList& Saves() const override { return _saves; }
  Task<bool> HasChangedAsync() override;
  Task<QStringList> NeededByOthersAsync(QStringList files) override;

  Task<ProjectInfo> GetProjectAsync() override;
  Task<> DeleteAsync() override;
  bool IsDeleted() const override { return _isDeleted; }

 private:
  std::shared_ptr<IUniverseInfo> _universe;
  ProjectStore _store;
  std::shared_ptr<IIvraFile> _file;
  QString _folderName;
  IvraBasicProperties _properties;
  QStringList _saves;
  std::optional<ProjectInfo> _project;  // Without its `ProjectFile`, which would keep us alive.
  bool _isDeleted = false;
};

/// What a stored record says of a project in that universe. `file` may be null.
ProjectInfo DescribeProject(const ProjectMetaData& meta, std::shared_ptr<IUniverseInfo> universe,
                            std::shared_ptr<IProjectFileInfo> file);
/// A project that is yet to be made, and has its name already: its first save does not ask for one.
ProjectInfo DescribeNamedProject(std::shared_ptr<IUniverseInfo> universe, const QString& name);
/// For `Project::Create`.
ProjectDescription ToDescription(const ProjectInfo& project);

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::DescribeNamedProject, Core::UI::ProjectFileInfo, Core::UI::ToDescription;
}
