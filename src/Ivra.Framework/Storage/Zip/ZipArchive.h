#pragma once
#include <QDateTime>
#include <vector>

#include "Ivra.Framework/Storage/Streams/ByteStream.h"

// For the pool: where in a zip its entries lie, ZIP64 included. Nothing here decompresses; `ZipUnpacker` does.
namespace Ivra::Framework {

struct ZipArchiveEntry {
  QString FullName;  ///< As the archive has it, read as UTF-8: it may lead anywhere.
  qint64 Length = 0;
  qint64 CompressedLength = 0;
  qint64 LocalHeaderOffset = 0;
  qint64 OffsetOfCompressedData = 0;  ///< Of a file.
  quint32 DosTime = 0;
  quint32 Crc32 = 0;
  quint16 CompressionMethod = 0;
  bool IsEncrypted = false;

  bool IsFolder() const { return FullName.endsWith('/') || FullName.endsWith('\\'); }
  /// Whether the bytes in the archive are the content itself.
  bool IsStored() const { return CompressionMethod == 0 && !IsEncrypted && CompressedLength == Length; }
};

/// The entries in the order of the central directory. Reads that and the files' local headers, and no content.
/// A damaged archive fails with `InvalidDataException`, one with two equal names with `ArgumentException`.
std::vector<ZipArchiveEntry> ReadZipArchive(const BlockingReader& archive);

/// Local time. What is no valid time gives the start of 1980.
QDateTime DosTimeToDateTime(quint32 dosTime);

}  // namespace Ivra::Framework
