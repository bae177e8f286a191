#include "Ivra.UI/Items/Note/NoteViewModel.h"

#include "Ivra.Common/Actions/TextActions.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Colors/ColorExtensions.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"
#include "Ivra.UI/Items/Note/ChangeColorAction.h"
#include "Ivra.UI/Items/Note/NotePlugin.h"

namespace Ivra::UI::Items {

void NoteViewModel::OnInitialize() {
  SetWriting(Own(Common::ItemTextViewModel::Create(SharedInstance())));

  readColor();
  OnDataChanged(NoteExtension::ColorKey, [this] { readColor(); });

  SetIsAttached(Instance().HasParent());
  Listening += Instance().ParentChanged.Subscribe([this] { SetIsAttached(Instance().HasParent()); });
}

void NoteViewModel::OfferActions(AnnotationSite* ink) {
  Common::EnsureAddTextAction(Instance(), SharedFrom(Writing()));
  Common::EnsureInkManipulationAction(Instance(), ink);
  EnsureChangeColorAction(Instance());
}

NoteViewModel::Adding NoteViewModel::WhatToAdd() const {
  return {.Data = {{NoteExtension::ColorKey, Instance().Data().GetValue(NoteExtension::ColorKey, "")}}};
}

void NoteViewModel::readColor() {
  const QString stored = Instance().Data().GetValue(NoteExtension::ColorKey, "");
  SetBackgroundColor(ColorHelper::ParseHexa(stored).value_or(QColorConstants::Svg::aliceblue));
  const HslColor color = ToHsl(BackgroundColor());
  SetStickedColor(ToRgb({color.Hue - 4, color.Saturation, color.Luminance - 0.06}));
}

}  // namespace Ivra::UI::Items
