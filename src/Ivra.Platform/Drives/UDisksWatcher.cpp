#include "Ivra.Platform/Drives/UDisksWatcher.h"

#include <QDBusMetaType>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QFile>

namespace Ivra::Platform {
namespace {

constexpr auto Service = "org.freedesktop.UDisks2";
constexpr auto RootPath = "/org/freedesktop/UDisks2";
constexpr auto ObjectManager = "org.freedesktop.DBus.ObjectManager";

QMap<QString, QString> mountedRemovableDrives(const UDisksWatcher::Objects& objects) {
  QMap<QString, QString> mounted;
  for (const auto& interfaces : objects) {
    const auto mountPoints =
        qdbus_cast<QByteArrayList>(interfaces["org.freedesktop.UDisks2.Filesystem"]["MountPoints"]);
    const QVariantMap block = interfaces["org.freedesktop.UDisks2.Block"];
    const QVariantMap drive = objects[block["Drive"].value<QDBusObjectPath>()]["org.freedesktop.UDisks2.Drive"];
    const bool isRemovable = drive["Removable"].toBool() || drive["ConnectionBus"] == "usb";
    if (mountPoints.isEmpty() || !isRemovable || block["HintIgnore"].toBool()) continue;

    const QString root = QFile::decodeName(mountPoints.first().constData());  // Without its closing zero.
    if (root == "/") continue;  // The system itself was started from a stick.
    const QString fileSystem = block["IdUUID"].toString();
    mounted[fileSystem.isEmpty() ? drive["Id"].toString() : fileSystem] = root;
  }
  return mounted;
}

}  // namespace

std::shared_ptr<IDriveWatcher> CreateDriveWatcher() {
  return std::make_shared<UDisksWatcher>(QDBusConnection::systemBus());
}

UDisksWatcher::UDisksWatcher(QDBusConnection bus) : _bus(std::move(bus)) {
  qDBusRegisterMetaType<QMap<QString, QVariantMap>>();
  qDBusRegisterMetaType<Objects>();
}

void UDisksWatcher::Start(Listener listener) {
  _listener = std::move(listener);
  _bus.connect(Service, RootPath, ObjectManager, "InterfacesAdded", this, SLOT(list()));
  _bus.connect(Service, RootPath, ObjectManager, "InterfacesRemoved", this, SLOT(list()));
  _bus.connect(Service, {}, "org.freedesktop.DBus.Properties", "PropertiesChanged",
               {"org.freedesktop.UDisks2.Filesystem"}, {}, this, SLOT(list()));
  list();
}

void UDisksWatcher::list() {
  const auto done = [this](bool isAvailable) {
    if (const auto enumerated = std::exchange(_listener.Enumerated, {})) enumerated(isAvailable);
  };
  if (!_bus.isConnected()) {
    QMetaObject::invokeMethod(this, [done] { done(false); }, Qt::QueuedConnection);
    return;
  }
  auto* call = new QDBusPendingCallWatcher(
      _bus.asyncCall(QDBusMessage::createMethodCall(Service, RootPath, ObjectManager, "GetManagedObjects")), this);
  connect(call, &QDBusPendingCallWatcher::finished, this, [this, call, done] {
    call->deleteLater();
    const QDBusPendingReply<Objects> reply = *call;
    if (!reply.isError()) report(mountedRemovableDrives(reply.value()));
    done(!reply.isError());
  });
}

void UDisksWatcher::report(const QMap<QString, QString>& mounted) {
  const QMap<QString, QString> before = std::exchange(_mounted, mounted);
  for (const auto& [id, root] : before.asKeyValueRange())
    if (mounted[id] != root) _listener.Removed(id);
  for (const auto& [id, root] : mounted.asKeyValueRange())
    if (before[id] != root) _listener.Added(id, root);
}

}  // namespace Ivra::Platform
