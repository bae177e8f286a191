#include "Ivra.DocumentConversionPlugin/Pdf/ScratchFolder.h"

#include <QUuid>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"

namespace Ivra::DocumentConversionPlugin {

ScratchFolder::ScratchFolder()
    : _path(ApplicationData::TemporaryFolder() / ("pdf-" + QUuid::createUuid().toString(QUuid::Id128))) {}

ScratchFolder::~ScratchFolder() {
  Safe::Check([folder = _path] { Disk::Delete(folder); }).RunInBackgroundAndForget();
}

}  // namespace Ivra::DocumentConversionPlugin
