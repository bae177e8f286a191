#include "Ivra.Framework/Storage/Streams/SeekableSubReadStream.h"

#include "Ivra.Framework/Storage/StorageExceptions.h"

namespace Ivra::Framework {

SeekableSubReadStream::SeekableSubReadStream(std::shared_ptr<ByteStream> superStream, qint64 start, qint64 length)
    : _superStream(std::move(superStream)), _start(start), _length(length) {
  if (start < 0 || length < 0 || length > _superStream->Size() - start)
    throw InvalidDataException("The part to be read lies beyond the end of its file.");
}

BlockingReader SeekableSubReadStream::Blocking() {
  BlockingReader whole = _superStream->Blocking();
  const auto read = [read = std::move(whole.ReadAt), start = _start](qint64 offset, qint64 count) {
    return read(start + offset, count);
  };
  return {_length, read, whole.Place};
}

Task<QByteArray> SeekableSubReadStream::ReadRangeAsync(qint64 offset, qint64 count, std::stop_token token) {
  return _superStream->ReadAtAsync(_start + offset, count, std::move(token));
}

}  // namespace Ivra::Framework
