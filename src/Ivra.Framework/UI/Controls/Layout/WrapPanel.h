#pragma once
#include <QtQml/qqmlregistration.h>
#include <QQuickItem>

namespace Ivra::Framework::UI {

/// Puts its visible children in lines, each as thick as the thickest in its line. Like Qt's layouts it goes by
/// their implicit sizes; a child without one keeps its own. Without a width (or height) of its own, nothing wraps.
class WrapPanel : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  /// The width of every child. If this is not a number, each has its own.
  Q_PROPERTY(qreal itemWidth MEMBER _itemWidth WRITE setItemWidth NOTIFY changed)
  Q_PROPERTY(qreal itemHeight MEMBER _itemHeight WRITE setItemHeight NOTIFY changed)
  Q_PROPERTY(Qt::Orientation orientation MEMBER _orientation WRITE setOrientation NOTIFY changed)
  Q_PROPERTY(bool useLayoutRounding MEMBER _useLayoutRounding NOTIFY changed)

 public:
  explicit WrapPanel(QQuickItem* parent = nullptr);

  Q_SIGNAL void changed();

 private:
  void setItemWidth(qreal width) { setItemLength(_itemWidth, width); }
  void setItemHeight(qreal height) { setItemLength(_itemHeight, height); }
  void setItemLength(qreal& stored, qreal length);
  void setOrientation(Qt::Orientation orientation);
  QSizeF cellOf(const QQuickItem& child) const;
  void place(QQuickItem& child, QPointF position, QSizeF size) const;

  void updatePolish() override;
  void itemChange(ItemChange change, const ItemChangeData& data) override;

  qreal _itemWidth = qQNaN();
  qreal _itemHeight = qQNaN();
  Qt::Orientation _orientation = Qt::Horizontal;
  bool _useLayoutRounding = true;
};

}  // namespace Ivra::Framework::UI
