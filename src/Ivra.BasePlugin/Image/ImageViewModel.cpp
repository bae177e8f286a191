#include "Ivra.BasePlugin/Image/ImageViewModel.h"

#include "Ivra.BasePlugin/Image/ImageExtension.h"
#include "Ivra.BasePlugin/Image/Internal/Shades.h"
#include "Ivra.Common/Actions/RotationAction.h"
#include "Ivra.Common/Actions/TextActions.h"
#include "Ivra.Core/Images/FileMaskInfo.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Sdk/Services/ISessionService.h"

namespace Ivra::BasePlugin {

void ImageViewModel::OnInitialize() {
  const Item& item = *Instance().Item();
  SetImageSource(GetImageSource(item.Extension<ImageExtension>()->ImageInfo()));
  if (item.UIMask()) SetMask(item.UIMask()->GetXaml());
  SetIsNote(Instance().CanStick());
  SetCanAdd(Instance().CanStick() && !item.NoChromeButtons);
  if (item.CanWrite) {
    _text = Common::ItemTextViewModel::Create(SharedInstance());
    SetWriting(_text.get());
  }

  SetRotation(Common::OwnTurnOf(Instance()));
  Instance().SetAspectRatio(turnedAspectRatio());
  if (!item.CanStick()) {
    Common::EnsureRotationAction(Instance());
    OnDataChanged("orientation", [this] { followOrientation(); });
  }

  Listening += Instance().ParentChanged.Subscribe([this] { followParent(); });
  followParent();
  Safe::Forget("Initialize", findStickColorAsync());
}

void ImageViewModel::OnCleanup() {
  if (_text) _text->Cleanup();
}

RelayCommand* ImageViewModel::AddImageViewCommand() {
  return GetCheckCommand<QQuickItem*>("Image.Add", [this](QQuickItem* button) {
    Resolve<ISessionService>()->ShowNewItemInstance(Instance().Item(), ShowSourceOf(button));
  });
}

void ImageViewModel::AttachAddButton(QQuickItem* button) {
  Instance().SetVisualBehavior(button, VisualBehavior::Default | VisualBehavior::ScaleWithItem);
}

void ImageViewModel::AttachInk(AnnotationSite* site) {
  if (!_text) return;
  Common::EnsureAddTextAction(Instance(), _text);
  Common::EnsureInkManipulationAction(Instance(), site);
}

double ImageViewModel::ShadowMargin() const { return ShapeShadowMargin; }

Task<> ImageViewModel::findStickColorAsync() {
  const auto self = SharedFrom(this);
  if (const auto image = Instance().Item()->Extension<ImageExtension>(); image->HasStickDecorations()) {
    _stickColor = co_await image->GetStickColorAsync();
    followParent();
  }
  SetIsInitialized(true);
}

// What sticks to something lies flat on it.
void ImageViewModel::followParent() {
  const bool isStuck = Instance().HasParent();
  if (!Mask().isEmpty() && !Instance().RenderOnly())
    SetShadow(PictureSource(PaintShapeShadow(Mask(), isStuck ? 2 : 15)));
  SetShadowOpacity(isStuck ? 0.12 : 0.3);
  SetStickDecoration(isStuck && _stickColor ? PictureSource(PaintStickShade(*_stickColor)) : PictureSource());
}

void ImageViewModel::followOrientation() {
  const int before = Rotation();
  if (SetRotation(Common::OwnTurnOf(Instance())))
    Common::RequestTurn(Instance(), Rotation() - before, turnedAspectRatio());
}

double ImageViewModel::turnedAspectRatio() const {
  const double ratio = Instance().Item()->InitialAspectRatio;
  return Rotation() % 180 == 0 ? ratio : 1 / ratio;
}

}  // namespace Ivra::BasePlugin
