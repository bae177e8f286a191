#include "Ivra.Media/Playback/Internal/MpvStream.h"

#include <cstring>
#include <future>
#include <thread>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"

namespace Ivra::Media {
namespace {

struct Reading {
  Framework::BlockingReader Reader;
  qint64 Position = 0;
  std::atomic_bool IsCancelled = false;

  /// mpv cancels a read that it needs no more, and waits for its end. A share that has fallen silent may never answer,
  /// and would keep the program without a window: the thread that asks it is left behind.
  QByteArray Read(qint64 count) const {
    if (Reader.Place.IsEmpty()) return Reader.ReadAt(Position, count);
    std::packaged_task<QByteArray()> asking(std::bind(Reader.ReadAt, Position, count));
    std::future<QByteArray> answer = asking.get_future();
    std::thread(std::move(asking)).detach();
    while (answer.wait_for(50ms) != std::future_status::ready)
      if (IsCancelled) throw OperationCanceledException();
    return answer.get();
  }
};

int64_t read(void* cookie, char* buffer, uint64_t wanted) {
  auto& reading = *static_cast<Reading*>(cookie);
  const qint64 count = std::min(static_cast<qint64>(wanted), reading.Reader.Size - reading.Position);
  if (count <= 0) return 0;
  try {
    const QByteArray bytes = reading.Read(count);
    std::memcpy(buffer, bytes.constData(), bytes.size());
    reading.Position += bytes.size();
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
  stream.cancel_fn = [](void* cookie) { static_cast<Reading*>(cookie)->IsCancelled = true; };
  stream.close_fn = [](void* cookie) { delete static_cast<Reading*>(cookie); };
}

}  // namespace Ivra::Media
