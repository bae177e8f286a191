#pragma once
#include <map>

#include "Ivra.Ink/Drawing/RasterizeInk.h"

namespace Ivra::Ink {

/// The pixels of a viewport, in tiles that exist only near ink: a change costs the tiles that it touches.
/// Copies share their pixels until they change them.
class InkPicture {
 public:
  /// Column and row.
  using TileId = std::pair<int, int>;

  /// Each tile also holds so many pixels of its neighbours, so that no seam shows when it is scaled.
  static constexpr int Overlap = 1;
  static constexpr int TileSide = 256 - 2 * Overlap;  // Graphics cards round the sides of a texture up.

  /// The pixels that the tile stands for.
  static QRect AreaOf(TileId tile) { return {tile.first * TileSide, tile.second * TileSide, TileSide, TileSide}; }
  /// The pixels that its image holds: the same with the overlap.
  static QRect ExtentOf(TileId tile) { return AreaOf(tile) + (QMargins() + Overlap); }
  /// All tiles whose images hold any of these pixels.
  static std::vector<TileId> TilesAt(const QRect& pixels);
  /// A tile's image with the viewport's area drawn anew. Null where it has no ink, before and after. Any thread may
  /// do this costly half of a change, and home then sets the tile.
  static QImage Redrawn(QImage image, TileId tile, std::span<const InkStroke> strokes, InkViewport viewport);

  explicit InkPicture(InkViewport viewport = {}) : _viewport(std::move(viewport)) {}

  const InkViewport& Viewport() const { return _viewport; }
  const std::map<TileId, QImage>& Tiles() const { return _tiles; }
  /// Null where there is none.
  QImage ImageOf(TileId tile) const;
  void SetImage(TileId tile, QImage image);

  /// Draws those pixels anew.
  void Redraw(const QRect& pixels, std::span<const InkStroke> strokes);
  /// Draws it above all that is there.
  void Overlay(const InkStroke& stroke);

 private:
  InkViewport _viewport;
  std::map<TileId, QImage> _tiles;
};

}  // namespace Ivra::Ink
