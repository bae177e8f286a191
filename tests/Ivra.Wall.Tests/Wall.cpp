#include "Wall.h"

#include <xcb/xcb.h>
#include <xcb/xfixes.h>
#include <QBuffer>
#include <QDataStream>
#include <algorithm>
#include <span>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

constexpr const char* screenOptions = R"(
Section "ServerFlags"
  Option "AutoAddDevices" "false"
  Option "AutoAddGPU" "false"
  Option "BlankTime" "0"
EndSection
Section "Monitor"
  Identifier "monitor"
  HorizSync 5-300
  VertRefresh 5-300
  Modeline "%1x%2" 200 %1 %3 %4 %5 %2 %6 %7 %8
EndSection
Section "Device"
  Identifier "card"
  Driver "dummy"
  VideoRam 65536
EndSection
Section "Screen"
  Identifier "screen"
  Device "card"
  Monitor "monitor"
  DefaultDepth 24
  SubSection "Display"
    Depth 24
    Modes "%1x%2"
    Virtual %1 %2
  EndSubSection
EndSection
)";

constexpr const char* deviceOptions = R"(
Section "InputDevice"
  Identifier "%1"
  Driver "inputtest"
  Option "SocketPath" "%2"
  Option "DeviceType" "%3"
  Option "TouchCount" "20"
  Option "PointerHasPressure" "%4"
EndSection
)";

constexpr struct {
  const char* Name;
  const char* Type;
} devices[] = {{"touch", "Touch"},
               {"mouse", "PointerAbsolute"},
               {"pen 1", "PointerAbsoluteProximity"},
               {"pen 2", "PointerAbsoluteProximity"}};

// The messages of the server's "inputtest" driver.
enum Message : quint32 { Version = 0, Motion = 2, Proximity = 3, Button = 4, Touch = 6 };
enum TouchPhase : quint32 { Begin = 18, Update = 19, End = 20 };
constexpr double axisRange = 65535, pressureRange = 1000;

template <class T>
using Reply = std::unique_ptr<T, decltype([](T* reply) { std::free(reply); })>;

QString penName(int pen) { return QString("pen %1").arg(pen); }

}  // namespace

Wall::Wall(QSize size) : _size(size) {
  const int w = size.width(), h = size.height();
  QString config = QString(screenOptions).arg(w).arg(h);
  config = config.arg(w + 128).arg(w + 328).arg(w + 656).arg(h + 3).arg(h + 8).arg(h + 40);
  QString layout = "Section \"ServerLayout\"\n  Identifier \"layout\"\n  Screen \"screen\"\n";
  for (const auto& [name, type] : devices) {
    const bool isPen = QString(name).startsWith("pen");
    config += QString(deviceOptions).arg(name, (_files / name).ToString(), type, isPen ? "true" : "false");
    layout += QString("  InputDevice \"%1\"\n").arg(name);
  }
  const QString file = _files.Write("xorg.conf", (config + layout + "EndSection\n").toUtf8()).ToString();

  _server.setStandardErrorFile((_files / "errors").ToString());
  _server.start("/usr/lib/xorg/Xorg", {"-displayfd", "1", "-config", file, "-logfile", (_files / "log").ToString(),
                                       "-noreset", "-nolisten", "tcp", "-sharevts", "-novtswitch"});
  for (const auto& device : devices) addDevice(device.Name);  // The server waits for each.
  WaitUntil([this] {
    if (_server.state() == QProcess::NotRunning)
      throw Exception("No display server: " + _files.Read("log").right(2000));
    return _server.canReadLine();
  });
  _display = ":" + _server.readLine().trimmed();
  _x = xcb_connect(_display.toUtf8().constData(), nullptr);
  const uint32_t heard = XCB_EVENT_MASK_PROPERTY_CHANGE;  // Start messages are sent to whoever hears of these.
  xcb_change_window_attributes(_x, root(), XCB_CW_EVENT_MASK, &heard);
  _windowManager = Start("openbox", {"--sm-disable"});
}

Wall::~Wall() {
  if (_x) xcb_disconnect(_x);
  for (QProcess* process : {_windowManager.get(), &_server}) {
    if (!process) continue;
    process->terminate();
    process->waitForFinished();
  }
}

std::unique_ptr<QProcess> Wall::Start(const QString& program, const QStringList& arguments) const {
  auto process = std::make_unique<QProcess>();
  QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
  environment.insert("DISPLAY", _display);
  environment.insert("QT_QPA_PLATFORM", "xcb");
  process->setProcessEnvironment(environment);
  process->setProcessChannelMode(QProcess::ForwardedChannels);
  process->start(program, arguments);
  if (!process->waitForStarted()) throw Exception(program + " does not start.");
  return process;
}

void Wall::addDevice(const QString& name) {
  auto socket = std::make_unique<QLocalSocket>();
  const QString path = (_files / name).ToString();
  WaitUntil([&] {
    if (socket->state() == QLocalSocket::UnconnectedState && QFile::exists(path)) socket->connectToServer(path);
    return socket->state() == QLocalSocket::ConnectedState || _server.state() == QProcess::NotRunning;
  });
  const quint32 hello[] = {12, Version, 1 | 1 << 16};
  socket->write(reinterpret_cast<const char*>(hello), sizeof hello);
  socket->flush();
  _devices[name].Socket = std::move(socket);
}

void Wall::send(const QString& device, quint32 type, std::initializer_list<quint32> fields, QPointF point,
                double pressure) const {
  struct {
    quint32 HasUnaccelerated = 0;
    quint8 Mask[8] = {0b10011};  // x, y and pressure.
    quint32 Padding = 0;
    double Values[128] = {};
  } axes;
  axes.Values[0] = point.x() / _size.width() * axisRange;
  axes.Values[1] = point.y() / _size.height() * axisRange;
  axes.Values[4] = pressure * pressureRange;
  if (!device.startsWith("pen")) axes.Mask[0] = 0b11;

  std::vector<quint32> head{0, type};
  head.insert(head.end(), fields);
  head[0] = static_cast<quint32>(head.size() * sizeof(quint32) + sizeof axes);
  QLocalSocket& socket = *_devices[device].Socket;
  socket.write(reinterpret_cast<const char*>(head.data()), std::ssize(head) * sizeof(quint32));
  socket.write(reinterpret_cast<const char*>(&axes), sizeof axes);
  socket.flush();
  socket.readAll();
  WaitFor(Delay(4ms));  // As devices do.
}

void Wall::Press(int finger, QPointF point) {
  _fingers[finger] = point;
  send("touch", Touch, {static_cast<quint32>(finger), Begin}, point);
}

void Wall::Move(int finger, QPointF point) {
  constexpr int steps = 20;
  const QPointF from = std::exchange(_fingers[finger], point);
  for (int step = 1; step <= steps; ++step)
    send("touch", Touch, {static_cast<quint32>(finger), Update}, from + (point - from) * step / steps);
}

void Wall::Lift(int finger) {
  WaitFor(Delay(150ms));  // Rests, so that nothing is thrown.
  send("touch", Touch, {static_cast<quint32>(finger), End}, _fingers[finger]);
  _fingers.erase(finger);
}

void Wall::Tap(QPointF point) {
  Press(0, point);
  Lift(0);
}

void Wall::PenTo(int pen, QPointF point) {
  constexpr int steps = 20;
  Device& device = _devices[penName(pen)];
  if (!device.IsDown) {
    device.Last = point;
    send(penName(pen), Proximity, {1, 0}, point);
    send(penName(pen), Motion, {1, 0}, point);
    send(penName(pen), Button, {1, 1, 1, 0}, point, 0.5);
    device.IsDown = true;
  }
  const QPointF from = std::exchange(device.Last, point);
  for (int step = 1; step <= steps; ++step)
    send(penName(pen), Motion, {1, 0}, from + (point - from) * step / steps, 0.5);
}

void Wall::LiftPen(int pen) {
  Device& device = _devices[penName(pen)];
  send(penName(pen), Button, {1, 1, 0, 0}, device.Last);
  send(penName(pen), Proximity, {0, 0}, device.Last);
  device.IsDown = false;
}

void Wall::MousePress(QPointF point) {
  _devices["mouse"].Last = point;
  send("mouse", Motion, {1, 0}, point);
  send("mouse", Button, {1, 1, 1, 0}, point);
}

void Wall::MouseRelease() { send("mouse", Button, {1, 1, 0, 0}, _devices["mouse"].Last); }

QByteArray Wall::NextStartMessage() const {
  QByteArray message;
  WaitUntil([&] {
    while (const Reply<xcb_generic_event_t> event{xcb_poll_for_event(_x)}) {
      if ((event->response_type & 0x7F) != XCB_CLIENT_MESSAGE) continue;
      const auto& piece = reinterpret_cast<const xcb_client_message_event_t&>(*event).data.data8;
      message.append(reinterpret_cast<const char*>(piece), sizeof piece);
    }
    return message.contains('\0');
  });
  return message.constData();
}

uint32_t Wall::root() const { return xcb_setup_roots_iterator(xcb_get_setup(_x)).data->root; }

QImage Wall::Screen() const {
  const auto w = static_cast<uint16_t>(_size.width()), h = static_cast<uint16_t>(_size.height());
  const Reply<xcb_get_image_reply_t> image(
      xcb_get_image_reply(_x, xcb_get_image(_x, XCB_IMAGE_FORMAT_Z_PIXMAP, root(), 0, 0, w, h, ~0u), nullptr));
  if (!image) return {};
  return QImage(xcb_get_image_data(image.get()), w, h, QImage::Format_RGB32).copy();
}

QRect Wall::Find(QColor color) const {
  const QImage screen = Screen();
  QRect found;
  for (int y = 0; y < screen.height(); ++y) {
    const auto* line = reinterpret_cast<const QRgb*>(screen.constScanLine(y));
    for (int x = 0; x < screen.width(); ++x)
      if ((line[x] | 0xFF000000) == color.rgb()) found |= QRect(x, y, 1, 1);
  }
  return found;
}

bool Wall::HasArrow() const {
  const Reply<xcb_xfixes_query_version_reply_t> version(
      xcb_xfixes_query_version_reply(_x, xcb_xfixes_query_version(_x, 4, 0), nullptr));
  const Reply<xcb_xfixes_get_cursor_image_reply_t> image(
      xcb_xfixes_get_cursor_image_reply(_x, xcb_xfixes_get_cursor_image(_x), nullptr));
  if (!image) throw Exception("The display server doesn't show its arrow.");
  const std::span pixels(xcb_xfixes_get_cursor_image_cursor_image(image.get()), image->width * image->height);
  return std::ranges::any_of(pixels, [](uint32_t pixel) { return qAlpha(pixel) > 0; });
}

}  // namespace Ivra::Testing
