/*
 * Connects the scene view with its view model: sizes go to the panorama, which fetches fitting
 * pictures, and each scene that is shown is reported back to it.
 */
#include "Ivra.HelixPlugin3D/Panoramas/PanoramaPicture.h"

#include "Ivra.Framework/Core/Async/Safe.h"

namespace Ivra::HelixPlugin3D {

void PanoramaPicture::SetPanorama(PanoramaViewModel* panorama) {
  _panorama = panorama;
  Q_EMIT panoramaChanged();
}

Task<> PanoramaPicture::SharpenAsync() {
  // The view may be destroyed during the wait, so it is checked before the base class goes on.
  const QPointer<PanoramaPicture> self = this;
  if (_panorama) co_await _panorama->SharpenAsync(WantedSize());
  if (self) co_await SceneView::SharpenAsync();
}

void PanoramaPicture::OnSizeAtRest(QSize size) {
  if (_panorama) Safe::Forget("SharpenAsync", _panorama->SharpenAsync(size));
}

void PanoramaPicture::OnPictureChanged(const HelixPlugin3D::Scene& shown) {
  if (_panorama) _panorama->OnShown(shown);
}

}  // namespace Ivra::HelixPlugin3D
