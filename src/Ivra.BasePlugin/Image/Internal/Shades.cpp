/*
 * Paints the two small pictures that the view stretches over an item: the soft shadow of a mask,
 * and the shade along a stuck note's top. Both start from a transparent square and use a side of
 * 240 pixels for the item itself.
 */
#include "Ivra.BasePlugin/Image/Internal/Shades.h"

#include <QPainter>

#include "Ivra.Framework/Core/Colors/ColorExtensions.h"
#include "Ivra.Framework/Imaging/ShapeReader.h"

namespace Ivra::BasePlugin {
namespace {

constexpr int side = 240;

QImage blank(int length) {
  QImage image(length, length, QImage::Format_ARGB32_Premultiplied);
  image.fill(Qt::transparent);
  return image;
}

QImage resized(const QImage& image, int length) {
  return image.scaled(length, length, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

}  // namespace

// Gives a null image for a mask that cannot be read. A blur of 15 shrinks 300 pixels to 40, 37 and
// 33 in turn. It must lie between 1 and 75, or the smallest grid has no pixels left.
QImage PaintShapeShadow(const QString& mask, int blur) {
  const std::optional<Framework::Shape> shape = Framework::ReadShape(mask);
  if (!shape) return {};
  // 240 * 0.125 is 30 pixels on each side, so the whole image is 300 wide.
  constexpr int margin = static_cast<int>(side * ShapeShadowMargin);
  constexpr int whole = side + 2 * margin;
  QImage image = blank(whole);
  QPainter(&image).fillPath(shape->StretchedOver({margin, margin, side, side}), Qt::black);
  // Each trip through fewer pixels blurs; grids that differ hide each other.
  for (const int pixels : {2 * whole / blur, 2 * whole / blur - 3, 2 * whole / blur - 7})
    image = resized(resized(image, pixels), whole);
  return image;
}

QImage PaintStickShade(QColor color) {
  QLinearGradient fade(0, 0, 0, side);
  // The stops fall on rows 48 and 60 of 240; below the last one the shade stays transparent.
  fade.setStops({{0, ToAlpha(color, color.alphaF() * 0.55)},
                 {0.2, ToAlpha(color, color.alphaF() * 0.35)},
                 {0.25, ToAlpha(color, 0)}});
  QImage image = blank(side);
  QPainter(&image).fillRect(image.rect(), fade);
  return image;
}

}  // namespace Ivra::BasePlugin
