#pragma once
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.Sdk/Project/IProject.h"
#include "Ivra.Sdk/Universes/IProjectFileInfo.h"

namespace Ivra::UI {

/// What is told of a project: its name, where it lies, who made and changed it, and when. All is worked out when read.
class ProjectDetailsViewModel : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Whoever shows a project makes it.")
  IVRA_COMPUTED_PROPERTY(QString, Name, name)
  IVRA_COMPUTED_PROPERTY(QString, Universe, universe)
  IVRA_COMPUTED_PROPERTY(QString, SourceName, sourceName)
  /// Plain text, one fact a line. A view that wants the name in bold sets `name` above `descriptionWithoutName`.
  IVRA_COMPUTED_PROPERTY(QString, Description, description)
  IVRA_COMPUTED_PROPERTY(QString, DescriptionWithoutName, descriptionWithoutName)

 public:
  /// The open project, with the file that it was last saved to at the time of reading.
  explicit ProjectDetailsViewModel(std::shared_ptr<IProject> project) : _project(std::move(project)) {}
  /// A stored project, whose package may not have been read yet.
  explicit ProjectDetailsViewModel(std::shared_ptr<IProjectFileInfo> file, std::optional<ProjectInfo> info = {})
      : _file(std::move(file)), _info(std::move(info)) {}

  QString CreatedBy() const;
  QString LastModifiedBy() const;
  /// In the user's time, whatever a cloud tells. Each is invalid where it is not known.
  QDateTime CreationTime() const;
  QDateTime LastWriteTime() const;

  /// Null for a project that was never saved.
  std::shared_ptr<IProjectFileInfo> File() const { return _project ? _project->LastSavedFileInfo() : _file; }
  /// It is listed with its universe, but lies apart from that, and nobody sees it from another computer.
  bool IsOnlyHere() const { return File() && File()->Store() == ProjectStore::Local; }
  const std::optional<ProjectInfo>& Info() const { return _info; }

  /// Its package has been read, or renamed.
  void SetStored(std::shared_ptr<IProjectFileInfo> file, std::optional<ProjectInfo> info);
  /// Has its views read all again.
  void Refresh();

 private:
  std::shared_ptr<IProject> _project;
  std::shared_ptr<IProjectFileInfo> _file;
  std::optional<ProjectInfo> _info;
};

}  // namespace Ivra::UI
