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

  /// New pixels for a part of one tile. A null image is transparent.
  struct Patch {
    TileId Tile;
    QRect Pixels;
    QImage Image;
  };
  using Patches = std::vector<Patch>;

  static constexpr int TileSide = 256;
  /// Each tile also holds so many pixels of its neighbours, so that no seam shows when it is scaled.
  static constexpr int Overlap = 1;

  /// The pixels that the tile stands for, without the overlap.
  static QRect AreaOf(TileId tile) { return {tile.first * TileSide, tile.second * TileSide, TileSide, TileSide}; }
  /// The costly half of a change, which works on any thread.
  static Patches Draw(std::span<const InkStroke> strokes, const InkViewport& viewport, const QRect& pixels);

  explicit InkPicture(InkViewport viewport = {}) : _viewport(std::move(viewport)) {}

  const InkViewport& Viewport() const { return _viewport; }
  const std::map<TileId, QImage>& Tiles() const { return _tiles; }

  void Replace(const Patches& patches);
  /// Draws it above all that is there.
  void Overlay(const InkStroke& stroke);

 private:
  void apply(const Patch& patch, bool replaces);

  InkViewport _viewport;
  std::map<TileId, QImage> _tiles;
};

}  // namespace Ivra::Ink
