#include "Ivra.Framework/Storage/Streams/MemoryStream.h"

namespace Ivra::Framework {

Task<> MemoryStream::SetSizeAsync(qint64 size) {
  _bytes.resize(size, '\0');
  return CompletedTask();
}

BlockingReader MemoryStream::Blocking() {
  return {Size(), [bytes = _bytes](qint64 offset, qint64 count) { return bytes.mid(offset, count); }};
}

Task<QByteArray> MemoryStream::ReadRangeAsync(qint64 offset, qint64 count, std::stop_token) {
  return TaskFromResult(_bytes.mid(offset, count));
}

Task<> MemoryStream::WriteRangeAsync(qint64 offset, QByteArray bytes) {
  if (offset > Size()) _bytes.resize(offset, '\0');
  const qint64 overwritten = std::min<qint64>(bytes.size(), Size() - offset);
  std::copy_n(bytes.constData(), overwritten, _bytes.begin() + offset);
  _bytes.append(QByteArrayView(bytes).sliced(overwritten));
  return CompletedTask();
}

}  // namespace Ivra::Framework
