#pragma once
#include <QRegularExpression>
#include <QString>
#include <optional>

namespace Ivra::Platform {

enum class Panel { Unknown, Front, Back, Top, Bottom, Left, Right };

/// A camera or another device that the system lists.
struct DeviceInformation {
  QString Id;
  QString Name;
  std::optional<Panel> EnclosureLocation;  // Empty for what is plugged in.

  bool operator==(const DeviceInformation&) const = default;

  /// A network stream that poses as a camera. The whole word counts: "Indigo" is none.
  bool IsNdiDevice() const {
    static const QRegularExpression word("\\bNDI\\b", QRegularExpression::CaseInsensitiveOption);
    return Name.contains(word);
  }

  /// Part of the machine, and not looking away from the user.
  bool IsBuiltInDevice() const {
    return EnclosureLocation && EnclosureLocation != Panel::Back && EnclosureLocation != Panel::Top;
  }
};

}  // namespace Ivra::Platform
