#pragma once
#include "Ivra.ActivitiesPlugin/Common/ActivityViewModelBase.h"
#include "Ivra.ActivitiesPlugin/Notes/NoteViewModel.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"

namespace Ivra::ActivitiesPlugin {

class NotesActivityViewModel : public Ivra::ActivitiesPlugin::ActivityViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")
  /// One for each author, in the order of their first notes.
  IVRA_LIST(notes)

 private:
  void OnInitialize() override;
  Json Results() const override;
  void count(const NotesActivity::User& author);

  std::shared_ptr<NotesActivity> _activity;
  ViewModelList<NoteViewModel> _notes;
  QHash<QString, std::shared_ptr<NoteViewModel>> _authors;
};

}  // namespace Ivra::ActivitiesPlugin
