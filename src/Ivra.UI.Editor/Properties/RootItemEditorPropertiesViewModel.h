#pragma once
#include "Ivra.Framework/UI/Lists/ViewModelList.h"
#include "Ivra.UI.Editor/Items/ItemCustomPreviewEditorViewModel.h"

namespace Ivra::UI::Editor {

/// A background of the universe, with what can be done to it.
class BackgroundImageViewModel final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The properties pane makes it.")
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, File, file)
  /// Which screens it is for.
  IVRA_READONLY_PROPERTY(QString, Label, label)
  IVRA_COMMAND(DeleteCommand, deleteCommand)
  IVRA_COMMAND(OpenExternalCommand, openExternalCommand)

 public:
  BackgroundImageViewModel(std::shared_ptr<RootItemEditor> root, BackgroundImage image);

 private:
  std::shared_ptr<RootItemEditor> _root;
  BackgroundImage _image;
};

/// What the properties pane shows of the universe itself.
class RootItemEditorPropertiesViewModel final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The properties pane makes it.")
  IVRA_READONLY_PROPERTY(QString, Name, name)
  Q_PROPERTY(Ivra::UI::Editor::ItemCustomPreviewEditorViewModel* customPreview READ CustomPreview CONSTANT)
  IVRA_LIST(backgroundImages)
  IVRA_COMMAND(PickBackgroundFileCommand, pickBackgroundFileCommand)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Editor/Properties/RootItemEditorProperties.qml";
  explicit RootItemEditorPropertiesViewModel(std::shared_ptr<RootItemEditor> model);

  ItemCustomPreviewEditorViewModel* CustomPreview() const { return _customPreview.get(); }

 private:
  void read();
  Task<> pickBackgroundAsync();

  std::shared_ptr<RootItemEditor> _model;
  std::shared_ptr<ItemCustomPreviewEditorViewModel> _customPreview;
  ViewModelList<BackgroundImageViewModel> _backgroundImages;
  Subscription _changes;
};

}  // namespace Ivra::UI::Editor
