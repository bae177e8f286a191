#include "Ivra.Framework/Storage/Disk/OpenFile.h"

#include <fcntl.h>
#include <unistd.h>

#include <QFile>

#include "Ivra.Framework/Storage/Disk/Internal/System.h"

namespace Ivra::Framework::Disk {
namespace {

int flagsOf(OpenFile::Mode mode) {
  switch (mode) {
    case OpenFile::Mode::Read:
      return O_RDONLY;
    case OpenFile::Mode::Update:
      return O_RDWR;
    case OpenFile::Mode::Create:
      return O_RDWR | O_CREAT;
    case OpenFile::Mode::CreateNew:
      return O_RDWR | O_CREAT | O_EXCL;
  }
  Q_UNREACHABLE();
}

}  // namespace

OpenFile::OpenFile(FilePath path, Mode mode) : _path(std::move(path)) {
  if (_path.IsResource()) {
    QFile file(_path.ToString());
    if (mode != Mode::Read) Fail("write", _path, EROFS);
    if (!file.open(QIODevice::ReadOnly)) Fail("open", _path, ENOENT);
    _resource = file.readAll();
    return;
  }
  if (flagsOf(mode) & O_CREAT) Announce(Change::CreateFile, _path);
  // Without O_NONBLOCK, opening a pipe that poses as a file would wait for ever.
  const auto openIt = [&] { return open(Native(_path).constData(), flagsOf(mode) | O_CLOEXEC | O_NONBLOCK, 0666); };
  _descriptor = openIt();
  if (mode == Mode::CreateNew && _path.Name().startsWith(ScratchPrefix)) {
    while (_descriptor >= 0 && !LockScratch(_descriptor)) {
      close(_descriptor);
      _descriptor = openIt();
    }
  }
  if (_descriptor < 0) Fail(flagsOf(mode) & O_CREAT ? "write" : "open", _path);
  if (struct stat facts{}; fstat(_descriptor, &facts) != 0 || !S_ISREG(facts.st_mode)) {
    close(_descriptor);
    Fail("open", _path, S_ISDIR(facts.st_mode) ? EISDIR : EINVAL);
  }
}

OpenFile::~OpenFile() {
  if (_descriptor >= 0) close(_descriptor);
}

qint64 OpenFile::Size() const {
  if (_descriptor < 0) return _resource.size();
  struct stat facts{};
  if (fstat(_descriptor, &facts) != 0) Fail("read", _path);
  return facts.st_size;
}

QByteArray OpenFile::ReadAt(qint64 offset, qint64 count) const {
  if (_descriptor < 0) return _resource.mid(offset, count);
  QByteArray bytes(count, Qt::Uninitialized);
  qint64 done = 0;
  while (done < count) {
    const ssize_t got = TEMP_FAILURE_RETRY(pread(_descriptor, bytes.data() + done, count - done, offset + done));
    if (got < 0) Fail("read", _path);
    if (got == 0) break;
    done += got;
  }
  bytes.truncate(done);
  return bytes;
}

void OpenFile::WriteAt(qint64 offset, QByteArrayView bytes) {
  Announce(Change::Write, _path);
  for (qint64 done = 0; done < bytes.size();) {
    const ssize_t put =
        TEMP_FAILURE_RETRY(pwrite(_descriptor, bytes.data() + done, bytes.size() - done, offset + done));
    if (put < 0) Fail("write", _path);
    done += put;
  }
}

qint64 OpenFile::CopyRange(const OpenFile& source, qint64 offset, qint64 count) {
  Announce(Change::Write, _path);
  off_t from = offset;
  off_t to = offset;
  if (const ssize_t copied = copy_file_range(source._descriptor, &from, _descriptor, &to, count, 0); copied > 0)
    return copied;
  // The system copies only within one kind of drive. If it had another reason, the plain way will tell it.
  const QByteArray bytes = source.ReadAt(offset, std::min<qint64>(count, 1 << 20));
  if (!bytes.isEmpty()) WriteAt(offset, bytes);
  return bytes.size();
}

void OpenFile::Resize(qint64 size) {
  Announce(Change::Write, _path);
  if (ftruncate(_descriptor, size) != 0) Fail("write", _path);
}

void OpenFile::SetModified(qint64 time) {
  // Drives behind an older FUSE library keep a date only if both are given.
  const timespec times[] = {{0, UTIME_NOW}, {time / 1000, time % 1000 * 1'000'000}};
  futimens(_descriptor, times);
}

void OpenFile::Flush() {
  Announce(Change::Flush, _path);
  if (fdatasync(_descriptor) != 0 && errno != EINVAL) Fail("write", _path);
}

}  // namespace Ivra::Framework::Disk
