#include "Ivra.Common/UI/StickyNoteViewModel.h"

#include "Ivra.Common/Actions/TextActions.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Framework/Core/Colors/ColorExtensions.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"

namespace Ivra::Common {

void StickyNoteViewModel::OnInitialize() {
  SetWriting(Own(ItemTextViewModel::Create(SharedInstance())));

  readColor();
  OnDataChanged(ItemDataKeys::NoteColor, [this] { readColor(); });

  SetIsAttached(Instance().HasParent());
  Listening += Instance().ParentChanged.Subscribe([this] { SetIsAttached(Instance().HasParent()); });
}

void StickyNoteViewModel::OfferActions(AnnotationSite* ink) {
  EnsureAddTextAction(Instance(), SharedFrom(Writing()));
  EnsureInkManipulationAction(Instance(), ink);
}

QColor StickyNoteViewModel::Shade(const QColor& color) {
  const HslColor shades = ToHsl(color);
  return ToRgb({shades.Hue - 4, shades.Saturation, shades.Luminance - 0.06});
}

void StickyNoteViewModel::readColor() {
  const QString stored = Instance().Data().GetValue(ItemDataKeys::NoteColor, "");
  SetBackgroundColor(ColorHelper::ParseHexa(stored).value_or(QColorConstants::Svg::aliceblue));
  SetStickedColor(Shade(BackgroundColor()));
}

}  // namespace Ivra::Common
