#include "Ivra.Platform/Internal/Portal.h"

#include <QDBusConnection>
#include <QUuid>

namespace Ivra::Platform::Internal {
namespace {

constexpr auto RootPath = "/org/freedesktop/portal/desktop";

QString ownName() { return QDBusConnection::sessionBus().baseService().mid(1).replace('.', '_'); }

}  // namespace

PortalRequest::PortalRequest()
    : Token("ivra" + QUuid::createUuid().toString(QUuid::Id128)),
      Path(QString("%1/request/%2/%3").arg(RootPath, ownName(), Token)) {}

QDBusMessage PortalRequest::Call(const QString& interface, const QString& method) {
  return QDBusMessage::createMethodCall(PortalService, RootPath, "org.freedesktop.portal." + interface, method);
}

}  // namespace Ivra::Platform::Internal
