#pragma once
#include <QPointer>

#include "Ivra.HelixPlugin3D/Panoramas/PanoramaViewModel.h"
#include "Ivra.HelixPlugin3D/Scenes/SceneView.h"

namespace Ivra::HelixPlugin3D {

/// Shows a panorama's scene. It asks for the scene's pictures with as many pixels as are seen of them.
class PanoramaPicture : public Ivra::HelixPlugin3D::SceneView {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(
      Ivra::HelixPlugin3D::PanoramaViewModel* panorama READ Panorama WRITE SetPanorama NOTIFY panoramaChanged REQUIRED)

 public:
  using SceneView::SceneView;

  PanoramaViewModel* Panorama() const { return _panorama; }
  void SetPanorama(PanoramaViewModel* panorama);
  Task<> SharpenAsync() override;

 Q_SIGNALS:
  void panoramaChanged();

 private:
  void OnSizeAtRest(QSize size) override;
  void OnPictureChanged(const HelixPlugin3D::Scene& shown) override;

  QPointer<PanoramaViewModel> _panorama;
};

}  // namespace Ivra::HelixPlugin3D
