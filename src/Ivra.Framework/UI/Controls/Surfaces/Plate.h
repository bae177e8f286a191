#pragma once
#include <QtQml/qqmlregistration.h>
#include <QQuickItem>

namespace Ivra::Framework::UI {

/// A rounded rectangle with a rim, smooth at any scale and angle. It is two triangles, where Qt's `Rectangle` is some
/// hundreds: take it for what there is much of, such as buttons.
class Plate : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QColor color MEMBER _color NOTIFY lookChanged)
  /// What the colour turns into towards the bottom, if it does.
  Q_PROPERTY(QColor lowerColor MEMBER _lowerColor NOTIFY lookChanged)
  Q_PROPERTY(float radius READ Radius WRITE SetRadius NOTIFY lookChanged)
  /// The colour of the rim, which lies inside the shape and over its colour.
  Q_PROPERTY(QColor rimColor MEMBER _rimColor NOTIFY lookChanged)
  Q_PROPERTY(float rimWidth MEMBER _rimWidth NOTIFY lookChanged)

 public:
  explicit Plate(QQuickItem* parent = nullptr);

  float Radius() const { return _radius; }
  void SetRadius(float radius);

 Q_SIGNALS:
  void lookChanged();

 private:
  QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override;
  void geometryChange(const QRectF& geometry, const QRectF& previous) override;

  QColor _color = Qt::transparent;
  QColor _lowerColor;
  QColor _rimColor = Qt::transparent;
  float _radius = 0;
  float _rimWidth = 1;
};

}  // namespace Ivra::Framework::UI
