#pragma once
#include <QByteArray>
#include <QIODevice>
#include <functional>

#include "Ivra.Framework/Storage/ReadDisk.h"

namespace Ivra::Framework {

enum class SeekOrigin { Begin, Current, End };

/// A stream's bytes as a value for any thread but the home thread, which it may have to wait for.
struct BlockingReader {
  qint64 Size = 0;
  /// Gives `count` bytes, which lie within the size; fewer only if the source has shrunk.
  std::function<QByteArray(qint64 offset, qint64 count)> ReadAt;
  /// The file from which they are read. Empty where that is none on a disk.
  FilePath Place = {};

  /// Lends the bytes to one of Qt's readers, and throws the failure that the device had to swallow meanwhile.
  void WithDevice(const std::function<void(QIODevice&)>& use) const;
};

/// Bytes with a size and a position, on a disk, in memory or in a cloud. Lives on the home thread, in a
/// `std::shared_ptr`, and closes with its last handle. One operation at a time.
class ByteStream : public std::enable_shared_from_this<ByteStream> {
 public:
  virtual ~ByteStream() = default;

  virtual qint64 Size() const = 0;
  qint64 Position() const { return _position; }
  /// May go past the end, but not before the start. Gives the new position.
  qint64 Seek(qint64 offset, SeekOrigin origin = SeekOrigin::Begin);

  /// A MIME type, where somebody has told it.
  const QString& ContentType() const { return _contentType; }
  void SetContentType(QString type) { _contentType = std::move(type); }

  /// Fewer than `count` bytes only at the end.
  Task<QByteArray> ReadAsync(qint64 count, std::stop_token token = {});
  /// Leaves the position alone.
  Task<QByteArray> ReadAtAsync(qint64 offset, qint64 count, std::stop_token token = {});
  /// The whole content, up to 2 GB. The position is at the start afterwards.
  Task<QByteArray> ToBytesAsync();
  Task<QString> ToBase64Async();
  /// From this position to the end.
  Task<> CopyToAsync(std::shared_ptr<ByteStream> target, std::stop_token token = {});

  Task<> WriteAsync(QByteArray bytes);
  virtual Task<> SetSizeAsync(qint64 size);
  /// Ends when what was written would survive a power cut.
  virtual Task<> FlushAsync() { return CompletedTask(); }

  /// Unless a kind knows better, each read travels home, and works only while the stream lives.
  virtual BlockingReader Blocking();

 protected:
  /// Asked only for bytes within the size.
  virtual Task<QByteArray> ReadRangeAsync(qint64 offset, qint64 count, std::stop_token token) = 0;
  virtual Task<> WriteRangeAsync(qint64 offset, QByteArray bytes);

 private:
  qint64 _position = 0;
  QString _contentType;
};

/// Runs one of Qt's readers over the stream, in the background, and brings its result home:
/// `co_await ReadInBackground(stream, [](QIODevice& device) { return QImageReader(&device).size(); })`.
template <class Read>
auto ReadInBackground(std::shared_ptr<ByteStream> stream, Read read) -> Task<std::invoke_result_t<Read&, QIODevice&>> {
  const BlockingReader bytes = stream->Blocking();
  co_return co_await ReadDisk(bytes.Place, [bytes, read = std::move(read)]() mutable {
    std::optional<std::invoke_result_t<Read&, QIODevice&>> result;
    bytes.WithDevice([&](QIODevice& device) { result.emplace(read(device)); });
    return std::move(*result);
  });
}

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::ByteStream, Framework::ReadInBackground, Framework::SeekOrigin;
}
