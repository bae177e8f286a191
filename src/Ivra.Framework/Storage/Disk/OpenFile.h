#pragma once
#include <QByteArray>

#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Framework::Disk {

/// A file that is open while this lives. It has no position, so several threads may read at once.
class OpenFile {
 public:
  enum class Mode {
    Read,
    Update,     ///< Of a file that exists.
    Create,     ///< Or update.
    CreateNew,  ///< `AlreadyExistsException` if it exists.
  };

  OpenFile(FilePath path, Mode mode);
  OpenFile(const OpenFile&) = delete;
  ~OpenFile();

  const FilePath& Path() const { return _path; }
  qint64 Size() const;
  /// Fewer than `count` bytes only at the end.
  QByteArray ReadAt(qint64 offset, qint64 count) const;

  void WriteAt(qint64 offset, QByteArrayView bytes);
  void Append(QByteArrayView bytes) { WriteAt(Size(), bytes); }
  /// Copies up to `count` bytes from that offset in the source to the same offset here, and tells how many.
  qint64 CopyRange(const OpenFile& source, qint64 offset, qint64 count);
  void Resize(qint64 size);
  /// In milliseconds since 1970; after the last write. A drive that keeps no such date is no failure.
  void SetModified(qint64 time);
  /// Returns when the content would survive a power cut.
  void Flush();

 private:
  FilePath _path;
  int _descriptor = -1;
  QByteArray _resource;  // The content of a file built into the program, which has no descriptor.
};

}  // namespace Ivra::Framework::Disk
