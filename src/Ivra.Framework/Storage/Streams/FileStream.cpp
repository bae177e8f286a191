#include "Ivra.Framework/Storage/Streams/FileStream.h"

#include <QCoreApplication>

#include "Ivra.Framework/Core/Ownership.h"
#include "Ivra.Framework/Storage/Disk/Drives.h"
#include "Ivra.Framework/Storage/WriteDisk.h"

namespace Ivra::Framework {
namespace {

/// Many shares are asked also when a file is closed, and may have fallen silent by then: neither home nor a film's
/// player waits for that.
std::shared_ptr<Disk::OpenFile> open(const FilePath& path, Disk::OpenFile::Mode mode) {
  if (Disk::DriveOf(path) == Disk::OwnDrive()) return std::make_shared<Disk::OpenFile>(path, mode);
  return {new Disk::OpenFile(path, mode), [](Disk::OpenFile* file) {
            if (!QCoreApplication::instance()) return delete file;  // The end has no threads.
            std::ignore = ReadDisk(file->Path(), [file] { delete file; });
          }};
}

BlockingReader readerOf(std::shared_ptr<Disk::OpenFile> file, qint64 size) {
  const FilePath place = file->Path();
  return {size, [file = std::move(file)](qint64 offset, qint64 count) { return file->ReadAt(offset, count); }, place};
}

}  // namespace

Task<std::shared_ptr<ByteStream>> FileStream::OpenAsync(FilePath path, Disk::OpenFile::Mode mode) {
  const auto [file, size] = co_await ReadDisk(path, [path, mode] {
    const auto opened = open(path, mode);
    return std::pair(opened, opened->Size());
  });
  co_return std::make_shared<FileStream>(file, size, mode != Disk::OpenFile::Mode::Read);
}

Task<> FileStream::SetSizeAsync(qint64 size) {
  const auto self = SharedFrom(this);
  if (!_isWritable) co_return co_await ByteStream::SetSizeAsync(size);
  co_await WriteDisk({_file->Path()}, [file = _file, size] { file->Resize(size); });
  _size = size;
}

Task<> FileStream::FlushAsync() {
  return _isWritable ? WriteDisk({_file->Path()}, [file = _file] { file->Flush(); }) : CompletedTask();
}

BlockingReader FileStream::Blocking() { return readerOf(_file, _size); }

Task<QByteArray> FileStream::ReadRangeAsync(qint64 offset, qint64 count, std::stop_token) {
  return ReadDisk(_file->Path(), [file = _file, offset, count] { return file->ReadAt(offset, count); });
}

Task<> FileStream::WriteRangeAsync(qint64 offset, QByteArray bytes) {
  const auto self = SharedFrom(this);
  if (!_isWritable) co_return co_await ByteStream::WriteRangeAsync(offset, bytes);
  co_await WriteDisk({_file->Path()}, [file = _file, offset, bytes] { file->WriteAt(offset, bytes); });
  if (!bytes.isEmpty()) _size = std::max(_size, offset + bytes.size());
}

BlockingReader OpenBlocking(const FilePath& path) {
  const auto file = std::make_shared<Disk::OpenFile>(path, Disk::OpenFile::Mode::Read);
  return readerOf(file, file->Size());
}

}  // namespace Ivra::Framework
