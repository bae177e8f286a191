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

}  // namespace Ivra::Platform::ApplicationData
