#include "Ivra.Common/Ink/Internal/InkLayer.h"

#include <QQuickWindow>
#include <QSGSimpleTextureNode>

namespace Ivra::Common {
namespace {

using Ink::InkPicture;

class TileNode final : public QSGSimpleTextureNode {
 public:
  TileNode() {
    setOwnsTexture(true);
    setFiltering(QSGTexture::Linear);
  }

  void Show(QQuickWindow& window, const QImage& image, const QRect& tile, const QRect& area) {
    if (std::exchange(_imageKey, image.cacheKey()) == image.cacheKey()) return;
    setTexture(window.createTextureFromImage(image));
    setRect(tile & area);
    setSourceRect(rect().translated(QPoint(InkPicture::Overlap, InkPicture::Overlap) - tile.topLeft()));
  }

 private:
  qint64 _imageKey = 0;
};

struct PictureNode final : QSGTransformNode {
  std::map<InkPicture::TileId, std::unique_ptr<TileNode>> Tiles;
};

}  // namespace

QSGNode* InkLayer::updatePaintNode(QSGNode* old, UpdatePaintNodeData*) {
  auto* node = old ? static_cast<PictureNode*>(old) : new PictureNode;
  QMatrix4x4 toItem;
  toItem.scale(static_cast<float>(Ink::PixelsPerUnit(parentItem()->size()) / Viewport().Scale));
  if (toItem != node->matrix()) node->setMatrix(toItem);

  std::erase_if(node->Tiles, [this](const auto& each) { return !_picture.Tiles().contains(each.first); });
  for (const auto& [id, image] : _picture.Tiles()) {
    std::unique_ptr<TileNode>& tile = node->Tiles[id];
    if (!tile) tile = std::make_unique<TileNode>();
    tile->Show(*window(), image, InkPicture::AreaOf(id), Viewport().Area);
    if (!tile->parent()) node->appendChildNode(tile.get());
  }
  return node;
}

}  // namespace Ivra::Common
