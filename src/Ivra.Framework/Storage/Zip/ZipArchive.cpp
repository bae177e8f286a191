#include "Ivra.Framework/Storage/Zip/ZipArchive.h"

#include <QSet>
#include <QtEndian>

#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.Framework/Storage/Zip/Internal/ReadAhead.h"

namespace Ivra::Framework {
namespace {

struct Record {
  QByteArrayView Signature;
  qint64 Size;  // Without its parts of variable length.

  bool Starts(QByteArrayView bytes) const { return bytes.size() >= Size && bytes.startsWith(Signature); }
};
constexpr Record localHeader{"PK\3\4", 30};
constexpr Record directoryHeader{"PK\1\2", 46};
constexpr Record endRecord{"PK\5\6", 22};
constexpr Record zip64EndRecord{"PK\6\6", 56};
constexpr Record zip64Locator{"PK\6\7", 20};

/// A field with this value says that the true one is in a ZIP64 record.
constexpr quint16 saturated16 = 0xFFFF;
constexpr quint32 saturated32 = 0xFFFFFFFF;
constexpr qint64 longestComment = 0xFFFF;

constexpr char splitSpanned[] = "Split or spanned archives are not supported.";

quint16 u16(QByteArrayView bytes, qint64 offset) { return qFromLittleEndian<quint16>(bytes.sliced(offset, 2).data()); }
quint32 u32(QByteArrayView bytes, qint64 offset) { return qFromLittleEndian<quint32>(bytes.sliced(offset, 4).data()); }

[[noreturn]] void failTooBig(const char* field) {
  throw InvalidDataException(QString("%1 cannot be held in an Int64.").arg(field));
}

qint64 i64(QByteArrayView bytes, qint64 offset, const char* field) {
  const auto value = qFromLittleEndian<qint64>(bytes.sliced(offset, 8).data());
  if (value < 0) failTooBig(field);
  return value;
}

struct Directory {
  qint64 Start;
  qint64 Count;
};

std::optional<Directory> readZip64End(ReadAhead& archive, qint64 endOffset) {
  const QByteArrayView locator = archive.At(endOffset - zip64Locator.Size, zip64Locator.Size);
  if (!zip64Locator.Starts(locator)) return std::nullopt;
  const qint64 offset = i64(locator, 8, "Offset to Zip64 End Of Central Directory record");
  const QByteArrayView record = archive.At(offset, zip64EndRecord.Size);
  if (!zip64EndRecord.Starts(record))
    throw InvalidDataException("Zip 64 End of Central Directory Record not where indicated.");
  const qint64 count = i64(record, 32, "Number of Entries");
  const qint64 start = i64(record, 48, "Offset to Central Directory");
  if (record.sliced(24, 8) != record.sliced(32, 8)) throw InvalidDataException(splitSpanned);
  return Directory{start, count};
}

Directory findDirectory(ReadAhead& archive) {
  if (archive.Size() < endRecord.Size) throw InvalidDataException("Central Directory corrupt.");
  const qint64 tailStart = std::max<qint64>(0, archive.Size() - endRecord.Size - longestComment);
  const QByteArrayView tail = archive.At(tailStart, archive.Size() - tailStart);
  const qint64 found =
      tail.size() < endRecord.Size ? -1 : tail.lastIndexOf(endRecord.Signature, tail.size() - endRecord.Size);
  if (found < 0) throw InvalidDataException("End of Central Directory record could not be found.");

  const QByteArrayView end = tail.sliced(found);
  if (u16(end, 4) != u16(end, 6) || u16(end, 8) != u16(end, 10)) throw InvalidDataException(splitSpanned);
  Directory directory{u32(end, 16), u16(end, 10)};
  if (u16(end, 4) == saturated16 || directory.Start == saturated32 || directory.Count == saturated16)
    directory = readZip64End(archive, tailStart + found).value_or(directory);
  if (directory.Start > archive.Size()) failTooBig("Offset to Central Directory");
  return directory;
}

QByteArrayView findZip64Field(QByteArrayView extras) {
  while (extras.size() >= 4 && u16(extras, 2) <= extras.size() - 4) {
    if (u16(extras, 0) == 1) return extras.sliced(4, u16(extras, 2));
    extras = extras.sliced(4 + u16(extras, 2));
  }
  return {};
}

/// The field holds, in this order, the values that did not fit into the header. Some writers put in all three.
void applyZip64Field(QByteArrayView field, ZipArchiveEntry& entry) {
  const bool holdsAll = field.size() >= 24;
  const auto take = [&](qint64& value, const char* name) {
    const bool isWanted = value == saturated32;
    if (field.size() < 8 || !(isWanted || holdsAll)) return;
    if (isWanted) value = i64(field, 0, name);
    field = field.sliced(8);
  };
  take(entry.Length, "Uncompressed Size");
  take(entry.CompressedLength, "Compressed Size");
  take(entry.LocalHeaderOffset, "Local Header Offset");
}

ZipArchiveEntry entryOf(QByteArrayView header) {
  const QByteArrayView name = header.sliced(directoryHeader.Size, u16(header, 28));
  ZipArchiveEntry entry{.FullName = QString::fromUtf8(name),
                        .Length = u32(header, 24),
                        .CompressedLength = u32(header, 20),
                        .LocalHeaderOffset = u32(header, 42),
                        .DosTime = u32(header, 12),
                        .Crc32 = u32(header, 16),
                        .CompressionMethod = u16(header, 10),
                        .IsEncrypted = (u16(header, 8) & 1) != 0};
  applyZip64Field(findZip64Field(header.sliced(directoryHeader.Size + name.size(), u16(header, 30))), entry);
  return entry;
}

std::vector<ZipArchiveEntry> readDirectory(ReadAhead archive) {
  const Directory directory = findDirectory(archive);
  const qint64 likelyCount =
      std::min({directory.Count, (archive.Size() - directory.Start) / directoryHeader.Size, qint64(1) << 20});
  std::vector<ZipArchiveEntry> entries;
  QSet<QString> names;
  entries.reserve(likelyCount);
  names.reserve(likelyCount);

  for (qint64 offset = directory.Start;;) {
    QByteArrayView header = archive.At(offset, directoryHeader.Size);
    if (!header.startsWith(directoryHeader.Signature)) break;
    qint64 size = directoryHeader.Size;
    if (header.size() == size) size += u16(header, 28) + u16(header, 30) + u16(header, 32);
    header = archive.At(offset, size);
    if (header.size() < size) throw InvalidDataException("Central Directory is invalid.");
    offset += size;

    const QString& name = entries.emplace_back(entryOf(header)).FullName;
    names.insert(name);
    if (names.size() != std::ssize(entries)) throw ArgumentException("The archive holds \"" + name + "\" twice.");
  }
  if (std::ssize(entries) != directory.Count)
    throw InvalidDataException(
        "Number of entries expected in End Of Central Directory does not correspond to number of entries in Central "
        "Directory.");
  return entries;
}

qint64 offsetOfData(ReadAhead& archive, qint64 headerOffset) {
  if (const QByteArrayView header = archive.At(headerOffset, localHeader.Size); localHeader.Starts(header))
    if (const qint64 offset = headerOffset + localHeader.Size + u16(header, 26) + u16(header, 28);
        offset <= archive.Size())
      return offset;
  throw InvalidDataException("A local file header is corrupt.");
}

}  // namespace

std::vector<ZipArchiveEntry> ReadZipArchive(const BlockingReader& archive) {
  std::vector<ZipArchiveEntry> entries = readDirectory({archive, 256 * 1024});
  ReadAhead headers(archive, 8 * 1024);
  for (ZipArchiveEntry& entry : entries)
    if (!entry.IsFolder()) entry.OffsetOfCompressedData = offsetOfData(headers, entry.LocalHeaderOffset);
  return entries;
}

QDateTime DosTimeToDateTime(quint32 dosTime) {
  const auto bits = [&](int shift, int count) { return static_cast<int>(dosTime >> shift & ((1u << count) - 1)); };
  const QDate date(1980 + bits(25, 7), bits(21, 4), bits(16, 5));
  const QTime time(bits(11, 5), bits(5, 6), bits(0, 5) * 2);
  return date.isValid() && time.isValid() ? QDateTime(date, time) : QDate(1980, 1, 1).startOfDay();
}

}  // namespace Ivra::Framework
