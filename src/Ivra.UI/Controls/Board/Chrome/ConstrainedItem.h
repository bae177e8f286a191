#pragma once
#include <QtQml/qqmlregistration.h>
#include <QQuickItem>

namespace Ivra::UI {

class BoardItem;

/// A point at a corner of the board item around it, which slides along that item to stay on the visible board. It is
/// gone while nothing of the item lies there.
/// Its parent lies at the board item's origin; its children lie around its origin.
class ConstrainedItem : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(Qt::Corner corner MEMBER _corner NOTIFY constraintChanged)
  /// From the edges of the item, and from those of the visible board.
  Q_PROPERTY(double inset MEMBER _inset NOTIFY constraintChanged)
  /// How far it has slid to the side. Told a moment later, for the item places it anew when its content answers.
  Q_PROPERTY(double shift MEMBER _shift NOTIFY shiftChanged)
  Q_PROPERTY(double outset MEMBER _outset NOTIFY constraintChanged)
  /// So much more to its own left and right, for children that are wider than high.
  Q_PROPERTY(double sideOutset MEMBER _sideOutset NOTIFY constraintChanged)

 public:
  using QQuickItem::QQuickItem;

 Q_SIGNALS:
  void constraintChanged();
  void shiftChanged();

 protected:
  void componentComplete() override;

 private:
  void constrain(const BoardItem& item);

  Qt::Corner _corner = Qt::TopLeftCorner;
  double _inset = 0;
  double _shift = 0;
  double _outset = 0;
  double _sideOutset = 0;
};

}  // namespace Ivra::UI
