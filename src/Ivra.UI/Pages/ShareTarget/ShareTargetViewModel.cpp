#include "Ivra.UI/Pages/ShareTarget/ShareTargetViewModel.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Storage/IIvraFolder.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.UI/Services/Import/RequireFile.h"

namespace Ivra::UI {
namespace {

constexpr int ThumbnailSize = 360;

Task<std::shared_ptr<IIvraFolder>> getShareFolderAsync() {
  return FolderAt(ApplicationData::TemporaryFolder())->GetOrCreateFolderAsync("shared");
}

}  // namespace

Task<> FileViewModel::LoadThumbnailAsync() {
  const auto self = SharedFrom(this);
  if (const auto pixels = co_await Model->GetScaledImageAsThumbnailAsync(ThumbnailSize))
    SetThumbnail(PictureSource(*pixels));
}

Task<std::vector<std::shared_ptr<IIvraFile>>> ShareTargetViewModel::AskAsync(ShareOperation shared) {
  const auto page = MakeShared<ShareTargetViewModel>();
  Safe::Forget("OnNavigatedTo", page->initializeAsync(std::move(shared)));
  const DialogResult answer =
      co_await Resolve<IDialogService>()->ShowAsync("qrc:/Ivra/UI/Pages/ShareTarget/ShareTargetPage.qml", page);

  std::vector<std::shared_ptr<IIvraFile>> confirmed;
  if (answer != DialogResult::Primary) co_return confirmed;
  page->ClassLogger().UIAction("ShareTarget.Share");
  for (const auto& file : page->_files.Snapshot()) confirmed.push_back(file->Model);
  co_return confirmed;
}

Task<> ShareTargetViewModel::initializeAsync(ShareOperation shared) {
  const auto self = SharedFrom(this);
  const std::exception_ptr failure = co_await FailureOf(writeFilesAsync(std::move(shared)));
  if (failure) ClassLogger().Error("Error sharing package", failure);
  SetError(MessageOf(failure));
  SetCanShare(!failure);
}

Task<> ShareTargetViewModel::writeFilesAsync(ShareOperation shared) {
  if (!shared.Bitmap.isEmpty()) co_await writeAsync("sharedImage.jpg", shared.Bitmap);
  for (const QUrl& link : shared.WebLinks) co_await writeAsync("sharedWeb.kvurl", "url=" + link.toEncoded());
  for (const FilePath& path : shared.StorageItems) {
    if (const auto item = co_await AskForItemAsync(path); item && item->AsFolder()) continue;
    const auto file = co_await RequireFileAsync(path);
    const auto folder = co_await getShareFolderAsync();
    add(co_await file->CopyAsync(folder, file->Name(), NameCollisionOption::GenerateUniqueName));
  }
}

Task<> ShareTargetViewModel::writeAsync(QString name, QByteArray contents) {
  const auto folder = co_await getShareFolderAsync();
  const auto file = co_await folder->CreateFileAsync(name, CreationCollisionOption::GenerateUniqueName);
  co_await file->WriteBytesAsync(contents);
  add(file);
}

void ShareTargetViewModel::add(std::shared_ptr<IIvraFile> file) {
  const auto shown = MakeShared<FileViewModel>(std::move(file));
  _files.Add(shown);
  Safe::Forget("initThumbnail", shown->LoadThumbnailAsync());
}

}  // namespace Ivra::UI
