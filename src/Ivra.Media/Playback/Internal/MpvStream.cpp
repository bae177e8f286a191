#include "Ivra.Media/Playback/Internal/MpvStream.h"

#include <QDeadlineTimer>
#include <cstring>
#include <future>
#include <thread>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Storage/Streams/FileStream.h"

namespace Ivra::Media {
namespace {

struct Reading {
  Framework::BlockingReader Reader;
  qint64 Position = 0;
  std::atomic_bool IsCancelled = false;
  bool HasGivenUp = false;

  /// Many shares are asked also when a file is closed, and may have fallen silent by then.
  ~Reading() {
    std::ignore = ReadDisk(Reader.Place, [file = std::move(Reader.ReadAt)] {});
  }

  QByteArray Read(qint64 count) {
    if (Reader.Place.IsEmpty()) return Reader.ReadAt(Position, count);
    try {
      return ask(std::bind(Reader.ReadAt, Position, count));
    } catch (const std::exception&) {
      reopen();
    }
    return ask(std::bind(Reader.ReadAt, Position, count));
  }

  /// mpv cancels a read that it needs no more, and waits for its end. A share that has fallen silent may never answer,
  /// and would keep the program without a window: the thread that asks it is left behind.
  template <class Question>
  std::invoke_result_t<Question&> ask(Question question) const {
    std::packaged_task<std::invoke_result_t<Question&>()> asking(std::move(question));
    auto answer = asking.get_future();
    std::thread(std::move(asking)).detach();
    while (answer.wait_for(50ms) != std::future_status::ready)
      if (IsCancelled) throw OperationCanceledException();
    return answer.get();
  }

  /// A stick that was pulled and is back gives its files only to whoever opens them anew. For mpv, a read that fails is
  /// the film's end: it stands still for a minute, but not for ever, as others may be waiting for their turn. Whoever
  /// plays it again later finds what is back by then.
  void reopen() {
    const QDeadlineTimer patience(std::exchange(HasGivenUp, true) ? 0min : 1min);
    while (!IsCancelled) {
      try {
        const Framework::BlockingReader found = ask(std::bind(Framework::OpenBlocking, Reader.Place));
        if (found.Size != Reader.Size) break;
        Reader.ReadAt = found.ReadAt;
        HasGivenUp = false;
        return;
      } catch (const std::exception&) {
        if (patience.hasExpired()) break;
        std::this_thread::sleep_for(200ms);
      }
    }
    throw OperationCanceledException();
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
