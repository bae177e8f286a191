#include "Ivra.Platform/DesktopNotifications.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QGuiApplication>

namespace Ivra::Platform {

void DesktopNotifications::Show(const DesktopNotification& notification) {
  const bool hasTitle = !notification.Title.isEmpty();
  const QString summary = hasTitle ? notification.Title : notification.Text;
  const QString body = hasTitle ? notification.Text.toHtmlEscaped() : QString();
  constexpr uint replacesNothing = 0;
  constexpr int usualTime = -1;

  const QString service = "org.freedesktop.Notifications";
  auto call = QDBusMessage::createMethodCall(service, "/org/freedesktop/Notifications", service, "Notify");
  call << QGuiApplication::applicationDisplayName() << replacesNothing << QGuiApplication::desktopFileName() << summary
       << body << QStringList() << QVariantMap() << usualTime;
  QDBusConnection::sessionBus().send(call);
}

}  // namespace Ivra::Platform
