#pragma once
#include <QQuickWindow>
#include <QSGGeometryNode>
#include <QSGTexture>
#include <memory>

namespace Ivra::Framework::UI {

/// Draws a picture with smooth edges and round corners, without a layer.
class PictureNode final : public QSGGeometryNode {
 public:
  PictureNode();

  /// Uploads the pixels, unless it has them or gets none.
  /// `whole` is where all of them would lie; `shown` shares its centre.
  void Show(QQuickWindow& window, const QImage& pixels, QRectF whole, QRectF shown, qreal radius);

 private:
  std::unique_ptr<QSGTexture> _texture;
  qint64 _pixelsKey = 0;
};

}  // namespace Ivra::Framework::UI
