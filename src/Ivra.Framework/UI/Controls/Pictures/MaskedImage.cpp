#include "Ivra.Framework/UI/Controls/Pictures/MaskedImage.h"

#include <QPainter>

#include "Ivra.Framework/Imaging/ShapeReader.h"

namespace Ivra::Framework::UI {
namespace {

QImage paint(const Shape& shape, QSize size, const QBrush& brush) {
  QImage image(size.expandedTo({1, 1}), QImage::Format_ARGB32_Premultiplied);
  image.fill(Qt::transparent);
  QPainter painter(&image);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.fillPath(shape.StretchedOver(image.rect()), brush);
  return image;
}

QImage fallback() {
  Shape disc;
  disc.Outline.addEllipse(0, 0, 1, 1);
  return paint(disc, {50, 50}, Qt::red);
}

QImage inOwnFill(const Shape& shape) {
  return paint(shape, shape.Outline.boundingRect().size().scaled(512, 512, Qt::KeepAspectRatio).toSize(), shape.Fill);
}

}  // namespace

MaskedImage::MaskedImage(QQuickItem* parent) : ImageEx(parent, Stretch::ShrinkToFit) {
  connect(this, &MaskedImage::changed, this, &MaskedImage::reload);
}

void MaskedImage::reload() {
  const PictureSource picture = PictureSourceOf(_imageSource).value_or(PictureSource());
  if (_mask.isEmpty()) return Load(picture, {});
  const std::optional<Shape> shape = ReadShape(_mask);
  if (!shape) return Load(PictureSource(fallback()), {});
  if (picture.IsEmpty()) return Load(PictureSource(inOwnFill(*shape)), {});
  Load(picture, [shape](const QImage& pixels) { return paint(*shape, pixels.size(), pixels); });
}

}  // namespace Ivra::Framework::UI
