#include <gmock/gmock.h>
#include <QDBusMessage>
#include <QDBusMetaType>
#include <QDBusVirtualObject>
#include <QProcess>

#include "Ivra.Platform/Drives/UDisksWatcher.h"
#include "Ivra.Platform/ScreenCapture/IScreenCapture.h"
#include "Ivra.Platform/ScreenSaver.h"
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

/// Qt connects a process to one session bus for good.
struct Portal : testing::Test {
  static void SetUpTestSuite() {
    Bus = std::make_unique<PrivateBus>("org.freedesktop.portal.Desktop");
    qputenv("DBUS_SESSION_BUS_ADDRESS", Bus->Address.toUtf8());
  }
  static void TearDownTestSuite() { Bus.reset(); }
  static inline std::unique_ptr<PrivateBus> Bus;
};

TEST_F(Portal, TakesThePictureThatItsUserChose) {
  const TempFolder pictures;
  QImage chosen(4, 3, QImage::Format_RGB32);
  chosen.fill(Qt::red);
  chosen.save((pictures / "Shot.png").ToString());

  Bus->OnCall = [&](const QDBusMessage& call) {
    const QString token = qdbus_cast<QVariantMap>(call.arguments().value(1))["handle_token"].toString();
    const QString request = call.path() + "/request/" + call.service().mid(1).replace('.', '_') + '/' + token;
    Bus->Service.send(call.createReply(QVariant::fromValue(QDBusObjectPath(request))));
    Bus->Service.send(QDBusMessage::createSignal(request, "org.freedesktop.portal.Request", "Response")
                      << 0u << QVariantMap{{"uri", (pictures / "Shot.png").ToUrl().toString()}});
  };

  std::optional<std::vector<Platform::GraphicsCaptureItem>> items;
  Platform::CreateScreenCapture()->FindItems([&](auto found) { items = found; });
  WaitUntil([&] { return items.has_value(); });
  QImage taken;
  items->at(0).TakePicture([&](QImage picture) { taken = picture; });
  EXPECT_EQ(taken, chosen);
}

TEST_F(Portal, AndTheHelperKeepTheScreenOnUntilTheLastHolderLetsGo) {
  const TempFolder helpers;
  const FilePath helper = helpers.Write("xdg-screensaver", "#!/bin/sh\necho \"$1 $2\" >> \"$0.calls\"\n");
  QFile::setPermissions(helper.ToString(), QFile::ReadOwner | QFile::ExeOwner);
  const auto restore = qScopeGuard([path = qgetenv("PATH")] { qputenv("PATH", path); });
  qputenv("PATH", helpers.Path().ToString().toLocal8Bit() + ':' + qgetenv("PATH"));
  const auto helperCalls = [&] {
    QFile file(helper.ToString() + ".calls");
    return file.open(QFile::ReadOnly) ? QString::fromUtf8(file.readAll()).split('\n', Qt::SkipEmptyParts)
                                      : QStringList();
  };
  const auto isThere = [](const QString& window) {
    QProcess look;
    look.start("xprop", {"-id", window});
    look.waitForFinished();
    return look.exitCode() == 0;
  };
  std::vector<QDBusMessage> calls;
  Bus->OnCall = [&](const QDBusMessage& call) { calls.push_back(call); };

  Platform::ScreenSaver saver(std::chrono::milliseconds(0));
  auto film = saver.Suspend(), talk = saver.Suspend();
  WaitUntil([&] { return calls.size() == 1 && helperCalls().size() == 1; });
  EXPECT_EQ(calls[0].member(), "Inhibit");
  EXPECT_EQ(calls[0].arguments().value(1), 8u) << "while nobody touches anything";
  const QString window = helperCalls()[0].section(' ', 1);
  film.reset();
  Settle();
  EXPECT_TRUE(isThere(window));

  talk.reset();
  WaitUntil([&] { return calls.size() == 2 && !isThere(window); });
  EXPECT_EQ(calls[1].member(), "Close");
  EXPECT_TRUE(
      calls[1].path().endsWith(qdbus_cast<QVariantMap>(calls[0].arguments().value(2))["handle_token"].toString()));
  EXPECT_EQ(helperCalls(), QStringList("suspend " + window));
}

}  // namespace
}  // namespace Ivra::Testing
