#pragma once
#include "Ivra.ActivitiesPlugin/UploadFiles/UploadFileViewModel.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"

namespace Ivra::ActivitiesPlugin {

/// All files of one person, as a folder.
class UserUploadFileViewModel final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The files' board makes it.")
  IVRA_READONLY_PROPERTY(QString, UserName, userName)
  IVRA_READONLY_PROPERTY(Ivra::Framework::Theme, UserTheme, userTheme)
  /// How many have arrived.
  IVRA_READONLY_PROPERTY(int, FileCount, fileCount, 0)
  IVRA_READONLY_PROPERTY(bool, IsLoading, isLoading, false)
  /// Of the file that is on its way; -1 where it is not known.
  IVRA_READONLY_PROPERTY(double, Progress, progress, -1)
  /// Of the first file.
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Preview, preview)
  IVRA_LIST(files)

 public:
  explicit UserUploadFileViewModel(std::shared_ptr<Sdk::IUser> user);

  const std::shared_ptr<Sdk::IUser>& User() const { return _user; }
  void Add(const UploadFilesActivity::File& file);
  void Remove(const UploadFilesActivity::File& file);
  bool IsEmpty() const { return _files.IsEmpty(); }

 private:
  void refresh();

  const std::shared_ptr<Sdk::IUser> _user;
  ViewModelList<UploadFileViewModel> _files;
  std::map<UploadFilesActivity::File, Subscription> _following;
};

}  // namespace Ivra::ActivitiesPlugin
