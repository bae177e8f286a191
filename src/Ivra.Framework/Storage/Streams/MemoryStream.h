#pragma once
#include "Ivra.Framework/Storage/Streams/ByteStream.h"

namespace Ivra::Framework {

class MemoryStream final : public ByteStream {
 public:
  explicit MemoryStream(QByteArray bytes = {}) : _bytes(std::move(bytes)) {}

  const QByteArray& Bytes() const { return _bytes; }

  qint64 Size() const override { return _bytes.size(); }
  Task<> SetSizeAsync(qint64 size) override;
  BlockingReader Blocking() override;

 private:
  Task<QByteArray> ReadRangeAsync(qint64 offset, qint64 count, std::stop_token token) override;
  Task<> WriteRangeAsync(qint64 offset, QByteArray bytes) override;

  QByteArray _bytes;
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::MemoryStream;
}
