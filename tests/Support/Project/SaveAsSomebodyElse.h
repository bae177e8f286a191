#pragma once

#include <QUuid>

#include "Ivra.Core.UI/Storage/Package/ProjectMetaData.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Zip/ZipUnpacker.h"
#include "Ivra.Framework/Storage/Zip/ZipWriter.h"

namespace Ivra::Testing {

/// With the same board or another state, made from what is there or from an older save.
inline void SaveAsSomebodyElse(const FilePath& package, bool isMadeFromIt = true, const QByteArray& state = {}) {
  const ZipUnpacker ours(package);
  auto meta = Core::UI::ProjectMetaData::Parse(ours.Read(*ours.Find("meta.json")));
  meta.LastWriteTime = meta.LastWriteTime.addSecs(1);
  if (!isMadeFromIt) meta.Saves.clear();
  meta.Saves.prepend(QUuid::createUuid().toString(QUuid::Id128));
  ZipWriter theirs(package);
  theirs.CreateEntryFromBytes(meta.Print(), "meta.json", CompressionLevel::NoCompression);
  if (!state.isEmpty()) theirs.CreateEntryFromBytes(state, "state.json", CompressionLevel::NoCompression);
  const QByteArray bytes = theirs.ToBytes();
  Disk::WriteSafely(package, bytes);
}

}  // namespace Ivra::Testing
