#pragma once
#include <QtQml/qqmlregistration.h>
#include <QPointer>
#include <QQuickItem>
#include <QTransform>

namespace Ivra::Framework::UI {

class FlatTransform;

/// Holds a panel over all else of a board item's view, or of the window. It is declared in the element that opens it,
/// its owner, and keeps that element's coordinates while it is open: so the panel turns, zooms and scrolls with it. The
/// panel moves and shrinks as far as it must, so that all of it lies in what the board's bars leave free.
class ItemLayer : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(bool isOpen READ IsOpen NOTIFY isOpenChanged)
  /// The owner has the keyboard as the panel opens. The panel then has it until it closes.
  Q_PROPERTY(bool hasKeyboard READ HasKeyboard NOTIFY isOpenChanged)
  /// Takes the keyboard from what is typed on in the same view as the panel opens. Other items keep it.
  Q_PROPERTY(bool endsTyping MEMBER _endsTyping NOTIFY wishesChanged)
  /// Keeps the panel within the view as well.
  Q_PROPERTY(bool staysInItem MEMBER _staysInItem NOTIFY wishesChanged)
  Q_PROPERTY(QSizeF wantedSize MEMBER _wantedSize NOTIFY wishesChanged)
  /// With `staysInItem`: a panel that would have to be made lower than this covers its owner instead.
  Q_PROPERTY(qreal leastHeight MEMBER _leastHeight NOTIFY wishesChanged)
  /// Opens the panel at the owner's side, and not below or above it.
  Q_PROPERTY(bool isBeside MEMBER _isBeside NOTIFY wishesChanged)
  Q_PROPERTY(QRectF panel READ Panel NOTIFY panelChanged)

 public:
  explicit ItemLayer(QQuickItem* parent = nullptr);
  ~ItemLayer() override;

  bool IsOpen() const { return _isOpen; }
  bool HasKeyboard() const { return _hasKeyboard; }
  QRectF Panel() const { return _panel; }

  /// Also closes the other layers of the same item's view, unless this one was opened from within them.
  Q_INVOKABLE void open();
  Q_INVOKABLE void close();
  Q_INVOKABLE void toggle() { _isOpen ? close() : open(); }

 Q_SIGNALS:
  void isOpenChanged();
  void wishesChanged();
  void panelChanged();

 private:
  /// What the panel's place depends on, besides its wishes.
  struct Situation {
    QSizeF Owner;
    QTransform ToWindow;
    QRectF Room;
    bool operator==(const Situation&) const = default;
  };

  bool eventFilter(QObject* watched, QEvent* event) override;
  void follow();
  void place();
  bool isOwnerInSight() const;
  QRectF room() const;

  QPointer<QQuickItem> _owner;
  QPointer<QQuickItem> _view;
  FlatTransform* _follower;  // From the owner's coordinates to the view's.
  QMetaObject::Connection _frames;
  QSizeF _wantedSize;
  qreal _leastHeight = 120;
  Situation _situation;
  QRectF _panel;
  bool _isOpen = false;
  bool _hasKeyboard = false;
  bool _endsTyping = false;
  bool _staysInItem = false;
  bool _isBeside = false;
};

}  // namespace Ivra::Framework::UI
