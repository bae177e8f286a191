/*
 * Gives the view of a picture item what it draws: picture, mask, turn, shadow and the shade of a
 * stuck note. OnInitialize sets what is known at once and leaves the stick colour to a task, which
 * sets IsInitialized at its end. After that, a change of parent repaints shadow and shade, and a
 * change of orientation requests a turn. Only items that cannot stick follow their orientation.
 */
#include "Ivra.BasePlugin/Image/ImageViewModel.h"

#include "Ivra.BasePlugin/Image/ImageExtension.h"
#include "Ivra.BasePlugin/Image/Internal/Shades.h"
#include "Ivra.Common/Actions/RotationAction.h"
#include "Ivra.Common/Actions/TextActions.h"
#include "Ivra.Core/Images/FileMaskInfo.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Framework/Core/Async/Safe.h"

namespace Ivra::BasePlugin {

void ImageViewModel::OnInitialize() {
  const Item& item = *Instance().Item();
  SetImageSource(GetImageSource(item.Extension<ImageExtension>()->ImageInfo()));
  if (item.UIMask()) SetMask(item.UIMask()->GetXaml());
  SetIsNote(Instance().CanStick());
  SetCanAdd(Instance().CanStick() && !item.NoChromeButtons);
  if (item.CanWrite) SetWriting(Own(Common::ItemTextViewModel::Create(SharedInstance())));

  // Rotation comes first, because turnedAspectRatio reads it.
  SetRotation(Common::OwnTurnOf(Instance()));
  Instance().SetAspectRatio(turnedAspectRatio());
  if (!item.CanStick()) {
    Common::EnsureRotationAction(Instance());
    OnDataChanged(ItemDataKeys::Orientation, [this] { followOrientation(); });
  }

  Listening += Instance().ParentChanged.Subscribe([this] { followParent(); });
  followParent();
  Safe::Forget("Initialize", findStickColorAsync());
}

void ImageViewModel::AttachInk(AnnotationSite* site) {
  if (!Writing()) return;
  Common::EnsureAddTextAction(Instance(), SharedFrom(Writing()));
  Common::EnsureInkManipulationAction(Instance(), site);
}

double ImageViewModel::ShadowMargin() const { return ShapeShadowMargin; }

void ImageViewModel::FollowPicture() {
  const auto image = Instance().Item()->Extension<ImageExtension>();
  // A longer side equal to that of FailureSize is taken to mean that the size could not be read,
  // so only then is the item prepared again.
  if (image->LongerSide() == ImageInfo::FailureSize.width()) Safe::Forget(findShapeAsync());
}

Task<> ImageViewModel::findShapeAsync() {
  const auto self = SharedFrom(this);
  co_await Instance().Item()->Extension<ImageExtension>()->PrepareAsync({});
  Instance().SetAspectRatio(turnedAspectRatio());
}

Task<> ImageViewModel::findStickColorAsync() {
  const auto self = SharedFrom(this);
  if (const auto image = Instance().Item()->Extension<ImageExtension>(); image->HasStickDecorations()) {
    _stickColor = co_await image->GetStickColorAsync();
    // followParent has already run without a colour, so it runs again to paint the shade.
    followParent();
  }
  SetIsInitialized(true);
}

// What sticks to something lies flat on it.
void ImageViewModel::followParent() {
  const bool isStuck = Instance().HasParent();
  // Stuck, the shadow is blurred by 2 instead of 15, which keeps it tight around the shape.
  // Instances that are only rendered get none.
  if (!Mask().isEmpty() && !Instance().RenderOnly())
    SetShadow(PictureSource(PaintShapeShadow(Mask(), isStuck ? 2 : 15)));
  SetShadowOpacity(isStuck ? 0.12 : 0.3);
  SetStickDecoration(isStuck && _stickColor ? PictureSource(PaintStickShade(*_stickColor)) : PictureSource());
}

void ImageViewModel::followOrientation() {
  const int before = Rotation();
  // The turn is passed as a difference: from 90 to 180 it is 90. An unchanged rotation requests
  // nothing.
  if (SetRotation(Common::OwnTurnOf(Instance())))
    Common::RequestTurn(Instance(), Rotation() - before, turnedAspectRatio());
}

double ImageViewModel::turnedAspectRatio() const {
  const double ratio = Instance().Item()->InitialAspectRatio;
  return Rotation() % 180 == 0 ? ratio : 1 / ratio;
}

}  // namespace Ivra::BasePlugin
