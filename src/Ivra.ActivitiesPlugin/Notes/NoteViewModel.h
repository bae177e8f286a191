#pragma once
#include "Ivra.ActivitiesPlugin/Notes/NotesActivity.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::ActivitiesPlugin {

/// One author on the wall.
class NoteViewModel final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The wall makes it.")
  IVRA_READONLY_PROPERTY(QString, UserName, userName)
  IVRA_READONLY_PROPERTY(QString, ShortName, shortName)
  IVRA_READONLY_PROPERTY(QColor, Color, color)
  IVRA_READONLY_PROPERTY(int, NoteCount, noteCount, 0)
  /// Lays all their notes out on a new sheet, which grows out of the button that is the parameter.
  IVRA_COMMAND(CreateNotesActivitySheetCommand, createNotesActivitySheetCommand)

 public:
  NoteViewModel(NotesActivity::User user, std::shared_ptr<NotesActivity> activity,
                std::weak_ptr<IWorkspaceItemInstance> wall);

  void Count() { SetNoteCount(static_cast<int>(_activity->NotesOf(*_user).size())); }

 private:
  Task<> createNotesAsync(std::shared_ptr<IProject> project, std::shared_ptr<IItemInstance> sheet);

  const NotesActivity::User _user;
  const std::shared_ptr<NotesActivity> _activity;
  const std::weak_ptr<IWorkspaceItemInstance> _wall;
};

}  // namespace Ivra::ActivitiesPlugin
