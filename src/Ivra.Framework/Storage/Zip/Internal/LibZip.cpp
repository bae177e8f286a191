#include "Ivra.Framework/Storage/Zip/Internal/LibZip.h"

#include <QScopeGuard>

#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.Framework/Storage/Zip/Internal/ReadAhead.h"

namespace Ivra::Framework {

/// Answers libzip's commands for the archive itself or for one new entry.
class LibZip::Source {
 public:
  Source(Content content, WriteAt write, std::exception_ptr& failure)
      : _content(std::move(content)), _write(std::move(write)), _failure(failure) {}

  bool HasCommitted() const { return _hasCommitted; }

  static zip_int64_t Callback(void* self, void* data, zip_uint64_t size, zip_source_cmd_t command) {
    Source& source = *static_cast<Source*>(self);
    try {
      return source.answer(command, data, size);
    } catch (...) {
      if (!source._failure) source._failure = std::current_exception();
      zip_error_set(&source._error, ZIP_ER_INTERNAL, 0);
      return -1;
    }
  }

 private:
  /// libzip moves 8 KB at a time: too little for a disk, let alone a cloud.
  static constexpr qint64 readStep = 64 * 1024;
  static constexpr qint64 writeStep = 1024 * 1024;

  zip_int64_t answer(zip_source_cmd_t command, void* data, zip_uint64_t size) {
    switch (command) {
      case ZIP_SOURCE_SUPPORTS:
        return _write ? ZIP_SOURCE_SUPPORTS_WRITABLE : ZIP_SOURCE_SUPPORTS_SEEKABLE;
      case ZIP_SOURCE_ERROR:
        return zip_error_to_data(&_error, data, size);
      case ZIP_SOURCE_STAT:
        return describe(*static_cast<zip_stat_t*>(data));
      case ZIP_SOURCE_OPEN:
        _reader.emplace(_content.Open(), readStep);
        return _readAt = 0;
      case ZIP_SOURCE_CLOSE:
        _reader.reset();
        return 0;
      case ZIP_SOURCE_READ:
        return read(static_cast<char*>(data), static_cast<qint64>(size));
      case ZIP_SOURCE_SEEK:
        return seek(_readAt, _content.Size, data, size);
      case ZIP_SOURCE_TELL:
        return _readAt;
      case ZIP_SOURCE_WRITE:
        write({static_cast<const char*>(data), static_cast<qint64>(size)});
        return static_cast<zip_int64_t>(size);
      case ZIP_SOURCE_SEEK_WRITE:
        return seek(_writeAt, _written, data, size);
      case ZIP_SOURCE_TELL_WRITE:
        return _writeAt;
      case ZIP_SOURCE_COMMIT_WRITE:
        drain();
        _hasCommitted = true;
        return 0;
      default:  // Beginning, rolling back, removing and freeing are the business of whoever owns the target.
        return 0;
    }
  }

  zip_int64_t describe(zip_stat_t& facts) const {
    zip_stat_init(&facts);
    facts.size = _content.Size;
    facts.mtime = _content.Modified.toSecsSinceEpoch();
    facts.valid = ZIP_STAT_SIZE | (_content.Modified.isValid() ? ZIP_STAT_MTIME : 0);
    return sizeof facts;
  }

  zip_int64_t read(char* data, qint64 count) {
    count = std::min(count, _content.Size - _readAt);
    const QByteArrayView bytes = _reader->At(_readAt, count);
    if (bytes.size() < count) throw IOException("A file has shrunk while it was being read.");
    std::ranges::copy(bytes, data);
    _readAt += count;
    return count;
  }

  zip_int64_t seek(qint64& position, qint64 end, void* arguments, zip_uint64_t size) {
    const zip_int64_t target = zip_source_seek_compute_offset(position, end, arguments, size, &_error);
    if (target < 0) return -1;
    position = target;
    return 0;
  }

  /// libzip goes back to complete each header, mostly within what is still here.
  void write(QByteArrayView bytes) {
    const qint64 start = _writeAt - _unwrittenAt;
    if (start < 0 || start > _unwritten.size() || start + bytes.size() > writeStep) drain();
    _unwritten.replace(_writeAt - _unwrittenAt, bytes.size(), bytes);
    _writeAt += bytes.size();
    _written = std::max(_written, _writeAt);
  }

  void drain() {
    if (!_unwritten.isEmpty()) _write(_unwrittenAt, _unwritten);
    _unwrittenAt = _writeAt;
    _unwritten.resize(0);
  }

  Content _content;
  WriteAt _write;
  std::exception_ptr& _failure;
  zip_error_t _error{};
  std::optional<ReadAhead> _reader;
  qint64 _readAt = 0;
  QByteArray _unwritten;
  qint64 _unwrittenAt = 0;  // Where that belongs.
  qint64 _writeAt = 0;
  qint64 _written = 0;
  bool _hasCommitted = false;
};

LibZip::LibZip(BlockingReader archive, WriteAt write) {
  const int flags = !write ? ZIP_RDONLY : archive.Size == 0 ? ZIP_TRUNCATE : 0;
  if (!write && archive.Size == 0) throw InvalidDataException("Could not open the zip: the file is empty.");
  const Content content{.Open = [archive] { return archive; }, .Size = archive.Size};
  _sources.push_back(std::make_unique<Source>(content, std::move(write), _failure));

  zip_error_t error{};
  const QScopeGuard freeing([&] { zip_error_fini(&error); });
  zip_source_t* const source = zip_source_function_create(Source::Callback, _sources[0].get(), &error);
  _zip = source ? zip_open_from_source(source, flags, &error) : nullptr;
  if (_zip) return;
  zip_source_free(source);
  Fail("open the zip", &error);
}

LibZip::~LibZip() { zip_discard(_zip); }

zip_source_t* LibZip::NewSource(Content content) {
  _sources.push_back(std::make_unique<Source>(std::move(content), nullptr, _failure));
  return zip_source_function(_zip, Source::Callback, _sources.back().get());
}

bool LibZip::Commit() {
  if (zip_close(_zip) != 0) Fail("write the zip");
  _zip = nullptr;
  if (_failure) std::rethrow_exception(_failure);
  return _sources[0]->HasCommitted();
}

void LibZip::Fail(const QString& what, zip_error_t* error) const {
  if (_failure) std::rethrow_exception(_failure);
  if (!error) error = zip_get_error(_zip);
  const QString message = QString("Could not %1: %2.").arg(what, zip_error_strerror(error));
  const int code = zip_error_code_zip(error);
  if (code == ZIP_ER_COMPNOTSUPP || code == ZIP_ER_ENCRNOTSUPP || code == ZIP_ER_NOPASSWD)
    throw NotSupportedException(message);
  throw InvalidDataException(message);
}

}  // namespace Ivra::Framework
