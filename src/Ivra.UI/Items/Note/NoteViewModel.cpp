#include "Ivra.UI/Items/Note/NoteViewModel.h"

#include "Ivra.Common/Actions/TextActions.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Colors/ColorExtensions.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Sdk/Services/ISessionService.h"
#include "Ivra.UI/Items/Note/ChangeColorAction.h"
#include "Ivra.UI/Items/Note/NotePlugin.h"

namespace Ivra::UI::Items {

void NoteViewModel::OnInitialize() {
  _text = Common::ItemTextViewModel::Create(SharedInstance());

  readColor();
  OnDataChanged(NoteExtension::ColorKey, [this] { readColor(); });

  SetIsAttached(Instance().HasParent());
  Listening += Instance().ParentChanged.Subscribe([this] { SetIsAttached(Instance().HasParent()); });
}

void NoteViewModel::OnCleanup() {
  if (_text) _text->Cleanup();
}

void NoteViewModel::Attach(AnnotationSite* ink, QQuickItem* addButton) {
  Instance().SetVisualBehavior(addButton, VisualBehavior::Default | VisualBehavior::ScaleWithItem);
  Common::EnsureAddTextAction(Instance(), _text);
  Common::EnsureInkManipulationAction(Instance(), ink);
  EnsureChangeColorAction(Instance());
}

Common::ItemTextViewModel* NoteViewModel::Writing() const { return _text.get(); }

RelayCommand* NoteViewModel::AddCommand() {
  return GetCheckCommand<QQuickItem*>({}, [this](QQuickItem* button) {
    MetadataContainer data;
    data.SetValue(NoteExtension::ColorKey, Instance().Data().GetValue(NoteExtension::ColorKey, ""));
    Resolve<ISessionService>()->ShowNewItemInstance(Instance().Item(), ShowSourceOf(button), data.GetInternalStore());
  });
}

void NoteViewModel::readColor() {
  const QString stored = Instance().Data().GetValue(NoteExtension::ColorKey, "");
  SetBackgroundColor(ColorHelper::ParseHexa(stored).value_or(QColorConstants::Svg::aliceblue));
  const HslColor color = ToHsl(BackgroundColor());
  SetStickedColor(ToRgb({color.Hue - 4, color.Saturation, color.Luminance - 0.06}));
}

}  // namespace Ivra::UI::Items
