#include "Ivra.Slides/Hotspots/PoiViewModel.h"

#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Slides {

PoiViewModel::PoiViewModel(const PoiBase& poi, Owner owner) : _model(poi), _owner(std::move(owner)) {
  SetTitle(poi.Title);
  SetTitleColor(poi.TitleColor.value_or(Qt::white));
}

PoiViewModel::PoiViewModel(const Poi& poi, const Owner& owner) : PoiViewModel(static_cast<const PoiBase&>(poi), owner) {
  SetBox({poi.X, poi.Y, poi.Width, poi.Height});
  SetRotation(poi.Rotation);
  const auto files = owner.lock();
  if (!files || poi.Image.isEmpty()) return;
  for (const QString& name : {poi.Image, StemOf(poi.Image)})
    if (const auto resource = files->GetFileResource(name); resource && Image().IsEmpty())
      SetImage(PictureSource(resource->File()));
}

PoiViewModel::PoiViewModel(const PolygonalPoi& poi, const Owner& owner)
    : PoiViewModel(static_cast<const PoiBase&>(poi), owner) {
  SetBox(poi.Points.boundingRect());
  SetPoints(QVariant::fromValue(poi.Points));
  SetCentroid(GetCentroid(poi.Points));
  SetColor(ColorHelper::ParseHexa(poi.Color).value_or(QColor(255, 0, 0, 100)));
}

QString PoiViewModel::Link() const {
  if (_model.Type == PoiActionType::OpenFile || _model.Type == PoiActionType::Hyperlink)
    return QUrl::fromPercentEncoding(_model.ExternalLink.toUtf8());
  const QString name = NameOf(_model.Type);
  return Res::Format("Slideshow.PoiAction." + (name.isEmpty() ? "Invalid" : name),
                     _model.TargetSlideIndex ? QString::number(*_model.TargetSlideIndex + 1) : QString());
}

QString PoiViewModel::LinkIcon() const {
  switch (_model.Type) {
    using enum PoiActionType;
    case JumpSpecificSlide:
      return Glyphs::Slide;
    case OpenFile:
    case Hyperlink:
      return Glyphs::Link;
    case JumpFirstSlide:
      return Glyphs::FirstSlide;
    case JumpPreviousSlide:
      return Glyphs::PreviousSlide;
    case JumpNextSlide:
      return Glyphs::NextSlide;
    case JumpLastSlide:
      return Glyphs::LastSlide;
    case ZoomSpecificSlide:
      return Glyphs::ZoomToSlide;
  }
  return Glyphs::InvalidAction;
}

RelayCommand* PoiViewModel::ShowPoiCommand() {
  return GetCheckCommand<ItemInstanceShowSource>({}, [this](ItemInstanceShowSource from) {
    if (const auto owner = _owner.lock()) owner->PoiAction(_model, from);
  });
}

QPointF GetCentroid(const QPolygonF& points) {
  if (points.isEmpty()) return {0, 0};
  double doubleArea = 0;
  QPointF sum;
  QPointF previous = points.last();
  for (const QPointF& point : points) {
    const double cross = point.x() * previous.y() - previous.x() * point.y();
    doubleArea += cross;
    sum += (previous + point) * cross;
    previous = point;
  }
  return std::abs(doubleArea) < 1e-7 ? QPointF(-1, -1) : sum / (3 * doubleArea);
}

}  // namespace Ivra::Slides
