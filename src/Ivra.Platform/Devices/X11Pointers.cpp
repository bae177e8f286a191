#include "Ivra.Platform/Devices/X11Pointers.h"

#include <qpa/qplatformscreen.h>
#include <qpa/qwindowsysteminterface.h>
#include <xcb/xinput.h>
#include <QAbstractNativeEventFilter>
#include <QGuiApplication>
#include <QPointingDevice>
#include <QScreen>
#include <QWindow>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <span>

#include "Ivra.Platform/Internal/X11.h"

namespace Ivra::Platform {
namespace {

using namespace Internal;

using XEvent = xcb_input_button_press_event_t;  // Motion and touch have the same fields.

/// One of the values that a pen measures. Events carry only those that have changed.
struct Axis {
  int Number = -1;
  double Least = 0;
  double Most = 0;
  double Value = 0;

  double Share() const { return Most > Least ? (Value - Least) / (Most - Least) : 0; }
};

struct Pen {
  Axis X, Y, Pressure;
  Qt::MouseButtons Buttons;
  const QPointingDevice* Pointer = nullptr;
};

struct Device {
  /// What the device's own events are called when Qt is to take them.
  xcb_input_device_id_t Master = 0;
  bool IsTouchScreen = false;
  std::optional<Pen> AsPen;
};

double toReal(xcb_input_fp3232_t value) { return value.integral + value.frac / 4294967296.0; }

Qt::MouseButton buttonOf(uint32_t number) {
  return number == 1 ? Qt::LeftButton : number == 2 ? Qt::MiddleButton : number == 3 ? Qt::RightButton : Qt::NoButton;
}

QWindow* windowOf(xcb_window_t id) {
  for (QWindow* window : QGuiApplication::topLevelWindows())
    if (window->handle() && window->winId() == id) return window;
  return nullptr;
}

/// In the server's pixels.
QRectF desktop() {
  QRect all;
  for (const QScreen* screen : QGuiApplication::screens()) all |= screen->handle()->geometry();
  return all;
}

/// The server tells everything twice: as the device's own event, and as one of the master, which stands for all
/// devices. Of the latter Qt takes what it should read of the former.
class PointerFilter final : public QObject, public QAbstractNativeEventFilter {
 public:
  PointerFilter(QObject* application, xcb_connection_t* x, uint8_t extension)
      : QObject(application), _x(x), _extension(extension) {
    const char* names[] = {"Abs X", "Abs Y", "Abs Pressure"};
    for (size_t i = 0; i < std::size(names); ++i) _axisNames[i] = XAtom(_x, names[i]);
    QCoreApplication::instance()->installNativeEventFilter(this);
  }

  bool nativeEventFilter(const QByteArray&, void* message, qintptr*) override {
    const auto* general = static_cast<xcb_ge_generic_event_t*>(message);
    if ((general->response_type & 0x7F) != XCB_GE_GENERIC || general->extension != _extension) return false;
    switch (general->event_type) {
      case XCB_INPUT_HIERARCHY:
        onDevicesChanged(*static_cast<xcb_input_hierarchy_event_t*>(message));
        return false;
      case XCB_INPUT_BUTTON_PRESS:
      case XCB_INPUT_BUTTON_RELEASE:
      case XCB_INPUT_MOTION:
        return filterPen(*static_cast<XEvent*>(message));
      case XCB_INPUT_TOUCH_BEGIN:
      case XCB_INPUT_TOUCH_UPDATE:
      case XCB_INPUT_TOUCH_END:
        return filterTouch(*static_cast<XEvent*>(message));
      default:
        return false;
    }
  }

 private:
  // These tell whether Qt must not see the event.

  bool filterPen(const XEvent& event) {
    std::optional<Pen>& pen = deviceOf(event.sourceid).AsPen;
    if (!(event.flags & XCB_INPUT_POINTER_EVENT_FLAGS_POINTER_EMULATED)) showArrow(!pen);
    if (!pen) return false;
    if (event.deviceid != event.sourceid) return true;
    update(*pen, event);
    report(*pen, event);
    return false;  // It notes the time, and leaves the rest.
  }

  bool filterTouch(XEvent& event) {
    const Device& device = deviceOf(event.sourceid);
    if (!device.IsTouchScreen) return false;
    if (event.flags & XCB_INPUT_TOUCH_EVENT_FLAGS_TOUCH_EMULATING_POINTER) showArrow(false);
    if (event.deviceid != event.sourceid) return true;
    if (_forgotten.erase(event.detail) > 0 && event.event_type == XCB_INPUT_TOUCH_UPDATE)
      event.event_type = XCB_INPUT_TOUCH_BEGIN;
    if (event.event_type == XCB_INPUT_TOUCH_BEGIN) _fingers.insert(event.detail);
    if (!_fingers.contains(event.detail)) return true;
    if (event.event_type == XCB_INPUT_TOUCH_END) _fingers.erase(event.detail);
    event.deviceid = device.Master;
    return false;
  }

  /// The server takes the mouse's arrow along with each pen and with the first finger, and leaves it there, in sight of
  /// the audience. It is hidden over our windows alone, until the mouse is moved there.
  void showArrow(bool isShown) {
    if (isShown == _isArrowShown) return;
    _isArrowShown = isShown;
    if (isShown)
      QGuiApplication::restoreOverrideCursor();
    else
      QGuiApplication::setOverrideCursor(Qt::BlankCursor);
  }

  /// Qt forgets all fingers when a device comes or goes. Their gestures end here, and begin anew as they move on.
  void onDevicesChanged(const xcb_input_hierarchy_event_t& event) {
    const std::span infos(xcb_input_hierarchy_infos(&event), static_cast<size_t>(event.num_infos));
    for (const xcb_input_hierarchy_info_t& info : infos)
      if (info.flags != 0) forget(info.deviceid);
    if (!(event.flags & (XCB_INPUT_HIERARCHY_MASK_SLAVE_ADDED | XCB_INPUT_HIERARCHY_MASK_SLAVE_REMOVED))) return;
    if (_fingers.empty()) return;
    _forgotten.merge(_fingers);
    _fingers.clear();
    for (const QInputDevice* device : QInputDevice::devices())
      if (device->type() == QInputDevice::DeviceType::TouchScreen)
        QWindowSystemInterface::handleTouchCancelEvent(nullptr, event.time,
                                                       static_cast<const QPointingDevice*>(device));
  }

  void forget(xcb_input_device_id_t id) {
    const auto gone = _devices.extract(id);
    if (!gone || !gone.mapped().AsPen || !gone.mapped().AsPen->Buttons) return;
    gone.mapped().AsPen->Buttons = {};
    report(*gone.mapped().AsPen, _lastPen);
  }

  Device& deviceOf(xcb_input_device_id_t id) {
    const auto [place, isNew] = _devices.try_emplace(id);
    if (isNew) place->second = ask(id);
    return place->second;
  }

  Device ask(xcb_input_device_id_t id) {
    const XReply<xcb_input_xi_query_device_reply_t> reply(
        xcb_input_xi_query_device_reply(_x, xcb_input_xi_query_device(_x, id), nullptr));
    if (!reply || reply->num_infos == 0) return {};
    const xcb_input_xi_device_info_t* info = xcb_input_xi_query_device_infos_iterator(reply.get()).data;
    if (info->type != XCB_INPUT_DEVICE_TYPE_SLAVE_POINTER) return {};

    Device device{.Master = info->attachment};
    Pen pen;
    for (auto each = xcb_input_xi_device_info_classes_iterator(info); each.rem; xcb_input_device_class_next(&each)) {
      if (each.data->type == XCB_INPUT_DEVICE_CLASS_TYPE_TOUCH) {
        const auto* touch = reinterpret_cast<const xcb_input_touch_class_t*>(each.data);
        device.IsTouchScreen = touch->mode == XCB_INPUT_TOUCH_MODE_DIRECT;
      } else if (each.data->type == XCB_INPUT_DEVICE_CLASS_TYPE_VALUATOR) {
        const auto* valuator = reinterpret_cast<const xcb_input_valuator_class_t*>(each.data);
        Axis* const axes[] = {&pen.X, &pen.Y, &pen.Pressure};
        for (size_t i = 0; i < std::size(axes); ++i)
          if (valuator->label == _axisNames[i])
            *axes[i] = {valuator->number, toReal(valuator->min), toReal(valuator->max), toReal(valuator->value)};
      }
    }

    const QString name = QString::fromUtf8(xcb_input_xi_device_info_name(info), info->name_len);
    const bool isEraser = name.contains("eraser", Qt::CaseInsensitive);
    const bool isNamed =
        isEraser || name.contains("pen", Qt::CaseInsensitive) || name.contains("stylus", Qt::CaseInsensitive);
    if (!isNamed || device.IsTouchScreen || pen.X.Number < 0 || pen.Y.Number < 0 || pen.Pressure.Number < 0)
      return device;  // The buttons beside a tablet, and its mouse, are no pens.
    pen.Pointer = makePointer(name, isEraser);
    device.AsPen = pen;
    return device;
  }

  /// Each has an identity of its own, by which Qt keeps what it knows of a pen. It lives as long as the program: events
  /// may still name it when the pen is gone.
  const QPointingDevice* makePointer(const QString& name, bool isEraser) {
    constexpr qint64 firstId = 1 << 16;  // Beyond the server's own numbers.
    const qint64 id = firstId + ++_pens;
    using Device = QPointingDevice;
    auto* pointer = new Device(name, id, Device::DeviceType::Stylus,
                               isEraser ? Device::PointerType::Eraser : Device::PointerType::Pen,
                               Device::Capability::Position | Device::Capability::Pressure | Device::Capability::Hover,
                               1, 3, {}, QPointingDeviceUniqueId::fromNumericId(id), this);
    QWindowSystemInterface::registerInputDevice(pointer);
    return pointer;
  }

  static void update(Pen& pen, const XEvent& event) {
    const Qt::MouseButton button = buttonOf(event.detail);
    if (event.event_type != XCB_INPUT_MOTION) pen.Buttons.setFlag(button, event.event_type == XCB_INPUT_BUTTON_PRESS);

    const std::span mask(xcb_input_button_press_valuator_mask(&event), event.valuators_len);
    const xcb_input_fp3232_t* value = xcb_input_button_press_axisvalues(&event);
    for (int number = 0; number < std::ssize(mask) * 32; ++number) {
      if (!(mask[number / 32] >> number % 32 & 1)) continue;
      for (Axis* axis : {&pen.X, &pen.Y, &pen.Pressure})
        if (axis->Number == number) axis->Value = toReal(*value);
      ++value;
    }
  }

  /// The event's own place is where the master was.
  void report(const Pen& pen, const XEvent& event) {
    _lastPen = event;
    const QRectF all = desktop();
    const QPointF place(all.x() + pen.X.Share() * all.width(), all.y() + pen.Y.Share() * all.height());
    const QPointF origin = QPointF(event.root_x - event.event_x, event.root_y - event.event_y) / 65536;
    QWindowSystemInterface::handleTabletEvent(windowOf(event.event), event.time, pen.Pointer, place - origin, place,
                                              pen.Buttons, pen.Pressure.Share(), 0, 0, 0, 0, 0,
                                              QGuiApplication::keyboardModifiers());
  }

  xcb_connection_t* const _x;
  const uint8_t _extension;
  std::array<xcb_atom_t, 3> _axisNames{};
  std::map<xcb_input_device_id_t, Device> _devices;
  std::set<uint32_t> _fingers;    // That are down, as Qt knows.
  std::set<uint32_t> _forgotten;  // That are down, as Qt does not know any more.
  XEvent _lastPen{};
  bool _isArrowShown = true;
  qint64 _pens = 0;
};

}  // namespace

void SeparateX11Pointers() {
  xcb_connection_t* const x = X11Connection();
  const xcb_query_extension_reply_t* extension = x ? xcb_get_extension_data(x, &xcb_input_id) : nullptr;
  if (extension && extension->present) new PointerFilter(qApp, x, extension->major_opcode);
}

}  // namespace Ivra::Platform
