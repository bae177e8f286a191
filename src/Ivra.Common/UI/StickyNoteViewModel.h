#pragma once
#include "Ivra.Common/UI/ItemTextViewModel.h"
#include "Ivra.Framework/UI/Controls/Board/AnnotationSite.h"

namespace Ivra::Common {

/// A coloured square to write and type on, which may stick to another item.
class StickyNoteViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes those of the kinds.")
  IVRA_READONLY_PROPERTY(QColor, BackgroundColor, backgroundColor)
  /// Of the shade along the edge by which it sticks.
  IVRA_READONLY_PROPERTY(QColor, StickedColor, stickedColor)
  IVRA_READONLY_PROPERTY(bool, IsAttached, isAttached)
  IVRA_READONLY_PROPERTY(Ivra::Common::ItemTextViewModel*, Writing, writing)

 public:
  /// Fills the menu, some of whose actions work on that part of the view.
  Q_INVOKABLE virtual void OfferActions(Ivra::Framework::UI::AnnotationSite* ink);

 protected:
  void OnInitialize() override;

  /// A little darker, and warmer.
  static QColor Shade(const QColor& color);

 private:
  void readColor();
};

}  // namespace Ivra::Common
