#pragma once
#include <QtQml/qqmlregistration.h>
#include <QBrush>
#include <QPainterPath>
#include <QQuickPaintedItem>

namespace Ivra::Framework::UI {

/// The base of items that fill one outline, with smooth edges at any angle and without a layer.
class PaintedShape : public QQuickPaintedItem {
  Q_OBJECT
  QML_ANONYMOUS

 public:
  void paint(QPainter* painter) override;

 protected:
  explicit PaintedShape(QQuickItem* parent);

  /// What to fill, and with what, in the item's coordinates.
  virtual QPainterPath Outline() const = 0;
  virtual QBrush Brush() const = 0;

  void geometryChange(const QRectF& geometry, const QRectF& previous) override;
};

}  // namespace Ivra::Framework::UI
