#include "Ivra.Framework/UI/Controls/Buttons/PressArea.h"

#include <QGuiApplication>
#include <QLineF>
#include <QQuickWindow>

#include "Ivra.Framework/UI/Controls/Board/ItemView.h"
#include "Ivra.Framework/UI/PointerExtensions.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"

namespace Ivra::Framework::UI {
namespace {

constexpr double farthestTap = 20;  // As on a board's items, and on the screen, however small or turned the button is.

/// The word that an input method is still converting, in Korean the last syllable of any text, isn't in its field yet,
/// and the button may take that field away. On other items somebody else is typing.
void completeTextBeside(const QQuickItem& button) {
  const QQuickItem* const typedOn = button.window() ? button.window()->activeFocusItem() : nullptr;
  if (FindParent<ItemView>(typedOn) == FindParent<ItemView>(&button)) QGuiApplication::inputMethod()->commit();
}

}  // namespace

PressArea::PressArea(QQuickItem* parent) : BoardInteractiveElement(parent) {
  setAcceptTouchEvents(true);
  setAcceptedMouseButtons(Qt::LeftButton);
  setAcceptHoverEvents(true);
  connect(this, &PressArea::rulesChanged, this, [this] {
    if (!_isLongPressEnabled) _longPress.Stop();
  });
  connect(this, &PressArea::commandChanged, this, &PressArea::canExecuteChanged);
}

void PressArea::SetCommand(RelayCommand* command) {
  if (_command == command) return;
  if (_command) _command->disconnect(this);
  _command = command;
  if (command) connect(command, &RelayCommand::enabledChanged, this, &PressArea::canExecuteChanged);
  Q_EMIT commandChanged();
}

void PressArea::click() {
  if (!isEnabled()) return;
  completeTextBeside(*this);
  // A handler may take this button away, or give it to another row.
  const QPointer<RelayCommand> command = _command;
  const QVariant parameter = _commandParameter;
  Q_EMIT clicked();
  if (command && command->CanExecute(parameter)) command->Execute(parameter);
}

void PressArea::Cancel() {
  letGo();
  setHovered(false);
  BoardInteractiveElement::Cancel();
}

void PressArea::touchEvent(QTouchEvent* event) {
  if (event->type() == QEvent::TouchCancel) return touchUngrabEvent();
  follow(*event);
}

void PressArea::touchUngrabEvent() {
  if (_pointer && _pointer->IsFinger) letGo();
}

void PressArea::mouseUngrabEvent() {
  if (_pointer && !_pointer->IsFinger) letGo();
}

void PressArea::follow(QPointerEvent& event) {
  if (!_acceptsPen && IsPen(event)) return event.ignore();
  event.accept();
  for (const QEventPoint& point : event.points()) {
    const Pointer pointer{event.pointingDevice(), point.id(), !event.isSinglePointEvent()};
    if (point.state() == QEventPoint::Pressed && !_pointer) return press(pointer, point);
    if (pointer != _pointer) continue;
    if (point.state() != QEventPoint::Stationary) move(point);
    if (point.state() == QEventPoint::Released) {
      const bool isClick = _isPressed;
      letGo();
      if (isClick) click();
    }
    return;
  }
}

void PressArea::press(Pointer pointer, const QEventPoint& point) {
  _pointer = pointer;
  _pressedAt = point.scenePosition();
  _hasLeftTap = false;
  setKeepTouchGrab(KeepsTouch());
  setKeepMouseGrab(KeepsTouch());
  if (_isLongPressEnabled && _longPressDurationMs > 0)
    _longPress.StartRepeating(Milliseconds(_longPressDurationMs), [this] { Q_EMIT longPress(); });
  setPressed(true);
  Q_EMIT pointed(point.position());
}

void PressArea::move(const QEventPoint& point) {
  const bool isInside = contains(point.position());
  _hasLeftTap |= QLineF(_pressedAt, point.scenePosition()).length() > farthestTap;
  if (!isInside) _longPress.Stop();
  setPressed(KeepsTouch() || (_holdsPress ? !_hasLeftTap : isInside));
  Q_EMIT pointed(point.position());
}

void PressArea::letGo() {
  _pointer.reset();
  _longPress.Stop();
  setPressed(false);
}

void PressArea::hoverEnterEvent(QHoverEvent* event) {
  setHovered(event->deviceType() != QInputDevice::DeviceType::TouchScreen && !IsPen(*event));
  event->ignore();
}

void PressArea::hoverLeaveEvent(QHoverEvent* event) {
  setHovered(false);
  event->ignore();
}

void PressArea::keyPressEvent(QKeyEvent* event) {
  const bool isClickKey =
      event->key() == Qt::Key_Space || event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
  event->setAccepted(isClickKey && hasActiveFocus());
  if (event->isAccepted() && !event->isAutoRepeat()) click();
}

void PressArea::itemChange(ItemChange change, const ItemChangeData& data) {
  BoardInteractiveElement::itemChange(change, data);
  if ((change == ItemEnabledHasChanged || change == ItemVisibleHasChanged) && !data.boolValue) {
    letGo();
    setHovered(false);
  }
}

void PressArea::setPressed(bool isPressed) {
  if (std::exchange(_isPressed, isPressed) != isPressed) Q_EMIT pressedChanged();
}

void PressArea::setHovered(bool isHovered) {
  if (std::exchange(_isHovered, isHovered) != isHovered) Q_EMIT hoveredChanged();
}

}  // namespace Ivra::Framework::UI
