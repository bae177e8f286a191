#pragma once
#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.UI.Editor.Model/UniverseEditor.h"

namespace Ivra::UI::Editor {

/// The picture that an author gives an item: a preview, which gets the usual frame, or an icon, which is shown as it
/// is.
class ItemCustomPreviewEditorViewModel final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Whoever shows an item makes it.")
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, CustomPreview, customPreview)
  IVRA_READONLY_PROPERTY(bool, HasCustomPreview, hasCustomPreview, false)
  /// Whether it is a preview. Also true without a picture.
  IVRA_READONLY_PROPERTY(bool, CustomPreviewAutoLook, customPreviewAutoLook, true)
  IVRA_COMMAND(PickCustomPreviewFileCommand, pickCustomPreviewFileCommand)
  IVRA_COMMAND(ClipboardToCustomPreviewFileCommand, clipboardToCustomPreviewFileCommand)
  IVRA_COMMAND(OpenCustomPreviewFileCommand, openCustomPreviewFileCommand)
  IVRA_COMMAND(DeleteCustomPreviewFileCommand, deleteCustomPreviewFileCommand)
  IVRA_COMMAND(ToggleCustomPreviewAutoLookCommand, toggleCustomPreviewAutoLookCommand)
  IVRA_COMMAND(SelectItemCommand, selectItemCommand)

 public:
  explicit ItemCustomPreviewEditorViewModel(ItemsSelection::Element model);

  /// All of these, for a `CommandMenu`.
  QVariantList MenuEntries();

 private:
  void initializeCustomPreview();
  Task<> setAsync(std::shared_ptr<IIvraFile> file, bool asPreview);

  ItemsSelection::Element _model;
  std::shared_ptr<IIvraFile> _file;
  Subscriptions _subscriptions;
};

}  // namespace Ivra::UI::Editor
