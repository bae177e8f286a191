#pragma once
#include "Ivra.Framework/Storage/Disk/OpenFile.h"
#include "Ivra.Framework/Storage/Streams/ByteStream.h"

namespace Ivra::Framework {

/// A file on a disk. Nothing is buffered: what a write has written is in the file.
class FileStream final : public ByteStream {
 public:
  static Task<std::shared_ptr<ByteStream>> OpenAsync(FilePath path, Disk::OpenFile::Mode mode);

  FileStream(std::shared_ptr<Disk::OpenFile> file, qint64 size, bool isWritable)
      : _file(std::move(file)), _size(size), _isWritable(isWritable) {}

  qint64 Size() const override { return _size; }
  Task<> SetSizeAsync(qint64 size) override;
  Task<> FlushAsync() override;
  BlockingReader Blocking() override;

 private:
  Task<QByteArray> ReadRangeAsync(qint64 offset, qint64 count, std::stop_token token) override;
  Task<> WriteRangeAsync(qint64 offset, QByteArray bytes) override;

  std::shared_ptr<Disk::OpenFile> _file;
  qint64 _size;
  bool _isWritable;
};

/// For pool code: the file's bytes, as a stream's `Blocking()` gives them.
BlockingReader OpenBlocking(const FilePath& path);

}  // namespace Ivra::Framework
