#pragma once
#include <QtQml/qqmlregistration.h>
#include <private/qquicktaphandler_p.h>

namespace Ivra::Framework::UI {

/// Feels taps, whatever other fingers do. Qt's own handler takes up a finger that has slid in and lifts over it. It may
/// then wait for that one, and miss all others.
class FingerTapHandler : public QQuickTapHandler {
  Q_OBJECT
  QML_ELEMENT

 public:
  using QQuickTapHandler::QQuickTapHandler;

 protected:
  bool wantsEventPoint(const QPointerEvent* event, const QEventPoint& finger) override {
    const bool isNew = finger.id() != point().id();
    return !(isNew && finger.state() == QEventPoint::Released) && QQuickTapHandler::wantsEventPoint(event, finger);
  }
};

}  // namespace Ivra::Framework::UI
