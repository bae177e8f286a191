#include "Ivra.UI/Controls/Board/TiledBackground.h"

#include <QPainter>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Imaging/PictureCache.h"

namespace Ivra::UI {

using Framework::PictureCache;

TiledBackground::TiledBackground(QQuickItem* parent) : QQuickPaintedItem(parent) {
  // Until there is a tile: Qt keeps pixels of its whole size, even while it is hidden.
  setFlag(ItemHasContents, false);
}

void TiledBackground::SetBackgroundFile(const PictureSource& file) {
  if (std::exchange(_file, file) == file) return;
  Q_EMIT backgroundFileChanged();
  if (!file.IsEmpty()) Safe::Forget("updateRender", readTileAsync(_reading.Restart()));
}

Task<> TiledBackground::readTileAsync(std::stop_token run) {
  const QSize largest(PictureCache::LongestSide, PictureCache::LongestSide);
  const Framework::Picture tile = co_await PictureCache::Shared().GetAsync(_file, {.Box = largest}, run);
  if (run.stop_requested()) co_return;
  _tile =
      tile.Pixels.scaled(tile.FullSize.boundedTo(tile.Pixels.size()), Qt::KeepAspectRatio, Qt::SmoothTransformation);
  setFlag(ItemHasContents);
  update();
}

void TiledBackground::paint(QPainter* painter) { painter->fillRect(boundingRect(), _tile); }

}  // namespace Ivra::UI
