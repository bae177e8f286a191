#include "Support/UI/WindowDriver.h"

#include <private/qquickwindow_p.h>
#include <qpa/qwindowsysteminterface.h>
#include <QDir>
#include <QQmlComponent>
#include <QTest>

#include "Ivra.Framework/Core/Exceptions.h"
#include "Ivra.Framework/UI/SceneGraph.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"

namespace Ivra::Testing {
namespace {

using Desktop = QWindowSystemInterface;
using Device = QInputDevice::DeviceType;
using Pointer = QPointingDevice::PointerType;

/// Shared by all drivers, as Qt remembers the last stamp of each device.
Milliseconds eventTime = 1s;

const QPointingDevice* deviceOf(Device type, Pointer pointer, int number) {
  static std::map<std::pair<Pointer, int>, QPointingDevice*> devices;
  QPointingDevice*& device = devices[{pointer, number}];
  if (!device) {
    const auto id = static_cast<qint64>(1000 + devices.size());
    device = new QPointingDevice(
        "test device", id, type, pointer, QInputDevice::Capability::Position | QInputDevice::Capability::Pressure,
        type == Device::TouchScreen ? 40 : 1, 3, {}, QPointingDeviceUniqueId::fromNumericId(id), qApp);
    Desktop::registerInputDevice(device);
  }
  return device;
}

const QPointingDevice* touchScreen() { return deviceOf(Device::TouchScreen, Pointer::Finger, 0); }

/// The desktop speaks in the screen's pixels, of which one of ours may be several.
QPointF inWindow(const QWindow* window, QPointF point) { return point * window->devicePixelRatio(); }
QPointF onScreen(const QWindow* window, QPointF point) { return inWindow(window, window->mapToGlobal(point)); }

void deliver(QQuickWindow* window) {
  Desktop::flushWindowSystemEvents();
  // Qt Quick holds moves back until its next frame.
  QQuickWindowPrivate::get(window)->deliveryAgentPrivate()->flushFrameSynchronousEvents(window);
  QCoreApplication::processEvents();
}

QQuickItem* topmost(QQuickItem* item, const std::function<bool(QQuickItem*)>& matches) {
  if (!item->isVisible()) return nullptr;
  // What lies in a web view has no type information, which the sanitizer takes for a fault.
  if (item->inherits("QQuickWebEngineView")) return matches(item) ? item : nullptr;
  for (QQuickItem* child : Framework::UI::ChildrenFromTheTop(*item))
    if (QQuickItem* found = topmost(child, matches)) return found;
  return matches(item) ? item : nullptr;
}

}  // namespace

WindowDriver::WindowDriver(QSize size) : _ownWindow(std::make_unique<QQuickWindow>()), _window(_ownWindow.get()) {
  Framework::UI::ConfigureSceneGraph();
  _window->resize(size);
  activate();
}

WindowDriver::WindowDriver(QQuickWindow& window) : _window(&window) { activate(); }

WindowDriver::~WindowDriver() {
  while (!_fingers.empty()) Lift(_fingers.begin()->first);
  if (_mouseButtons & Qt::LeftButton) MouseRelease();
  // A list's delegates go a moment after it, and their view-models wait for them only while there is a window.
  _view.reset();
  QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

void WindowDriver::activate() {
  Pause(10s);
  _window->show();
  WaitUntil([this] { return _window->isExposed(); });
  _window->requestActivate();
  WaitUntil([this] { return _window->isActive(); });
}

QQmlEngine& WindowDriver::Engine() {
  if (!_engine) {
    _engine = std::make_unique<QQmlEngine>();
    _engine->addImportPath("qrc:/");
  }
  return *_engine;
}

QQuickItem* WindowDriver::ShowQml(const QString& qml, const QVariantMap& properties) {
  QQmlComponent component(&Engine());
  component.setData("import QtQuick; import Ivra.Framework.UI; " + qml.toUtf8(), QUrl("qrc:/Test.qml"));
  return show(component, properties);
}

QQuickItem* WindowDriver::ShowView(const QUrl& address, const QVariantMap& properties) {
  QQmlComponent component(&Engine(), address);
  QVariantMap sized = properties;
  sized.insert({{"width", _window->width()}, {"height", _window->height()}});
  return show(component, sized);
}

QQuickItem* WindowDriver::show(QQmlComponent& component, const QVariantMap& properties) {
  _view.reset();
  QVariantMap placed = properties;
  placed.insert("parent", QVariant::fromValue(_window->contentItem()));
  if (component.isReady()) _view.reset(qobject_cast<QQuickItem*>(component.createWithInitialProperties(placed)));
  if (!_view) throw InvalidOperationException("The view could not be made: " + component.errorString());
  Settle();
  return _view.get();
}

QQuickItem* WindowDriver::TryFind(const QString& name) const {
  QQuickWindowPrivate::get(_window)->polishItems();
  QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);  // Else a list's old rows outlive their objects.
  for (const char* property : {"objectName", "accessibleName", "text"}) {
    const auto matches = [&](QQuickItem* item) { return item->property(property).toString() == name; };
    if (QQuickItem* found = topmost(_window->contentItem(), matches)) return found;
  }
  return nullptr;
}

QQuickItem* WindowDriver::Find(const QString& name) const {
  QQuickItem* found = nullptr;
  if (!QTest::qWaitFor([&] { return (found = TryFind(name)) != nullptr; }, Patience.count()))
    throw InvalidOperationException("Nothing visible is named \"" + name + "\".");
  return found;
}

QPointF WindowDriver::CentreOf(const QString& name) const {
  Find(name);
  // A dialog takes no taps before, and a keyboard that fades takes those on what lies below.
  WaitUntil([this] { return !TryFind("opening") && !TryFind("closing"); });
  const QQuickItem* item = Find(name);
  return item->mapToScene({item->width() / 2, item->height() / 2});
}

QVariant WindowDriver::Property(const QString& name, const char* property) const {
  return Find(name)->property(property);
}

void WindowDriver::Pause(Milliseconds time) { eventTime += time; }

ulong WindowDriver::nextStamp() const { return (eventTime += Pace).count(); }

void WindowDriver::Press(int finger, QPointF point) { sendTouch({{finger, point}}, QEventPoint::Pressed); }

void WindowDriver::Move(const std::map<int, QPointF>& fingers) { sendTouch(fingers, QEventPoint::Updated); }

void WindowDriver::Slide(const std::map<int, QPointF>& fingers, int steps) {
  for (int left = steps; left > 0; --left) {
    std::map<int, QPointF> next;
    for (const auto& [finger, end] : fingers) next[finger] = _fingers.at(finger) + (end - _fingers.at(finger)) / left;
    Move(next);
  }
}

void WindowDriver::Lift(int finger) {
  sendTouch({{finger, _fingers.at(finger)}}, QEventPoint::Released);
  _fingers.erase(finger);
}

void WindowDriver::CancelTouches() {
  _fingers.clear();
  Desktop::handleTouchCancelEvent(_window, nextStamp(), touchScreen());
  deliver(_window);
}

void WindowDriver::Tap(QPointF point) {
  const int finger = freeFinger();
  Press(finger, point);
  Lift(finger);
}

void WindowDriver::Drag(QPointF from, QPointF to) {
  const int finger = freeFinger();
  Press(finger, from);
  Slide({{finger, to}}, 20);
  Pause(300ms);
  Lift(finger);
}

void WindowDriver::sendTouch(const std::map<int, QPointF>& fingers, QEventPoint::State state) {
  for (const auto& [finger, point] : fingers) _fingers[finger] = point;
  QList<Desktop::TouchPoint> points;
  for (const auto& [finger, point] : _fingers) {
    Desktop::TouchPoint& touch = points.emplace_back();
    touch.id = finger;
    touch.area.setSize({FingerWidth, FingerWidth});
    touch.area.moveCenter(onScreen(_window, point));
    touch.state = fingers.contains(finger) ? state : QEventPoint::Stationary;
    touch.pressure = 1;
  }
  Desktop::handleTouchEvent(_window, nextStamp(), touchScreen(), points, Modifiers);
  deliver(_window);
}

void WindowDriver::PenTo(Pen pen, QPointF point, double pressure) {
  _pens[pen.Number] = point;
  sendPen(pen, pen.BarrelButton ? Qt::LeftButton | Qt::RightButton : Qt::LeftButton, pressure);
}

void WindowDriver::LiftPen(Pen pen) { sendPen(pen, Qt::NoButton, 0); }

void WindowDriver::PenTap(QPointF point) {
  PenTo(point);
  LiftPen();
}

void WindowDriver::sendPen(Pen pen, Qt::MouseButtons buttons, double pressure) {
  const QPointingDevice* device = deviceOf(Device::Stylus, pen.IsEraser ? Pointer::Eraser : Pointer::Pen, pen.Number);
  const QPointF point = _pens.at(pen.Number);
  Desktop::handleTabletEvent(_window, nextStamp(), device, inWindow(_window, point), onScreen(_window, point), buttons,
                             pressure, 0, 0, 0, 0, 0, Modifiers);
  deliver(_window);
}

void WindowDriver::MouseMove(QPointF point) {
  _mouse = point;
  sendMouse(QEvent::MouseMove, Qt::NoButton);
}

void WindowDriver::MousePress(QPointF point, Qt::MouseButton button) {
  MouseMove(point);
  _mouseButtons.setFlag(button);
  sendMouse(QEvent::MouseButtonPress, button);
}

void WindowDriver::MouseRelease(Qt::MouseButton button) {
  _mouseButtons.setFlag(button, false);
  sendMouse(QEvent::MouseButtonRelease, button);
}

void WindowDriver::Click(QPointF point, Qt::MouseButton button) {
  MousePress(point, button);
  MouseRelease(button);
}

void WindowDriver::sendMouse(QEvent::Type type, Qt::MouseButton button) {
  Desktop::handleMouseEvent(_window, nextStamp(), inWindow(_window, _mouse), onScreen(_window, _mouse), _mouseButtons,
                            button, type, Modifiers);
  deliver(_window);
}

void WindowDriver::Wheel(QPointF point, int notches) {
  Desktop::handleWheelEvent(_window, nextStamp(), inWindow(_window, point), onScreen(_window, point), {},
                            {0, 120 * notches}, Modifiers);
  deliver(_window);
}

void WindowDriver::Key(Qt::Key key, Qt::KeyboardModifiers modifiers, const QString& text) {
  for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease})
    Desktop::handleKeyEvent<Desktop::SynchronousDelivery>(_window, nextStamp(), type, key, modifiers | Modifiers, text);
  deliver(_window);
}

void WindowDriver::Type(const QString& text) {
  for (const QChar letter : text)
    Key(letter == '\n' ? Qt::Key_Return : static_cast<Qt::Key>(letter.toUpper().unicode()), {}, letter);
}

QImage WindowDriver::Picture() const {
  Settle();
  return _window->grabWindow();
}

void WindowDriver::SavePicture(const QString& name) const {
  const QString folder = qEnvironmentVariable("IVRA_PICTURES");
  if (folder.isEmpty()) return;
  QTest::qWait(1000);
  Picture().save(QDir(folder).filePath(name + ".png"));
}

}  // namespace Ivra::Testing
