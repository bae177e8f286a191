#pragma once
#include "Ivra.Common/UI/StickyNoteViewModel.h"

namespace Ivra::UI::Items {

class NoteViewModel : public Ivra::Common::StickyNoteViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")

 public:
  void OfferActions(Ivra::Framework::UI::AnnotationSite* ink) override;

 private:
  /// The next of the pad has the same colour.
  Adding WhatToAdd() const override;
};

}  // namespace Ivra::UI::Items
