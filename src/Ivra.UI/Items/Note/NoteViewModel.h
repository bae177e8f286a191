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
  IVRA_READONLY_PROPERTY(Ivra::Common::ItemTextViewModel*, Writing, writing)

 public:
  /// Fills the menu, some of whose actions work on that part of the view.
  Q_INVOKABLE void OfferActions(Ivra::Framework::UI::AnnotationSite* ink);

 private:
  void OnInitialize() override;
  /// The next of the pad has the same colour.
  Adding WhatToAdd() const override;
  void readColor();
};

}  // namespace Ivra::UI::Items
