/*
 * Keeps ink as a sparse map of tile images. Redraw takes each touched tile out of the map, lets
 * Redrawn rasterize the strokes into it, and puts it back unless it is null. Overlay rasterizes a
 * single stroke and paints it over the tiles, without needing the other strokes.
 */
#include "Ivra.Ink/Drawing/InkPicture.h"

#include <QPainter>
#include <algorithm>

namespace Ivra::Ink {
namespace {

QImage emptyTile() {
  constexpr int side = InkPicture::TileSide + 2 * InkPicture::Overlap;
  QImage image(side, side, QImage::Format_ARGB32_Premultiplied);
  image.fill(Qt::transparent);
  return image;
}

bool hasInk(const QImage& image) {
  // A transparent premultiplied pixel is 0, so any other value is ink.
  const std::span pixels(reinterpret_cast<const QRgb*>(image.constBits()), image.sizeInBytes() / sizeof(QRgb));
  return std::ranges::any_of(pixels, std::identity());
}

}  // namespace

std::vector<InkPicture::TileId> InkPicture::TilesAt(const QRect& pixels) {
  std::vector<TileId> tiles;
  if (pixels.isEmpty()) return tiles;
  // Neighbours hold these pixels in their overlap: x = 254 reaches from 253 to 255 and so touches
  // columns 0 and 1. Division rounds towards zero, so a reach of -1 stays in column 0.
  const QRect reach = pixels + (QMargins() + Overlap);
  for (int row = reach.top() / TileSide; row <= reach.bottom() / TileSide; ++row)
    for (int column = reach.left() / TileSide; column <= reach.right() / TileSide; ++column)
      tiles.emplace_back(column, row);
  return tiles;
}

QImage InkPicture::Redrawn(QImage image, TileId tile, std::span<const InkStroke> strokes, InkViewport viewport) {
  const QRect extent = ExtentOf(tile);
  viewport.Area &= extent;
  const bool isNew = image.isNull();
  if (isNew && strokes.empty()) return image;
  if (isNew) image = emptyTile();
  RasterizeInk(strokes, viewport, image, extent.topLeft());
  // Only a new image is searched for ink; one that existed is kept even if it is now blank.
  return isNew && !hasInk(image) ? QImage() : image;
}

QImage InkPicture::ImageOf(TileId tile) const {
  const auto found = _tiles.find(tile);
  return found == _tiles.end() ? QImage() : found->second;
}

void InkPicture::SetImage(TileId tile, QImage image) {
  if (image.isNull())
    _tiles.erase(tile);
  else
    _tiles[tile] = std::move(image);
}

void InkPicture::Redraw(const QRect& pixels, std::span<const InkStroke> strokes) {
  for (const TileId tile : TilesAt(pixels)) {
    const auto old = _tiles.extract(tile);  // Alone with its pixels, it changes them in place.
    SetImage(tile, Redrawn(old ? std::move(old.mapped()) : QImage(), tile, strokes,
                           {_viewport.Scale, pixels, _viewport.Mask}));
  }
}

void InkPicture::Overlay(const InkStroke& stroke) {
  const QRect pixels = _viewport.PixelsOf(stroke.BoundingRect());
  for (const TileId tile : TilesAt(pixels)) {
    const QRect extent = ExtentOf(tile), part = extent & pixels;
    const QImage ink = RasterizeInk({&stroke, 1}, {_viewport.Scale, part, _viewport.Mask});
    // Checked before the lookup, which would create an entry for the tile.
    if (!hasInk(ink)) continue;
    QImage& image = _tiles[tile];
    if (image.isNull()) image = emptyTile();
    // From the picture's pixels to the image's: tile 1 starts at 253, so x = 300 lands at 47.
    QPainter(&image).drawImage(part.topLeft() - extent.topLeft(), ink);
  }
}

}  // namespace Ivra::Ink
