#pragma once
#include <QtQml/qqmlregistration.h>
#include <QInputDevice>
#include <QQuickItem>

namespace Ivra::Framework::UI {

/// How a board item talks to the controls inside it. Every button, slider and text box is one.
class BoardInteractiveElement : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  /// False lets presses through to what lies below, without the look of a disabled control.
  Q_PROPERTY(bool isHitTestVisible MEMBER _isHitTestVisible NOTIFY takesInputChanged)
  /// Hit-test visible, and not cancelled.
  Q_PROPERTY(bool takesInput READ TakesInput NOTIFY takesInputChanged)
  /// The `containmentMask` for inner items that take presses themselves, so that they follow `takesInput`.
  Q_PROPERTY(QObject* inputMask READ inputMask NOTIFY takesInputChanged)
  /// How far outside its bounds it still takes a press.
  Q_PROPERTY(qreal touchMargin MEMBER _touchMargin NOTIFY touchMarginChanged)
  /// All drags that begin here are its own, as on a slider or a map.
  Q_PROPERTY(bool keepsTouch MEMBER _keepsTouch NOTIFY keepsTouchChanged)
  /// Drags of the mouse are its own, as on text that can be selected.
  Q_PROPERTY(bool keepsMouse MEMBER _keepsMouse NOTIFY keepsMouseChanged)

 public:
  explicit BoardInteractiveElement(QQuickItem* parent = nullptr) : QQuickItem(parent) {}

  /// Ends what is going on, and takes no more presses until `Restore`.
  Q_INVOKABLE virtual void Cancel();
  Q_INVOKABLE virtual void Restore();

  /// Whether it keeps for itself a manipulation that begins on it. `scale` is 1 unless that is a pinch.
  bool OnManipulationStarted(QInputDevice::DeviceType device, double scale) const;

  bool TakesInput() const { return _isHitTestVisible && !_isCancelled; }
  bool KeepsTouch() const { return _keepsTouch; }
  bool contains(const QPointF& point) const override;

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
