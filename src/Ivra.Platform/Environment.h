#pragma once
#include <QLocale>
#include <QString>
#include <optional>

/// Facts about this machine and its user.
namespace Ivra::Platform::Environment {

/// Stays the same for this machine, and tells nothing of the identifier that other programs see. May be empty.
QString DeviceId();
/// Eight hexadecimal digits that follow from `DeviceId`.
QString ShortDeviceId();

QString DeviceName();
QString DeviceModel();
QString DeviceManufacturer();
bool IsTouchPresent();
/// The desktop has no word for it: an administrator says so by a file "shared-pc" in the machine's settings folder.
/// Where the user may not look into that, the file may well be there, and counts.
bool IsSharedComputer();

struct User {
  QString Login;
  QString DisplayName;  ///< May be empty.
};
/// Whom the program runs as. It may block.
std::optional<User> FindCurrentUser();

/// The user's first language. A machine without one behaves like one with English.
QLocale GetCurrentCultureInfo();

}  // namespace Ivra::Platform::Environment
