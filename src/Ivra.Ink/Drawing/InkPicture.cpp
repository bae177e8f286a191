#include "Ivra.Ink/Drawing/InkPicture.h"

#include <QPainter>
#include <algorithm>

namespace Ivra::Ink {
namespace {

constexpr QMargins overlap = QMargins() + InkPicture::Overlap;

}  // namespace

InkPicture::Patches InkPicture::Draw(std::span<const InkStroke> strokes, const InkViewport& viewport,
                                     const QRect& pixels) {
  Patches patches;
  if (pixels.isEmpty()) return patches;
  const QImage whole = RasterizeInk(strokes, {viewport.Scale, pixels, viewport.Mask});
  const QRect reach = pixels + overlap;
  for (int row = reach.top() / TileSide; row <= reach.bottom() / TileSide; ++row) {
    for (int column = reach.left() / TileSide; column <= reach.right() / TileSide; ++column) {
      const QRect part = (AreaOf({column, row}) + overlap) & pixels;
      QImage image = whole.copy(part.translated(-pixels.topLeft()));
      const std::span values(reinterpret_cast<const QRgb*>(image.constBits()), image.sizeInBytes() / sizeof(QRgb));
      const bool hasInk = std::ranges::any_of(values, std::identity());
      patches.push_back({{column, row}, part, hasInk ? std::move(image) : QImage()});
    }
  }
  return patches;
}

void InkPicture::Replace(const Patches& patches) {
  for (const Patch& patch : patches) apply(patch, true);
}

void InkPicture::Overlay(const InkStroke& stroke) {
  for (const Patch& patch : Draw({&stroke, 1}, _viewport, _viewport.PixelsOf(stroke.BoundingRect())))
    if (!patch.Image.isNull()) apply(patch, false);
}

void InkPicture::apply(const Patch& patch, bool replaces) {
  if (patch.Image.isNull() && !_tiles.contains(patch.Tile)) return;
  const QRect area = AreaOf(patch.Tile) + overlap;
  QImage& tile = _tiles[patch.Tile];
  if (tile.isNull()) {
    tile = QImage(area.size(), QImage::Format_ARGB32_Premultiplied);
    tile.fill(Qt::transparent);
  }
  QPainter painter(&tile);
  painter.translate(-area.topLeft());
  if (replaces) painter.setCompositionMode(QPainter::CompositionMode_Source);
  if (patch.Image.isNull())
    painter.fillRect(patch.Pixels, Qt::transparent);
  else
    painter.drawImage(patch.Pixels.topLeft(), patch.Image);
}

}  // namespace Ivra::Ink
