#pragma once
#include <QDateTime>
#include <span>

#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.Framework/Storage/Streams/ByteStream.h"
#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Framework {

class LibZip;

/// For the pool, and one thread at a time: takes entries out of a zip, compressed ones too.
/// Damage fails with `InvalidDataException`: a wrong checksum, or another size than the entry announced.
class ZipUnpacker {
 public:
  struct Entry {
    QString Name;  ///< As the archive has it: it may lead anywhere. `FilePath::Below` makes a safe path of it.
    qint64 Size = 0;
    qint64 ModifiedMs = 0;  ///< Since 1970.
    qint64 Index = 0;

    bool IsFolder() const { return Name.endsWith('/') || Name.endsWith('\\'); }
  };

  explicit ZipUnpacker(const FilePath& file);
  explicit ZipUnpacker(BlockingReader archive);
  ZipUnpacker(ZipUnpacker&&) noexcept;
  ~ZipUnpacker();

  /// In the archive's order. A name may be there twice.
  std::span<const Entry> Entries() const { return _entries; }
  /// As it is spelled, or else in any letter case. Null where there is none.
  const Entry* Find(const QString& name) const;

  /// An entry larger than `maxSize` is refused unread.
  QByteArray Read(const Entry& entry, qint64 maxSize = 256 << 20) const;

  /// Makes the folders on the way, and gives the file the entry's date. It appears whole or not at all, and replaces
  /// what has its name. A new file is not flushed: the zip still holds it.
  void ExtractTo(const Entry& entry, const FilePath& file, const std::stop_token& token = {}) const;

 private:
  void unpack(const Entry& entry, const std::function<void(QByteArrayView)>& take) const;

  std::unique_ptr<LibZip> _zip;
  std::vector<Entry> _entries;
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::ZipUnpacker;
}
