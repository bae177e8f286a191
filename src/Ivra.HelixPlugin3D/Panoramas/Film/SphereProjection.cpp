/*
 * Draws film frames as the inside of a sphere and raises `PictureReady` with the result. `FitTo`,
 * `Show` and `Rotate` each change the scene and call `draw`, which asks for a picture that `show`
 * later hands on. Nothing is drawn before there are both a view and a frame.
 */
#include "Ivra.HelixPlugin3D/Panoramas/Film/SphereProjection.h"

#include <cmath>

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.HelixPlugin3D/Cameras/LookAround.h"
#include "Ivra.HelixPlugin3D/Panoramas/TextureBuilder.h"
#include "Ivra.HelixPlugin3D/Scenes/ExEffectsManager.h"
#include "Ivra.Media/Items/PlayableControls.h"

namespace Ivra::HelixPlugin3D {

// A NaN fails both comparisons and so gives way to the default too.
SphereProjection::SphereProjection(double fieldOfView)
    : _fieldOfView(fieldOfView >= 1 && fieldOfView <= 179 ? fieldOfView : Media::PlayableControls().FieldOfView) {
  _scene.Camera = {.LookDirection = {0, 1, 0}, .UpDirection = {0, 0, 1}};
}

SphereProjection::~SphereProjection() { EffectsManagerHelper::Instance()->Forget(this); }

QSize SphereProjection::FitTo(QSize view, QSize film) {
  const double half = std::tan(qDegreesToRadians(_fieldOfView) / 2);
  if (std::exchange(_view, view) != view) {
    // Turns the angle across into the one from top to bottom. For 90° in a view of 1600 × 800,
    // `half` is 1 and the result about 53.1°. The film may then be 5027 pixels wide.
    _scene.Camera.FieldOfView = float(qRadiansToDegrees(2 * std::atan(half * view.height() / view.width())));
    draw();
  }
  const QSize whole = film.isEmpty() ? QSize(1920, 960) : film;
  return Framework::FitWithin(whole,
                              qCeil(M_PI * view.width() / half));  // As many pixels as the view has in its middle.
}

void SphereProjection::Show(const QImage& frame) {
  _scene.Content = TextureBuilder::SurroundWith(frame);
  ++_frame;
  draw();
}

void SphereProjection::Rotate(QPointF step, bool isInertial) {
  constexpr double degreesAPixel = 0.2;
  _scene.Camera = LookAround(_scene.Camera, step * degreesAPixel * (isInertial ? 0.5 : 1));
  draw();
}

void SphereProjection::draw() {
  if (!_scene.Content || _view.isEmpty()) return;
  const Task<QImage> picture = EffectsManagerHelper::Instance()->DrawAsync(this, {.Scene = _scene, .Size = _view});
  // `life` expires with this object, so a late picture doesn't touch it. `frame` is the number at
  // the time of the request.
  picture.WhenDone([this, picture, frame = _frame, life = std::weak_ptr(_life)] {
    if (!life.expired()) show(picture, frame);
  });
}

/// What cannot be drawn is shown as it came.
void SphereProjection::show(const Task<QImage>& picture, int frame) {
  if (IsCancellation(picture.Failure())) return;
  // Turning the view draws the same frame again, which must not count twice.
  if (std::exchange(_lastShown, frame) != frame) ++shownFrames;
  if (!picture.Failure()) return PictureReady.Raise(picture.Result());
  // Only the first failure is logged, as each frame may fail alike.
  if (!std::exchange(_hasFailed, true)) Logger("SphereProjection").Error("A 360° film stays flat.", picture.Failure());
  PictureReady.Raise(_scene.Content->Meshes.front().Material.DiffuseMap->Pixels);
}

}  // namespace Ivra::HelixPlugin3D
