#pragma once
#include <QLocale>
#include <QString>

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

/// The user's first language. A machine without one behaves like one with English.
QLocale GetCurrentCultureInfo();

}  // namespace Ivra::Platform::Environment
