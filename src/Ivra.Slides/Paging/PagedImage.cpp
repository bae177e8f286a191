#include "Ivra.Slides/Paging/PagedImage.h"

namespace Ivra::Slides {

PagedImage::PagedImage(QQuickItem* parent) : QQuickItem(parent) {
  for (ImageEx*& image : _images) {
    image = new ImageEx(this);
    image->IsCached = false;
    image->setOpacity(0);  // An invisible one would not follow a zoom.
    connect(image, &ImageEx::imageOpened, this, &PagedImage::arrange);
    connect(this, &PagedImage::radiusChanged, image, [this, image] { image->setProperty("radius", _radius); });
  }
  _shown = _images.front();
  connect(this, &PagedImage::sourcesChanged, this, &PagedImage::arrange);
}

bool PagedImage::Holds(const PictureSource& picture) const {
  return std::ranges::any_of(_images, [&](const ImageEx* image) {
    return sourceOf(image) == picture && image->OpeningState() == ImageEx::ImageOpeningState::Opened;
  });
}

/// Into the image that is needed least, unless one has it already.
ImageEx* PagedImage::load(const PictureSource& picture) {
  if (const auto holder = std::ranges::find(_images, picture, sourceOf); holder != _images.end()) return *holder;
  ImageEx* const spare = *std::ranges::min_element(_images, {}, [this](const ImageEx* image) {
    const PictureSource held = sourceOf(image);
    return image == _shown ? 2 : int{!held.IsEmpty() && (held == _previous || held == _next)};
  });
  spare->SetSource(QVariant::fromValue(picture));
  return spare;
}

void PagedImage::arrange() {
  ImageEx* const wanted = load(_source);
  if (wanted->OpeningState() == ImageEx::ImageOpeningState::Opening) return;
  _shown->setOpacity(0);
  _shown = wanted;
  _shown->setOpacity(1);
  Q_EMIT shownChanged();
  for (const PictureSource& neighbour : {_next, _previous})
    if (!neighbour.IsEmpty()) load(neighbour);
}

void PagedImage::geometryChange(const QRectF& geometry, const QRectF& previous) {
  QQuickItem::geometryChange(geometry, previous);
  for (ImageEx* image : _images) image->setSize(geometry.size());
}

}  // namespace Ivra::Slides
