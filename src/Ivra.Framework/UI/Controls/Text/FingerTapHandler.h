#pragma once
#include <QtQml/qqmlregistration.h>
#include <private/qquicktaphandler_p.h>

namespace Ivra::Framework::UI {

/// Feels taps, whatever other fingers do. While those move, Qt's own handler takes up one that rests, slides in or
/// lifts over it. It may then wait for that one for ever, and miss all others.
class FingerTapHandler : public QQuickTapHandler {
  Q_OBJECT
  QML_ELEMENT

 public:
  using QQuickTapHandler::QQuickTapHandler;

 protected:
  /// Where an item has taken the finger, Qt's own stays pressed, and takes the next drag for a tap.
  void onGrabChanged(QQuickPointerHandler* grabber, QPointingDevice::GrabTransition transition, QPointerEvent* event,
                     QEventPoint& finger) override {
    const bool isTaken = transition == QPointingDevice::UngrabPassive && finger.state() != QEventPoint::Released;
    QQuickTapHandler::onGrabChanged(grabber, isTaken ? QPointingDevice::CancelGrabPassive : transition, event, finger);
  }
  bool wantsEventPoint(const QPointerEvent* event, const QEventPoint& finger) override {
    const bool isNew = finger.id() != point().id();
    return !(isNew && finger.state() != QEventPoint::Pressed) && QQuickTapHandler::wantsEventPoint(event, finger);
  }
};

}  // namespace Ivra::Framework::UI
