#pragma once
#include "Ivra.Framework/Storage/Streams/ByteStream.h"

namespace Ivra::Framework {

/// Serves many small reads that lie close together from one large one.
class ReadAhead {
 public:
  ReadAhead(BlockingReader reader, qint64 step) : _reader(std::move(reader)), _step(step) {}

  qint64 Size() const { return _reader.Size; }

  /// Fewer than `count` bytes only at the end. Valid until the next call.
  QByteArrayView At(qint64 offset, qint64 count) {
    if (offset < 0 || offset >= Size()) return {};
    count = std::min(count, Size() - offset);
    if (offset < _start || offset + count > _start + _bytes.size()) {
      _bytes = _reader.ReadAt(offset, std::min(std::max(count, _step), Size() - offset));
      _start = offset;
    }
    const QByteArrayView rest = QByteArrayView(_bytes).sliced(offset - _start);
    return rest.first(std::min<qint64>(count, rest.size()));
  }

 private:
  BlockingReader _reader;
  qint64 _step;
  qint64 _start = 0;
  QByteArray _bytes;
};

}  // namespace Ivra::Framework
