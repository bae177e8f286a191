#pragma once
#include "Ivra.Framework/UI/Controls/Symbols/PaintedShape.h"

namespace Ivra::Framework::UI {

/// The part of `Icon` that draws path data.
class IconPath : public Ivra::Framework::UI::PaintedShape {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString pathString MEMBER _pathString NOTIFY changed)
  Q_PROPERTY(bool stretch MEMBER _stretch NOTIFY changed)
  Q_PROPERTY(QColor color MEMBER _color NOTIFY changed)

 public:
  explicit IconPath(QQuickItem* parent = nullptr);

  Q_SIGNAL void changed();

 private:
  QPainterPath Outline() const override;
  QBrush Brush() const override { return _color; }

  QString _pathString;
  bool _stretch = false;
  QColor _color;
};

}  // namespace Ivra::Framework::UI
