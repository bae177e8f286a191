#include "Ivra.ActivitiesPlugin/UploadFiles/UserUploadFileViewModel.h"

#include "Ivra.ActivitiesPlugin/Common/ShownName.h"
#include "Ivra.Core/Items/Item.h"

namespace Ivra::ActivitiesPlugin {
namespace {

bool isOnItsWay(const UploadFileViewModel& file) {
  using enum Core::ItemState;
  const Core::ItemState state = file.File()->Item->State();
  return state == None || state == Setup || state == Loading;
}

}  // namespace

UserUploadFileViewModel::UserUploadFileViewModel(std::shared_ptr<Sdk::IUser> user) : _user(std::move(user)) {
  SetUserName(ShownNameOf(*_user));
  SetUserTheme(_user->Theme());
}

void UserUploadFileViewModel::Add(const UploadFilesActivity::File& file) {
  _files.Add(MakeShared<UploadFileViewModel>(file));
  _following[file] = file->Changed.Subscribe([this] { refresh(); });
  refresh();
}

void UserUploadFileViewModel::Remove(const UploadFilesActivity::File& file) {
  _following.erase(file);
  for (const auto& tile : _files.Snapshot())
    if (tile->File() == file) _files.Remove(tile.get());
  refresh();
}

void UserUploadFileViewModel::refresh() {
  const auto files = _files.Snapshot();
  const auto coming = std::ranges::find_if(files, [](const auto& file) { return isOnItsWay(*file); });
  SetIsLoading(coming != files.end());
  SetProgress(IsLoading() ? (*coming)->Progress() : -1);
  SetFileCount(int(std::ranges::count_if(files, [](const auto& file) { return !isOnItsWay(*file); })));
  SetPreview(files.empty() ? PictureSource() : files.front()->Preview());
}

}  // namespace Ivra::ActivitiesPlugin
