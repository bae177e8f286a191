#pragma once
#include <QQuickWindow>
#include <QSGGeometryNode>
#include <QSGTexture>
#include <memory>

namespace Ivra::Framework::UI {

/// Draws a picture with smooth edges and round corners, without a layer.
class PictureNode final : public QSGGeometryNode {
 public:
  /// An opaque one has hard edges, and its pixels no transparency: it is drawn in half the time.
  explicit PictureNode(bool isOpaque = false);

  /// Shows these pixels, or, if the image is null, those that the graphics card has already. `whole` is where the whole
  /// picture would lie, and `shown` the part of it that is drawn, with the same centre.
  void Show(QQuickWindow& window, const QImage& pixels, QRectF whole, QRectF shown, qreal radius);

 private:
  const bool _isOpaque;
  std::unique_ptr<QSGTexture> _texture;
  qint64 _pixelsKey = 0;
};

}  // namespace Ivra::Framework::UI
