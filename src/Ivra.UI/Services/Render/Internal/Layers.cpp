#include "Ivra.UI/Services/Render/Internal/Layers.h"

#include <QPainter>

#include "Ivra.Framework/Core/Exceptions.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Ink/Drawing/PaintInk.h"

namespace Ivra::UI::Render {
namespace {

void paint(QPainter& painter, const Layer& layer, const QTransform& offset) {
  const QRectF place({}, layer.Size);
  painter.setTransform(layer.Transform * offset);
  // A painter skips pixels where it shrinks much.
  const bool shrinks = layer.Picture.width() > layer.Size.width() * 1.5;
  painter.drawImage(place, shrinks ? layer.Picture.scaled(layer.Size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
                                   : layer.Picture);
  if (layer.Strokes.empty()) return;

  const QSizeF inked = layer.InkTurn % 180 == 0 ? place.size() : place.size().transposed();
  painter.translate(place.center());
  painter.rotate(layer.InkTurn);
  const QPointF corner(inked.width() * (layer.InkSite.x() - 0.5), inked.height() * (layer.InkSite.y() - 0.5));
  const QSizeF size(inked.width() * layer.InkSite.width(), inked.height() * layer.InkSite.height());
  Ink::PaintInk(painter, layer.Strokes, {corner, size});
}

}  // namespace

QImage Compose(const Layer& page, std::span<const Layer> attached, QMargins margins, QColor ground) {
  QImage picture(page.Size.grownBy(margins), QImage::Format_ARGB32_Premultiplied);
  if (picture.isNull()) throw Exception(Res::Get("Render.Failed"));
  picture.fill(ground);

  QPainter painter(&picture);
  painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
  const QTransform offset = QTransform::fromTranslate(margins.left(), margins.top());
  paint(painter, page, offset);
  for (const Layer& layer : attached) paint(painter, layer, offset);
  painter.end();
  return picture;
}

}  // namespace Ivra::UI::Render
