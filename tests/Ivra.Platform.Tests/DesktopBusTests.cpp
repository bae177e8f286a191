#include <gmock/gmock.h>
#include <QDBusMessage>
#include <QDBusMetaType>
#include <QDBusVirtualObject>
#include <QProcess>

#include "Ivra.Platform/Drives/UDisksWatcher.h"
#include "Ivra.Platform/ScreenCapture/IScreenCapture.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

using Platform::UDisksWatcher;

/// A bus of the test's own, on which it plays one service of the desktop.
class PrivateBus final : public QDBusVirtualObject {
 public:
  explicit PrivateBus(const QString& service) : Service(connect(service)) {
    Service.registerVirtualObject("/org/freedesktop", this, QDBusConnection::SubPath);
    Service.registerService(service);
  }
  ~PrivateBus() override {
    _daemon.kill();
    _daemon.waitForFinished();
  }

  QString introspect(const QString&) const override { return {}; }
  bool handleMessage(const QDBusMessage& call, const QDBusConnection&) override {
    QMetaObject::invokeMethod(this, [this, call] { OnCall(call); });
    return true;
  }

 private:
  QDBusConnection connect(const QString& name) {
    _daemon.start("dbus-daemon", {"--config-file", _config.ToString(), "--print-address"});
    _daemon.waitForReadyRead();
    Address = QString::fromUtf8(_daemon.readLine().trimmed());
    return QDBusConnection::connectToBus(Address, name);
  }

  TempFolder _folder;
  FilePath _config =
      _folder.Write("bus.conf", "<busconfig><listen>unix:dir=" + _folder.Path().ToString().toUtf8() + R"(</listen>
      <policy context="default"><allow own="*"/><allow send_destination="*"/><allow receive_sender="*"/></policy>
      </busconfig>)");
  QProcess _daemon;

 public:
  QString Address;
  QDBusConnection Service;
  std::function<void(const QDBusMessage&)> OnCall;
};

TEST(UDisksWatcher, ReportsRemovableDrivesWhileTheyAreMounted) {
  UDisksWatcher::Objects objects;
  const auto describe = [&](const QString& name, bool isRemovable, const QByteArray& mountPoint) {
    const QDBusObjectPath drive("/drives/" + name), block("/blocks/" + name);
    const QByteArrayList mountPoints = mountPoint.isEmpty() ? QByteArrayList() : QByteArrayList{mountPoint + '\0'};
    objects[drive]["org.freedesktop.UDisks2.Drive"] = {{"Removable", isRemovable}};
    objects[block]["org.freedesktop.UDisks2.Block"] = {{"Drive", QVariant::fromValue(drive)}, {"IdUUID", name}};
    objects[block]["org.freedesktop.UDisks2.Filesystem"] = {{"MountPoints", QVariant::fromValue(mountPoints)}};
  };
  describe("disk", false, "/home");
  describe("stick", true, "/media/stick");
  describe("card", true, "");
  qDBusRegisterMetaType<QByteArrayList>();
  PrivateBus bus("org.freedesktop.UDisks2");
  bus.OnCall = [&](const QDBusMessage& call) { bus.Service.send(call.createReply(QVariant::fromValue(objects))); };

  QStringList heard;
  UDisksWatcher watcher(QDBusConnection::connectToBus(bus.Address, "watcher"));
  watcher.Start({[&](const QString& id, const QString& root) { heard.append("+" + id + root); },
                 [&](const QString& id) { heard.append("-" + id); },
                 [&](bool isAvailable) { heard.append(isAvailable ? "listed" : "unavailable"); }});
  WaitUntil([&] { return !heard.isEmpty(); });
  EXPECT_THAT(std::exchange(heard, {}), testing::ElementsAre("+stick/media/stick", "listed"));

  describe("stick", true, "");
  describe("card", true, "/media/card");
  bus.Service.send(QDBusMessage::createSignal("/blocks/card", "org.freedesktop.DBus.Properties", "PropertiesChanged")
                   << "org.freedesktop.UDisks2.Filesystem" << QVariantMap() << QStringList());
  WaitUntil([&] { return !heard.isEmpty(); });
  EXPECT_THAT(heard, testing::UnorderedElementsAre("-stick", "+card/media/card"));
}

TEST(ScreenCapture, TakesThePictureThatThePortalsUserChose) {
  const TempFolder pictures;
  QImage chosen(4, 3, QImage::Format_RGB32);
  chosen.fill(Qt::red);
  chosen.save((pictures / "Shot.png").ToString());

  PrivateBus bus("org.freedesktop.portal.Desktop");
  qputenv("DBUS_SESSION_BUS_ADDRESS", bus.Address.toUtf8());
  bus.OnCall = [&](const QDBusMessage& call) {
    const QString token = qdbus_cast<QVariantMap>(call.arguments().value(1))["handle_token"].toString();
    const QString request = call.path() + "/request/" + call.service().mid(1).replace('.', '_') + '/' + token;
    bus.Service.send(call.createReply(QVariant::fromValue(QDBusObjectPath(request))));
    bus.Service.send(QDBusMessage::createSignal(request, "org.freedesktop.portal.Request", "Response")
                     << 0u << QVariantMap{{"uri", (pictures / "Shot.png").ToUrl().toString()}});
  };

  std::optional<std::vector<Platform::GraphicsCaptureItem>> items;
  Platform::CreateScreenCapture()->FindItems([&](auto found) { items = found; });
  WaitUntil([&] { return items.has_value(); });
  QImage taken;
  items->at(0).TakePicture([&](QImage picture) { taken = picture; });
  EXPECT_EQ(taken, chosen);
}

}  // namespace
}  // namespace Ivra::Testing
