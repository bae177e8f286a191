#include "Ivra.Platform/Storage/ApplicationData.h"

#include <QDir>
#include <QStandardPaths>

namespace Ivra::Platform::ApplicationData {
namespace {

/// If it cannot be made, its first use fails and says why.
FilePath folder(const QString& name) {
  FilePath path = Root() / name;
  QDir().mkpath(path.ToString());
  return path;
}

}  // namespace

FilePath Root() { return FilePath(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation)) / "Kova"; }

FilePath LocalFolder() { return folder("LocalState"); }
FilePath LocalCacheFolder() { return folder("LocalCache"); }
FilePath TemporaryFolder() { return folder("TempState"); }

FilePath SharedLocalFolder() {
  const QStringList places = QStandardPaths::standardLocations(QStandardPaths::GenericConfigLocation).mid(1);
  for (const QString& place : places)
    if (QDir(place).exists("Kova")) return FilePath(place) / "Kova";
  return FilePath(places.value(0, "/etc/xdg")) / "Kova";
}

}  // namespace Ivra::Platform::ApplicationData
