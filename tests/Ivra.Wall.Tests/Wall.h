#pragma once
#include <QColor>
#include <QImage>
#include <QLocalSocket>
#include <QProcess>
#include <map>

#include "Support/TempFolder.h"

struct xcb_connection_t;

namespace Ivra::Testing {

/// A display server with a window manager, and with devices that this test moves: a touch screen, a mouse and two pens.
/// Everything on its way to the program is real but the hardware. Points are pixels of the screen.
class Wall {
 public:
  explicit Wall(QSize size = {1920, 1080});
  Wall(const Wall&) = delete;
  ~Wall();

  /// The program, or a helper like `xinput`, on this display.
  std::unique_ptr<QProcess> Start(const QString& program, const QStringList& arguments = {}) const;

  void Press(int finger, QPointF point);
  void Move(int finger, QPointF point);
  void Lift(int finger);
  void Tap(QPointF point);

  /// Puts the pen down, or moves it there if it is down.
  void PenTo(int pen, QPointF point);
  void LiftPen(int pen);

  void MousePress(QPointF point);
  void MouseRelease();

  /// What a program tells all desktops of its start: "remove: ID=1" when its window is there, or none will come.
  QByteArray NextStartMessage() const;

  QImage Screen() const;
  /// Around all pixels of exactly that colour. Empty without one.
  QRect Find(QColor color) const;
  /// Whether people see the mouse's arrow, which no picture of the screen has.
  bool HasArrow() const;

 private:
  struct Device {
    std::unique_ptr<QLocalSocket> Socket;
    QPointF Last;
    bool IsDown = false;
  };

  uint32_t root() const;
  void addDevice(const QString& name);
  /// The first numbers of the message, then the axes.
  void send(const QString& device, quint32 type, std::initializer_list<quint32> fields, QPointF point,
            double pressure = 0) const;

  const QSize _size;
  TempFolder _files;
  QProcess _server;
  QString _display;
  std::unique_ptr<QProcess> _windowManager;
  mutable std::map<QString, Device> _devices;
  std::map<int, QPointF> _fingers;
  xcb_connection_t* _x = nullptr;
};

}  // namespace Ivra::Testing
