#include "Ivra.Platform/Environment.h"

#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>
#include <QFile>
#include <QInputDevice>
#include <QMessageAuthenticationCode>
#include <QSysInfo>
#include <algorithm>

#include "Ivra.Platform/ApplicationPackage.h"
#include "Ivra.Platform/Storage/ApplicationData.h"

namespace Ivra::Platform::Environment {
namespace {

QByteArray firstLineOf(const QString& path) {
  QFile file(path);
  return file.open(QIODevice::ReadOnly) ? file.readLine().trimmed() : QByteArray();
}

}  // namespace

QString DeviceId() {
  static const QString id = [] {
    QByteArray machine = firstLineOf("/etc/machine-id");
    if (machine.isEmpty()) machine = firstLineOf("/var/lib/dbus/machine-id");
    if (machine.isEmpty()) return QString();
    const QByteArray program = ApplicationPackage::Current().Name.toUtf8();
    return QString::fromLatin1(
        QMessageAuthenticationCode::hash(program, machine, QCryptographicHash::Sha256).toBase64());
  }();
  return id;
}

QString ShortDeviceId() {
  return QString::fromLatin1(QCryptographicHash::hash(DeviceId().toUtf8(), QCryptographicHash::Md5).toHex().left(8));
}

QString DeviceName() { return QSysInfo::machineHostName(); }

QString DeviceModel() { return QString::fromUtf8(firstLineOf("/sys/class/dmi/id/product_name")); }

QString DeviceManufacturer() { return QString::fromUtf8(firstLineOf("/sys/class/dmi/id/sys_vendor")); }

bool IsTouchPresent() {
  return std::ranges::any_of(QInputDevice::devices(), [](const QInputDevice* device) {
    return device->type() == QInputDevice::DeviceType::TouchScreen;
  });
}

bool IsSharedComputer() {
  struct stat facts{};
  const QString file = (ApplicationData::SharedLocalFolder() / "shared-pc").ToString();
  return stat(QFile::encodeName(file).constData(), &facts) == 0 || errno == EACCES;
}

std::optional<User> FindCurrentUser() {
  passwd entry{};
  passwd* found = nullptr;
  std::array<char, 16384> texts{};
  if (getpwuid_r(getuid(), &entry, texts.data(), texts.size(), &found) != 0 || !found) return std::nullopt;
  return User{QString::fromLocal8Bit(entry.pw_name), QString::fromLocal8Bit(entry.pw_gecos).section(',', 0, 0)};
}

QLocale GetCurrentCultureInfo() {
  const QLocale locale(QLocale::system().uiLanguages().value(0));
  return locale.language() == QLocale::C ? QLocale(QLocale::English, QLocale::UnitedStates) : locale;
}

}  // namespace Ivra::Platform::Environment
