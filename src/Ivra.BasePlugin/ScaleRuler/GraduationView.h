#pragma once
#include <QtQml/qqmlregistration.h>
#include <QQuickPaintedItem>

#include "Ivra.Framework/UI/Controls/Board/IDrawnForSize.h"

namespace Ivra::BasePlugin {

/// Draws the graduation of a ruler as one picture, with as many pixels as it has on the screen.
class GraduationView : public QQuickPaintedItem, public IDrawnForSize {
  Q_OBJECT
  QML_ELEMENT
  /// What the whole width stands for, in centimetres.
  Q_PROPERTY(double rulerSize MEMBER _rulerSize NOTIFY changed)
  Q_PROPERTY(QColor color MEMBER _color NOTIFY changed)
  Q_PROPERTY(QString fontFamily MEMBER _fontFamily NOTIFY changed)

 public:
  explicit GraduationView(QQuickItem* parent = nullptr);

  Task<> SharpenAsync() override;
  Q_SIGNAL void changed();

 private:
  void paint(QPainter* painter) override;
  void geometryChange(const QRectF& geometry, const QRectF& previous) override;
  void redraw();
  void endEnlargement();

  double _rulerSize = 0;
  /// How many times larger than on the board it is drawn for an export, with the marks of a ruler of that size.
  double _enlargement = 1;
  QColor _color = Qt::black;
  QString _fontFamily;
};

}  // namespace Ivra::BasePlugin
