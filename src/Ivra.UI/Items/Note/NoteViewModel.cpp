/*
 * Adds the colour menu to the actions of a sticky note, and hands the note's stored colour, or an
 * empty text without one, to the next.
 */
#include "Ivra.UI/Items/Note/NoteViewModel.h"

#include "Ivra.UI/Items/Note/ChangeColorAction.h"
#include "Ivra.UI/Items/Note/NotePlugin.h"

namespace Ivra::UI::Items {

void NoteViewModel::OfferActions(AnnotationSite* ink) {
  StickyNoteViewModel::OfferActions(ink);
  EnsureChangeColorAction(Instance());
}

NoteViewModel::Adding NoteViewModel::WhatToAdd() const {
  return {.Data = {{NoteExtension::ColorKey, Instance().Data().GetValue(NoteExtension::ColorKey, "")}}};
}

}  // namespace Ivra::UI::Items
