#include "Ivra.Platform/Storage/SharedComputer.h"

#include <QStandardPaths>

#include "Ivra.Platform/Environment.h"
#include "Ivra.Platform/Storage/ApplicationData.h"

namespace Ivra::Platform::SharedComputer {

FilePath UntilBoardCloses(const FilePath& usual) {
  return Environment::IsSharedComputer() ? ApplicationData::TemporaryFolder() : usual;
}

FilePath UntilLogout(const FilePath& usual) { return Environment::IsSharedComputer() ? LoginFolder() : usual; }

FilePath LoginFolder() {
  static const FilePath folder(QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation));
  return folder / "Kova";
}

}  // namespace Ivra::Platform::SharedComputer
