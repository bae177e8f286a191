#include "Ivra.Platform/ApplicationPackage.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <array>

#include "BuildFacts.h"  // cmake/build-facts writes it.

namespace Ivra::Platform {

QString PackageVersion::AsString(bool withRevision) const {
  const QString text = QString("%1.%2.%3").arg(Major).arg(Minor).arg(Build);
  return withRevision ? text + '.' + QString::number(Revision) : text;
}

std::optional<PackageVersion> ToPackageVersion(const QString& text) {
  const QStringList pieces = text.split('.', Qt::SkipEmptyParts);
  std::array<quint16, 4> numbers{};
  bool isNumber = true;
  for (int i = 0; isNumber && i < std::min<qsizetype>(pieces.size(), numbers.size()); ++i)
    numbers[i] = pieces[i].toUShort(&isNumber);
  if (numbers[0] == 0) return std::nullopt;
  return PackageVersion{numbers[0], numbers[1], numbers[2], numbers[3]};
}

const ApplicationPackage& ApplicationPackage::Current() {
  static const ApplicationPackage current{
      .Name = "kova",
      .DisplayName = "Kova",
      .Version = ToPackageVersion(IVRA_VERSION).value(),
      .Branch = IVRA_BRANCH,
      .BuildDate = QDate::fromString(IVRA_BUILD_DATE, Qt::ISODate),
  };
  return current;
}

FilePath ApplicationPackage::InstalledLocation() {
  return FilePath(QCoreApplication::applicationDirPath()) / "../share/kova";
}

QDateTime ApplicationPackage::InstalledDate() {
  return QFileInfo(QCoreApplication::applicationFilePath()).metadataChangeTime();
}

}  // namespace Ivra::Platform
