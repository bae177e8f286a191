#pragma once
#include <QPointingDevice>
#include <QQmlEngine>
#include <QQuickItem>
#include <QQuickWindow>
#include <map>
#include <memory>

#include "Ivra.Framework/Core/Clock.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {

/// The hands of the people at a window. Events enter where the desktop's do and carry the driver's own time, so
/// that speeds do not depend on the machine. Points are the window's. Each call delivers its event before it returns.
class WindowDriver {
 public:
  /// Opens a window of its own.
  explicit WindowDriver(QSize size = {1280, 800});
  /// Drives the program's window, which must outlive the driver.
  explicit WindowDriver(QQuickWindow& window);
  WindowDriver(const WindowDriver&) = delete;
  ~WindowDriver();

  QQuickWindow& Window() const { return *_window; }
  QQmlEngine& Engine();

  /// Both replace what was shown, and throw if the QML is wrong. The text has QtQuick and Ivra.Framework.UI imported.
  QQuickItem* ShowQml(const QString& qml, const QVariantMap& properties = {});
  /// The view fills the window.
  QQuickItem* ShowView(const QUrl& address, const QVariantMap& properties = {});

  /// The visible item with that `objectName`, else accessible name, else text; the topmost of several.
  QQuickItem* TryFind(const QString& name) const;
  /// Waits a few seconds for it, then throws.
  QQuickItem* Find(const QString& name) const;
  QPointF CentreOf(const QString& name) const;
  QVariant Property(const QString& name, const char* property) const;

  /// How much later than its predecessor each event is stamped.
  Milliseconds Pace = 8ms;
  Qt::KeyboardModifiers Modifiers;
  double FingerWidth = 4;
  /// Lets time pass for the stamps alone, as for a finger that rests.
  static void Pause(Milliseconds time);

  void Press(int finger, QPointF point);
  void Move(int finger, QPointF point) { Move({{finger, point}}); }
  /// Several fingers in one event.
  void Move(const std::map<int, QPointF>& fingers);
  /// From where they are, in even steps.
  void Slide(const std::map<int, QPointF>& fingers, int steps = 10);
  void Lift(int finger);
  void CancelTouches();
  /// These use a finger that is free.
  void Tap(QPointF point);
  void Tap(const std::convertible_to<QString> auto& name) { Tap(CentreOf(name)); }
  /// Rests before it lifts, so that nothing is thrown.
  void Drag(QPointF from, QPointF to);

  struct Pen {
    int Number = 0;
    bool IsEraser = false;
    bool BarrelButton = false;
  };
  /// Puts the pen down, or moves it there if it is down.
  void PenTo(QPointF point, double pressure = 0.5) { PenTo(Pen(), point, pressure); }
  void PenTo(Pen pen, QPointF point, double pressure = 0.5);
  void LiftPen() { LiftPen(Pen()); }
  void LiftPen(Pen pen);
  void PenTap(QPointF point);

  void MouseMove(QPointF point);
  void MousePress(QPointF point, Qt::MouseButton button = Qt::LeftButton);
  void MouseRelease(Qt::MouseButton button = Qt::LeftButton);
  void Click(QPointF point, Qt::MouseButton button = Qt::LeftButton);
  void Click(const std::convertible_to<QString> auto& name) { Click(CentreOf(name)); }
  /// Positive notches turn away from the user.
  void Wheel(QPointF point, int notches);

  void Key(Qt::Key key, Qt::KeyboardModifiers modifiers = {}, const QString& text = {});
  void Type(const QString& text);

  /// Lets pending work and layouts finish first. Animations run on real time, and may not have.
  QImage Picture() const;
  /// For a person to look at: once animations have had their time, writes NAME.png into the folder that the
  /// environment's IVRA_PICTURES names. Does nothing without it.
  void SavePicture(const QString& name) const;

 private:
  void activate();
  QQuickItem* show(QQmlComponent& component, const QVariantMap& properties);
  void sendTouch(const std::map<int, QPointF>& fingers, QEventPoint::State state);
  void sendPen(Pen pen, Qt::MouseButtons buttons, double pressure);
  void sendMouse(QEvent::Type type, Qt::MouseButton button);
  int freeFinger() const { return _fingers.empty() ? 0 : _fingers.rbegin()->first + 1; }
  ulong nextStamp() const;

  std::unique_ptr<QQmlEngine> _engine;
  std::unique_ptr<QQuickWindow> _ownWindow;
  QQuickWindow* _window;
  std::unique_ptr<QQuickItem> _view;
  std::map<int, QPointF> _fingers;
  std::map<int, QPointF> _pens;
  QPointF _mouse;
  Qt::MouseButtons _mouseButtons;
};

}  // namespace Ivra::Testing
