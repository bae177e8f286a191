#include "Ivra.ActivitiesPlugin/UploadFiles/UploadFilesActivityViewModel.h"

namespace Ivra::ActivitiesPlugin {

void UploadFilesActivityViewModel::OnInitialize() {
  _activity = Attach<UploadFilesActivity>();
  if (!_activity) return;
  _activity->Join(Instance().Project());
  for (const auto& file : _activity->Files()) add(file);
  Listening += _activity->Files().CollectionChanged.Subscribe([this](const auto& change) {
    for (const auto& file : change.OldItems) remove(file);
    for (const auto& file : change.NewItems) add(file);
  });
  Follow();
}

std::shared_ptr<UserUploadFileViewModel> UploadFilesActivityViewModel::folderOf(const Sdk::IUser& user) const {
  for (const auto& folder : _usersUpload.Snapshot())
    if (folder->User()->Id().compare(user.Id(), Qt::CaseInsensitive) == 0) return folder;
  return nullptr;
}

void UploadFilesActivityViewModel::add(const UploadFilesActivity::File& file) {
  auto folder = folderOf(*file->User);
  if (!folder) _usersUpload.Add(folder = MakeShared<UserUploadFileViewModel>(file->User));
  folder->Add(file);
}

void UploadFilesActivityViewModel::remove(const UploadFilesActivity::File& file) {
  const auto folder = folderOf(*file->User);
  if (!folder) return;
  folder->Remove(file);
  if (!folder->IsEmpty()) return;
  if (SelectedUserUploads() == folder.get()) SetSelectedUserUploads(nullptr);
  _usersUpload.Remove(folder.get());
}

RelayCommand* UploadFilesActivityViewModel::SelectCommand() {
  return GetCheckCommand<UserUploadFileViewModel*>(
      "User.Select", [this](UserUploadFileViewModel* folder) { SetSelectedUserUploads(folder); });
}

RelayCommand* UploadFilesActivityViewModel::UnselectUserUploadsCommand() {
  return GetCheckCommand("User.Deselect", [this] { SetSelectedUserUploads(nullptr); });
}

}  // namespace Ivra::ActivitiesPlugin
