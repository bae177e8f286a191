#pragma once
#include "Ivra.Common/UI/ItemTextViewModel.h"
#include "Ivra.Framework/UI/Controls/Board/AnnotationSite.h"

namespace Ivra::UI::Items {

class NoteViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")
  IVRA_READONLY_PROPERTY(QColor, BackgroundColor, backgroundColor)
  /// Of the shade along the edge by which it sticks.
  IVRA_READONLY_PROPERTY(QColor, StickedColor, stickedColor)
  IVRA_READONLY_PROPERTY(bool, IsAttached, isAttached)
  IVRA_COMPUTED_PROPERTY(Ivra::Common::ItemTextViewModel*, Writing, writing)
  /// Another note of this colour. Takes the button, out of which that grows.
  IVRA_COMMAND(AddCommand, addCommand)

 public:
  /// The view hands over the parts that the menu and the board work on.
  Q_INVOKABLE void Attach(Ivra::Framework::UI::AnnotationSite* ink, QQuickItem* addButton);

 private:
  void OnInitialize() override;
  void OnCleanup() override;
  void readColor();

  std::shared_ptr<Common::ItemTextViewModel> _text;
};

}  // namespace Ivra::UI::Items
