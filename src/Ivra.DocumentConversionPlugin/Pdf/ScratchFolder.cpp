#include "Ivra.DocumentConversionPlugin/Pdf/ScratchFolder.h"

#include <QUuid>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"

namespace Ivra::DocumentConversionPlugin {
namespace {

const QString prefix = "pdf-";

}  // namespace

ScratchFolder::ScratchFolder()
    : _path(ApplicationData::TemporaryFolder() / (prefix + QUuid::createUuid().toString(QUuid::Id128))) {}

ScratchFolder::~ScratchFolder() {
  Safe::Check([folder = _path] { Disk::Delete(folder); }).RunInBackgroundAndForget();
}

void ScratchFolder::SweepLater() {
  const auto sweep = [start = QDateTime::currentDateTime()] {
    for (const Disk::Entry& each : Disk::List(ApplicationData::TemporaryFolder()))
      if (each.Path.Name().startsWith(prefix) && each.Modified() < start) Disk::Delete(each.Path);
  };
  Safe::Check(sweep, "sweepScratchFolders").RunInBackgroundAndForget();
}

}  // namespace Ivra::DocumentConversionPlugin
