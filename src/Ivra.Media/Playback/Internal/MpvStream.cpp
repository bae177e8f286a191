#include "Ivra.Media/Playback/Internal/MpvStream.h"

#include <cstring>

namespace Ivra::Media {
namespace {

struct Reading {
  Framework::BlockingReader Reader;
  qint64 Position = 0;
};

int64_t read(void* cookie, char* buffer, uint64_t wanted) {
  auto& [reader, position] = *static_cast<Reading*>(cookie);
  const qint64 count = std::min(static_cast<qint64>(wanted), reader.Size - position);
  if (count <= 0) return 0;
  try {
    const QByteArray bytes = reader.ReadAt(position, count);
    std::memcpy(buffer, bytes.constData(), bytes.size());
    position += bytes.size();
    return bytes.size();
  } catch (const std::exception&) {
    return -1;
  }
}

int64_t seek(void* cookie, int64_t offset) {
  if (offset < 0) return MPV_ERROR_GENERIC;
  return static_cast<Reading*>(cookie)->Position = offset;
}

}  // namespace

void ServeStream(Framework::BlockingReader reader, mpv_stream_cb_info& stream) {
  stream.cookie = new Reading{std::move(reader)};
  stream.read_fn = read;
  stream.seek_fn = seek;
  stream.size_fn = [](void* cookie) -> int64_t { return static_cast<Reading*>(cookie)->Reader.Size; };
  stream.close_fn = [](void* cookie) { delete static_cast<Reading*>(cookie); };
}

}  // namespace Ivra::Media
