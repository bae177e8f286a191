#pragma once
#include <QQuickWindow>
#include <QSGGeometryNode>
#include <QSGTextureMaterial>
#include <memory>

namespace Ivra::Framework::UI {

/// Draws a picture with smooth edges and round corners, without a layer. If its pixels have no transparency, all but
/// its rim is opaque: that is drawn in half the time, and spares what lies below, such as its shadow.
class PictureNode final : public QSGGeometryNode {
 public:
  /// One with hard edges has no rim.
  explicit PictureNode(bool hasHardEdges = false);

  /// Shows these pixels, or, if the image is null, those that the graphics card has already. `whole` is where the whole
  /// picture would lie, and `shown` the part of it that is drawn, with the same centre.
  void Show(QQuickWindow& window, const QImage& pixels, QRectF whole, QRectF shown, qreal radius);

 private:
  const bool _hasHardEdges;
  QSGGeometryNode _rim;
  QSGOpaqueTextureMaterial _opaque;
  std::unique_ptr<QSGTexture> _texture;
  qint64 _pixelsKey = 0;
};

}  // namespace Ivra::Framework::UI
