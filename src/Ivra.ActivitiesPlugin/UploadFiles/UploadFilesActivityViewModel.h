#pragma once
#include "Ivra.ActivitiesPlugin/Common/ActivityViewModelBase.h"
#include "Ivra.ActivitiesPlugin/UploadFiles/UserUploadFileViewModel.h"

namespace Ivra::ActivitiesPlugin {

class UploadFilesActivityViewModel : public Ivra::ActivitiesPlugin::ActivityViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")
  /// A folder for each person who has sent files, in the order of their coming.
  IVRA_LIST(usersUpload)
  /// The folder that is open, or null.
  IVRA_READONLY_PROPERTY(Ivra::ActivitiesPlugin::UserUploadFileViewModel*, SelectedUserUploads, selectedUserUploads,
                         nullptr)
  IVRA_COMMAND(SelectCommand, selectCommand)
  IVRA_COMMAND(UnselectUserUploadsCommand, unselectUserUploadsCommand)

 private:
  void OnInitialize() override;
  void add(const UploadFilesActivity::File& file);
  void remove(const UploadFilesActivity::File& file);
  std::shared_ptr<UserUploadFileViewModel> folderOf(const Sdk::IUser& user) const;

  std::shared_ptr<UploadFilesActivity> _activity;
  ViewModelList<UserUploadFileViewModel> _usersUpload;
};

}  // namespace Ivra::ActivitiesPlugin
