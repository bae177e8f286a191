#pragma once
#include <QDateTime>
#include <QString>
#include <optional>

#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Platform {

struct PackageVersion {
  quint16 Major = 0;
  quint16 Minor = 0;
  quint16 Build = 0;
  quint16 Revision = 0;

  auto operator<=>(const PackageVersion&) const = default;

  /// "3.2.1", or "3.2.1.7" with the revision.
  QString AsString(bool withRevision = false) const;
};

/// Reads numbers up to the first that is none: "3.x.1" is 3.0.0.0. A major number of 0 is no version.
std::optional<PackageVersion> ToPackageVersion(const QString& text);

/// Who this program is.
struct ApplicationPackage {
  QString Name;
  QString DisplayName;
  PackageVersion Version;
  QString Branch;  // Empty where it was not built from a branch.
  QDate BuildDate;

  static const ApplicationPackage& Current();
  /// The files that are installed with the program: "share/kova" beside its "bin". It need not exist.
  static FilePath InstalledLocation();
  /// When the program's file came onto this machine.
  static QDateTime InstalledDate();

  /// "Kova-3.2.1"
  QString FullName() const { return DisplayName + '-' + Version.AsString(); }
};

}  // namespace Ivra::Platform
