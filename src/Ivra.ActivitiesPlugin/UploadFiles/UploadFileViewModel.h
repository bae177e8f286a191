#pragma once
#include "Ivra.ActivitiesPlugin/UploadFiles/UploadFilesActivity.h"
#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"

namespace Ivra::ActivitiesPlugin {

/// One file, as a tile that opens it.
class UploadFileViewModel final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The files' board makes it.")
  IVRA_READONLY_PROPERTY(QString, Name, name)
  IVRA_READONLY_PROPERTY(QString, ExtensionIcon, extensionIcon)
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Preview, preview)
  /// It is still on its way, or being read.
  IVRA_READONLY_PROPERTY(bool, IsLoading, isLoading, true)
  /// From 0 to 1; -1 where it is not known.
  IVRA_READONLY_PROPERTY(double, Progress, progress, -1)
  /// "46%", or nothing.
  IVRA_READONLY_PROPERTY(QString, ProgressString, progressString)
  /// Takes the button, out of which the file's item grows.
  IVRA_COMMAND(ShowCommand, showCommand)

 public:
  explicit UploadFileViewModel(UploadFilesActivity::File file);

  const UploadFilesActivity::File& File() const { return _file; }

 private:
  void follow();

  const UploadFilesActivity::File _file;
  Subscription _following;
};

}  // namespace Ivra::ActivitiesPlugin
