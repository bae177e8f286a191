#pragma once
#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Framework/UI/HostedView.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.Sdk/Editor/IItemEditorCustomView.h"
#include "Ivra.UI.Editor.Model/Items/ItemEditor.h"

namespace Ivra::UI::Editor {

/// One item as the designer surface draws it: by the view that its kind has for that, else by its picture.
class ItemDesignerViewModel : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The designer surface makes it.")
  IVRA_READONLY_PROPERTY(bool, IsVisible, isVisible, false)
  IVRA_READONLY_PROPERTY(QString, Name, name)
  IVRA_READONLY_PROPERTY(QString, Icon, icon)
  /// In the units of the surface.
  IVRA_READONLY_PROPERTY(QSizeF, Size, size)
  IVRA_READONLY_PROPERTY(double, CornerRadius, cornerRadius, 8)
  /// The kind's own view. Empty where it has none.
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::HostedView, ExtensionView, extensionView)
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, ImageSource, imageSource)
  /// Why the content cannot be shown.
  IVRA_READONLY_PROPERTY(QString, Failure, failure)
  IVRA_READONLY_PROPERTY(bool, Zoomed, zoomed, false)
  IVRA_COMMAND(ToggleZoomCommand, toggleZoomCommand)

 public:
  using Host = std::weak_ptr<IItemEditorDesignerCustomViewHost>;

  /// Null for nothing.
  void Show(const std::shared_ptr<ItemEditor>& model, const Host& host);
  const std::shared_ptr<ItemEditor>& Model() const { return _model; }

  /// The picture could not be read.
  Q_INVOKABLE void OnPictureFailed();

 private:
  void read();
  Task<> renderAsync();
  Task<> explainAsync(std::stop_token run);

  std::shared_ptr<ItemEditor> _model;
  LatestRun _rendering;
  Subscriptions _subscriptions;
};

}  // namespace Ivra::UI::Editor
