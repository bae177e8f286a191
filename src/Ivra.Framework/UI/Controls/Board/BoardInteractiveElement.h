#pragma once
#include <QtQml/qqmlregistration.h>
#include <QInputDevice>
#include <QQuickItem>

namespace Ivra::Framework::UI {

/// The base of all controls that may lie in a board item, such as buttons, sliders and text boxes. Through it they
/// agree with the item about who gets a press or a drag.
class BoardInteractiveElement : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  /// False lets presses through to what lies below, without the look of a disabled control.
  Q_PROPERTY(bool isHitTestVisible MEMBER _isHitTestVisible NOTIFY takesInputChanged)
  /// Whether the control takes presses now: `isHitTestVisible`, and not cancelled.
  Q_PROPERTY(bool takesInput READ TakesInput NOTIFY takesInputChanged)
  /// The `containmentMask` for inner items that take presses themselves, so that they follow `takesInput`.
  Q_PROPERTY(QObject* inputMask READ inputMask NOTIFY takesInputChanged)
  /// How far outside its bounds the control still takes a press.
  Q_PROPERTY(qreal touchMargin MEMBER _touchMargin NOTIFY touchMarginChanged)
  /// Whether the control keeps all drags that begin on it, as a slider or a map does, so that they never move the item.
  Q_PROPERTY(bool keepsTouch MEMBER _keepsTouch NOTIFY keepsTouchChanged)
  /// Whether the control keeps the mouse's drags, as text does that can be selected.
  Q_PROPERTY(bool keepsMouse MEMBER _keepsMouse NOTIFY keepsMouseChanged)

 public:
  explicit BoardInteractiveElement(QQuickItem* parent = nullptr) : QQuickItem(parent) {}

  /// Ends a press or drag that is going on. The control takes no more presses until `Restore`.
  Q_INVOKABLE virtual void Cancel();
  Q_INVOKABLE virtual void Restore();

  /// Whether the control keeps a manipulation that begins on it, so that the item doesn't move. `scale` is 1 unless the
  /// manipulation is a pinch.
  bool OnManipulationStarted(QInputDevice::DeviceType device, double scale) const;

  bool TakesInput() const { return _isHitTestVisible && !_isCancelled; }
  bool KeepsTouch() const { return _keepsTouch; }
  bool contains(const QPointF& point) const override;
  /// Whether the control would take a press there, were it not cancelled.
  bool Covers(QPointF point) const;

 Q_SIGNALS:
  void cancelled();
  void takesInputChanged();
  void touchMarginChanged();
  void keepsTouchChanged();
  void keepsMouseChanged();

 private:
  QObject* inputMask();

  bool _isHitTestVisible = true;
  bool _isCancelled = false;
  bool _keepsTouch = false;
  bool _keepsMouse = false;
  qreal _touchMargin = 0;
  std::unique_ptr<QQuickItem> _nowhere;
};

}  // namespace Ivra::Framework::UI

namespace Ivra {
using Framework::UI::BoardInteractiveElement;
}
