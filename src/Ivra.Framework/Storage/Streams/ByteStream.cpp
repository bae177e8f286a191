#include "Ivra.Framework/Storage/Streams/ByteStream.h"

#include "Ivra.Framework/Storage/Internal/AskHome.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"

namespace Ivra::Framework {
namespace {

constexpr qint64 copyStep = 1 << 20;

/// No exception may cross one of Qt's readers, so a failure waits here until the reader has given up.
class ReaderDevice final : public QIODevice {
 public:
  explicit ReaderDevice(const BlockingReader& reader) : _reader(reader) { open(ReadOnly); }

  void ThrowFailure() const {
    if (_failure) std::rethrow_exception(_failure);
  }

  qint64 size() const override { return _reader.Size; }
  bool seek(qint64 position) override {
    if (!QIODevice::seek(position)) return false;
    _offset = position;
    return true;
  }

 private:
  qint64 readData(char* data, qint64 count) override {
    count = std::min(count, _reader.Size - _offset);
    if (count <= 0) return 0;
    try {
      const QByteArray bytes = _reader.ReadAt(_offset, count);
      std::ranges::copy(bytes, data);
      _offset += bytes.size();
      return bytes.size();
    } catch (...) {
      _failure = std::current_exception();
      return -1;
    }
  }
  qint64 writeData(const char*, qint64) override { return -1; }

  const BlockingReader& _reader;
  qint64 _offset = 0;
  std::exception_ptr _failure;
};

Task<> notWritable() {
  return FailedTask(std::make_exception_ptr(NotSupportedException("IO_NotSupported_UnwritableStream")));
}

}  // namespace

void BlockingReader::WithDevice(const std::function<void(QIODevice&)>& use) const {
  ReaderDevice device(*this);
  try {
    use(device);
  } catch (...) {
    device.ThrowFailure();
    throw;
  }
  device.ThrowFailure();
}

qint64 ByteStream::Seek(qint64 offset, SeekOrigin origin) {
  const qint64 base = origin == SeekOrigin::Begin ? 0 : origin == SeekOrigin::Current ? _position : Size();
  if (base + offset < 0) throw IOException("IO_SeekBeforeBegin");
  return _position = base + offset;
}

Task<QByteArray> ByteStream::ReadAsync(qint64 count, std::stop_token token) {
  const auto self = shared_from_this();
  QByteArray bytes = co_await ReadAtAsync(_position, count, std::move(token));
  _position += bytes.size();
  co_return bytes;
}

Task<QByteArray> ByteStream::ReadAtAsync(qint64 offset, qint64 count, std::stop_token token) {
  const auto self = shared_from_this();
  ThrowIfStopped(token);
  if (offset < 0 || count < 0) throw ArgumentException("ArgumentOutOfRange_NeedNonNegNum");
  count = std::min(count, Size() - offset);
  if (count <= 0) co_return {};
  QByteArray bytes = co_await ReadRangeAsync(offset, count, token);
  ThrowIfStopped(token);
  co_return bytes;
}

Task<QByteArray> ByteStream::ToBytesAsync() {
  const auto self = shared_from_this();
  if (Size() > std::numeric_limits<qint32>::max()) throw IOException("The content is too large to be read at once.");
  _position = 0;
  co_return co_await ReadAtAsync(0, Size());
}

Task<QString> ByteStream::ToBase64Async() {
  const QByteArray bytes = co_await ToBytesAsync();
  co_return co_await RunInBackground([bytes] { return QString::fromLatin1(bytes.toBase64()); });
}

Task<> ByteStream::CopyToAsync(std::shared_ptr<ByteStream> target, std::stop_token token) {
  const auto self = shared_from_this();
  TimeSlice slice;
  while (true) {
    QByteArray bytes = co_await ReadAsync(copyStep, token);
    if (bytes.isEmpty()) co_return;
    co_await target->WriteAsync(std::move(bytes));
    co_await slice.GiveWayAsync();
  }
}

Task<> ByteStream::WriteAsync(QByteArray bytes) {
  const auto self = shared_from_this();
  const qint64 end = _position + bytes.size();
  co_await WriteRangeAsync(_position, std::move(bytes));
  _position = end;
}

Task<> ByteStream::SetSizeAsync(qint64) { return notWritable(); }
Task<> ByteStream::WriteRangeAsync(qint64, QByteArray) { return notWritable(); }

BlockingReader ByteStream::Blocking() {
  return {Size(), [weak = weak_from_this()](qint64 offset, qint64 count) {
            return AskHome([=] {
              const auto stream = weak.lock();
              if (!stream) throw IOException("IO_StreamDisposed");
              return stream->ReadAtAsync(offset, count);
            });
          }};
}

}  // namespace Ivra::Framework
