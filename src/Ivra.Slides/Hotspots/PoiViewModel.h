#pragma once
#include <QtQml/qqmlregistration.h>

#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.Slides/Hotspots/ISlideshowViewModel.h"

namespace Ivra::Slides {

/// A hotspot of either shape. Lengths are in the units of its slide.
class PoiViewModel : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("A slide's view-model makes it.")
  /// Where the hotspot lies. For a polygon, its bounds.
  IVRA_READONLY_PROPERTY(QRectF, Box, box)
  IVRA_READONLY_PROPERTY(double, Rotation, rotation)
  IVRA_READONLY_PROPERTY(QString, Title, title)
  IVRA_READONLY_PROPERTY(QColor, TitleColor, titleColor)
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Image, image)
  /// What a press on the hotspot does, in words.
  IVRA_COMPUTED_PROPERTY(QString, Link, link)
  // Only polygons have these. Their corners and centre are measured from the slide's top left corner.
  IVRA_READONLY_PROPERTY(QVariant, Points, points)  // A `QPolygonF`, which QML cannot name.
  IVRA_READONLY_PROPERTY(QPointF, Centroid, centroid)
  IVRA_READONLY_PROPERTY(QColor, Color, color)
  /// Does what the hotspot is for. Its parameter is the `ItemInstanceShowSource` of the press.
  IVRA_COMMAND(ShowPoiCommand, showPoiCommand)

 public:
  using Owner = std::weak_ptr<ISlideshowViewModel>;

  PoiViewModel(const Poi& poi, const Owner& owner);
  PoiViewModel(const PolygonalPoi& poi, const Owner& owner);

  const PoiBase& Model() const { return _model; }
  /// The glyph for `Link`.
  QString LinkIcon() const;

 private:
  PoiViewModel(const PoiBase& poi, Owner owner);

  PoiBase _model;
  Owner _owner;
};

/// The centre of a polygon's area. (0, 0) without points, and (-1, -1) for points that enclose nothing.
QPointF GetCentroid(const QPolygonF& points);

}  // namespace Ivra::Slides
