#pragma once
#include <span>

#include "Ivra.Framework/Storage/Zip/ZipArchive.h"

// For the pool: a zip's entries as a tree of values, and that tree as a cloud file remembers it.
namespace Ivra::Framework {

struct IvraZipArchiveEntryData {
  QString Name;
  bool IsFolder = false;
  bool IsStored = true;
  quint32 DosTime = 0;
  qint64 Size = 0;
  qint64 DataOffset = 0;
  std::vector<IvraZipArchiveEntryData> Children;  ///< Sorted by name.

  bool operator==(const IvraZipArchiveEntryData&) const = default;
};

/// The top-level item that sorts last; nothing where there is none.
/// Entries that lead out of the archive, or absurdly deep into it, are skipped and logged.
std::optional<IvraZipArchiveEntryData> BuildEntryTree(std::span<const ZipArchiveEntry> entries);

/// MessagePack: a folder is `[0, [name, children]]`, a file `[1, [name, size, offset, time, isStored]]`.
QByteArray PackEntryTree(const IvraZipArchiveEntryData& root);
/// Nothing for damaged bytes.
std::optional<IvraZipArchiveEntryData> UnpackEntryTree(QByteArrayView bytes);

}  // namespace Ivra::Framework
