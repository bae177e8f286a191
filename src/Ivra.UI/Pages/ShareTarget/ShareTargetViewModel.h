#pragma once
#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"
#include "Ivra.Framework/UI/ViewModels/DialogViewModelBase.h"
#include "Ivra.UI/Pages/ShareTarget/ShareOperation.h"

namespace Ivra::UI {

class FileViewModel final : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The share page makes it.")
  IVRA_READONLY_PROPERTY(QString, Name, name)
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Thumbnail, thumbnail)

 public:
  explicit FileViewModel(std::shared_ptr<IIvraFile> file) : Model(std::move(file)) { SetName(Model->Name()); }
  Task<> LoadThumbnailAsync();

  const std::shared_ptr<IIvraFile> Model;
};

/// Writes what is shared into files of our own, and shows them. It lies over the page, so that a project stays open.
class ShareTargetViewModel : public Ivra::Framework::UI::DialogViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Whoever asks makes it.")
  IVRA_LIST(files)
  /// All is written.
  IVRA_READONLY_PROPERTY(bool, CanShare, canShare, false)
  /// Why not all could be written.
  IVRA_READONLY_PROPERTY(QString, Error, error)

 public:
  /// The files of this share, if the user confirms it.
  static Task<std::vector<std::shared_ptr<IIvraFile>>> AskAsync(ShareOperation shared);

 private:
  Task<> initializeAsync(ShareOperation shared);
  Task<> writeFilesAsync(ShareOperation shared);
  Task<> writeAsync(QString name, QByteArray contents);
  void add(std::shared_ptr<IIvraFile> file);

  ViewModelList<FileViewModel> _files;
};

}  // namespace Ivra::UI
