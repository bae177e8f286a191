#pragma once
#include <QPointer>

#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/UI/Controls/Board/BoardInteractiveElement.h"
#include "Ivra.Framework/UI/ViewModels/RelayCommand.h"

namespace Ivra::Framework::UI {

/// Follows one finger, pen or mouse from press to release, whatever others do in the window. It has no look.
/// What is itself dragged says `keepsTouch`, and is pressed until the pointer lifts, wherever that is.
class PressArea : public Ivra::Framework::UI::BoardInteractiveElement {
  Q_OBJECT
  QML_ELEMENT
  /// Whether letting go now would click.
  Q_PROPERTY(bool pressed READ IsPressed NOTIFY pressedChanged)
  Q_PROPERTY(bool hovered READ IsHovered NOTIFY hoveredChanged)
  Q_PROPERTY(bool acceptsPen MEMBER _acceptsPen NOTIFY rulesChanged)
  /// Ends the press where a tap ends, and not at the area's edge: a finger may tremble off a small button, and a drag
  /// across a wide one clicks nothing.
  Q_PROPERTY(bool holdsPress MEMBER _holdsPress NOTIFY rulesChanged)
  Q_PROPERTY(bool isLongPressEnabled MEMBER _isLongPressEnabled NOTIFY rulesChanged)
  Q_PROPERTY(int longPressDurationMs MEMBER _longPressDurationMs NOTIFY rulesChanged)
  /// The command that a click runs, after `clicked`.
  Q_PROPERTY(Ivra::Framework::UI::RelayCommand* command READ Command WRITE SetCommand NOTIFY commandChanged)
  Q_PROPERTY(QVariant commandParameter MEMBER _commandParameter NOTIFY commandChanged)
  /// Whether the command can run now. True without a command.
  Q_PROPERTY(bool canExecute READ CanExecute NOTIFY canExecuteChanged)

 public:
  explicit PressArea(QQuickItem* parent = nullptr);

  bool IsPressed() const { return _isPressed; }
  bool IsHovered() const { return _isHovered; }
  RelayCommand* Command() const { return _command; }
  void SetCommand(RelayCommand* command);
  bool CanExecute() const { return !_command || _command->CanExecute(_commandParameter); }
  void Cancel() override;
  /// Does what a tap on the area does.
  Q_INVOKABLE void click();

 Q_SIGNALS:
  /// Raised by a tap, and by Space and Return while the area has the keyboard's focus.
  void clicked();
  /// Raised again and again while the pointer is held on the area. Letting go still clicks.
  void longPress();
  /// Where the pointer is, at the press and at each move.
  void pointed(QPointF position);
  void pressedChanged();
  void hoveredChanged();
  void rulesChanged();
  void commandChanged();
  void canExecuteChanged();

 protected:
  void touchEvent(QTouchEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override { follow(*event); }
  void mouseMoveEvent(QMouseEvent* event) override { follow(*event); }
  void mouseReleaseEvent(QMouseEvent* event) override { follow(*event); }
  void mouseDoubleClickEvent(QMouseEvent* event) override { event->setAccepted(_pointer.has_value()); }
  void touchUngrabEvent() override;
  void mouseUngrabEvent() override;
  void hoverEnterEvent(QHoverEvent* event) override;
  void hoverLeaveEvent(QHoverEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void itemChange(ItemChange change, const ItemChangeData& data) override;

 private:
  struct Pointer {
    const QPointingDevice* Device;
    int Id;
    bool IsFinger;
    bool operator==(const Pointer&) const = default;
  };

  void follow(QPointerEvent& event);
  void press(Pointer pointer, const QEventPoint& point);
  void move(const QEventPoint& point);
  void letGo();
  void setPressed(bool isPressed);
  void setHovered(bool isHovered);

  std::optional<Pointer> _pointer;
  QPointF _pressedAt;  // In the window.
  bool _hasLeftTap = false;
  QPointer<RelayCommand> _command;
  QVariant _commandParameter;
  Timer _longPress;
  bool _isPressed = false;
  bool _isHovered = false;
  bool _acceptsPen = true;
  bool _holdsPress = false;
  bool _isLongPressEnabled = false;
  int _longPressDurationMs = 5000;
};

}  // namespace Ivra::Framework::UI
