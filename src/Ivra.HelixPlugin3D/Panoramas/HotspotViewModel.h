#pragma once
#include <QQuickItem>

#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.HelixPlugin3D/Cameras/PerspectiveCamera.h"
#include "Ivra.HelixPlugin3D/Panoramas/KvPano.h"

namespace Ivra::HelixPlugin3D {

class PanoramaViewModel;

/// A spot of the scene that is shown. It leads to another scene, opens an item, or has something to say.
class HotspotViewModel : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  Q_PROPERTY(QString title READ Title CONSTANT)
  Q_PROPERTY(QString description READ Description CONSTANT)
  Q_PROPERTY(Ivra::Framework::PictureSource picture READ Picture CONSTANT)
  /// Of the picture, in pixels.
  Q_PROPERTY(QSizeF size READ Size CONSTANT)
  /// How far the picture lies from its place in the scene. A line joins them.
  Q_PROPERTY(QPointF offset READ Offset CONSTANT)
  /// Whether its place in the scene is in view. `Place` says where, from the middle of the view.
  IVRA_READONLY_PROPERTY(bool, IsVisible, isVisible, false)
  IVRA_READONLY_PROPERTY(QPointF, Place, place)
  IVRA_COMMAND(ChangeSceneCommand, changeSceneCommand)
  /// Its parameter is the element from which the item grows.
  IVRA_COMMAND(OpenItemCommand, openItemCommand)

 public:
  /// `picture` serves a hotspot that has none of its own.
  HotspotViewModel(PanoramaViewModel& panorama, KvHotspot model, const std::shared_ptr<Core::ImageInfo>& picture);

  const QString& Title() const { return _model.Title; }
  const QString& Description() const { return _model.Description; }
  PictureSource Picture() const { return _picture; }
  QSizeF Size() const;
  QPointF Offset() const { return {_model.Model.OffsetX, _model.Model.OffsetY}; }

  /// Puts it where the camera sees it, in a view of that size.
  void PlaceFor(const PerspectiveCamera& camera, QSizeF view);

 private:
  bool leadsOn() const;

  PanoramaViewModel& _panorama;
  const KvHotspot _model;
  const PictureSource _picture;
};

}  // namespace Ivra::HelixPlugin3D
