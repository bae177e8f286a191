#include "Ivra.UI/Setup/Internal/ShaderCache.h"

#include <fcntl.h>
#include <QDir>
#include <QStandardPaths>

#include "Ivra.Framework/Storage/Disk/FreeSpace.h"

namespace Ivra::UI::Setup {

void SecureShaderCache() {
  constexpr qint64 indexSize = 1'310'728;  // Mesa's. It would cut any other to that.
  const QDir folder(QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation) + "/mesa_shader_cache");
  QFile index(folder.filePath("index"));
  // Asked first, as a disk with too little room would give all of that, and keep none for the user's work.
  const bool hasRoom = folder.mkpath(".") && Framework::Disk::FreeSpace(FilePath(folder.path())) > indexSize &&
                       index.open(QFile::ReadWrite) && posix_fallocate(index.handle(), 0, indexSize) == 0;
  if (!hasRoom) qputenv("MESA_SHADER_CACHE_DISABLE", "true");
}

}  // namespace Ivra::UI::Setup
