#pragma once

#include "Ivra.Core.UI/Storage/Package/ProjectMetaData.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Zip/ZipUnpacker.h"
#include "Ivra.Framework/Storage/Zip/ZipWriter.h"

namespace Ivra::Testing {

/// All that it changes is the moment of the last save.
inline void SaveAsSomebodyElse(const FilePath& package) {
  const ZipUnpacker ours(package);
  auto meta = Core::UI::ProjectMetaData::Parse(ours.Read(*ours.Find("meta.json")));
  meta.LastWriteTime = meta.LastWriteTime.addSecs(1);
  ZipWriter theirs(package);
  theirs.CreateEntryFromBytes(meta.Print(), "meta.json", CompressionLevel::NoCompression);
  const QByteArray bytes = theirs.ToBytes();
  const qint64 before = Disk::Stat(package)->ModifiedMs;
  while (Disk::Stat(package)->ModifiedMs == before) Disk::WriteSafely(package, bytes);
}

}  // namespace Ivra::Testing
