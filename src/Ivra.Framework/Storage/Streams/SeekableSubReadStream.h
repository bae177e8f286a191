#pragma once
#include "Ivra.Framework/Storage/Streams/ByteStream.h"

namespace Ivra::Framework {

/// A read-only window on a part of another stream. It keeps that stream and never moves it.
class SeekableSubReadStream final : public ByteStream {
 public:
  /// Fails where the window reaches beyond the stream.
  SeekableSubReadStream(std::shared_ptr<ByteStream> superStream, qint64 start, qint64 length);

  qint64 Size() const override { return _length; }
  BlockingReader Blocking() override;

 private:
  Task<QByteArray> ReadRangeAsync(qint64 offset, qint64 count, std::stop_token token) override;

  std::shared_ptr<ByteStream> _superStream;
  qint64 _start;
  qint64 _length;
};

}  // namespace Ivra::Framework
