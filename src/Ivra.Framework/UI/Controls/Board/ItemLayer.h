#pragma once
#include <QtQml/qqmlregistration.h>
#include <QPointer>
#include <QQuickItem>

namespace Ivra::Framework::UI {

class FlatTransform;

/// Holds a panel over all else of a board item's view. It is declared in the element that opens it, its owner, and
/// keeps that element's coordinates while it is open: so the panel turns, zooms and scrolls with it.
class ItemLayer : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(bool isOpen READ IsOpen NOTIFY isOpenChanged)
  /// Keeps the panel within the view, and makes it smaller where it must. Otherwise it is only kept in the window.
  Q_PROPERTY(bool staysInItem MEMBER _staysInItem NOTIFY wishesChanged)
  Q_PROPERTY(QSizeF wantedSize MEMBER _wantedSize NOTIFY wishesChanged)
  /// With `staysInItem`: a panel that would have to be made lower than this covers its owner instead.
  Q_PROPERTY(qreal leastHeight MEMBER _leastHeight NOTIFY wishesChanged)
  /// Where the panel goes: below its owner, or above where that shows more of it.
  Q_PROPERTY(QRectF panel READ Panel NOTIFY panelChanged)

 public:
  explicit ItemLayer(QQuickItem* parent = nullptr);
  ~ItemLayer() override;

  bool IsOpen() const { return _isOpen; }
  QRectF Panel() const { return _panel; }

  /// Also closes the other layers of the view, unless this one was opened from within them.
  Q_INVOKABLE void open();
  Q_INVOKABLE void close();
  Q_INVOKABLE void toggle() { _isOpen ? close() : open(); }

 Q_SIGNALS:
  void isOpenChanged();
  void wishesChanged();
  void panelChanged();

 private:
  void follow();
  void place();
  bool isOwnerInSight() const;

  QPointer<QQuickItem> _owner;
  QPointer<QQuickItem> _view;
  FlatTransform* _follower;  // From the owner's coordinates to the view's.
  QMetaObject::Connection _frames;
  QSizeF _wantedSize;
  qreal _leastHeight = 120;
  QRectF _panel;
  bool _isOpen = false;
  bool _staysInItem = false;
};

}  // namespace Ivra::Framework::UI
